/*
 * Maps points of a flat picture into the quadrilateral between four corners, and chooses the
 * skeleton's animations. OnCreate records the corners at rest, OnLateFrame takes in their moves
 * and counts up the shape number, and Distort works from both sets of values. The animation
 * setters go through SetAnimation to a track; when an animation completes, HandleAnimationComplete
 * clears its track or goes on with running or idling.
 */
#include "game/drawing/Distortion.h"

#include <set>

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/foundation/Utilities.h"
#include "game/hero/ITool.h"
#include "game/hero/Player.h"

REFLECT(Distortion) {
    FIELD(TL);
    FIELD(TR);
    FIELD(BL);
    FIELD(BR);
    FIELD(toolSpot);
    FIELD(toolOffset);
    FIELD(skeletonAnimation);
    OPERATION(SetHurtAnimation);
    OPERATION(SetDeathAnimation);
    OPERATION(SetCheerAnimation);
    OPERATION(SetGetAnimation);
    OPERATION(SetPeelAnimation);
    OPERATION(SetMovingAnimation);
    OPERATION(SetWrongAnimation);
    OPERATION(SetIdleAnimation);
}

static bool IsAttack(std::string_view name) {
    static const std::set<std::string_view> ATTACKS{Distortion::animName_PickH, Distortion::animName_PickV,
                                                    Distortion::animName_SwordH, Distortion::animName_SwordV};
    return ATTACKS.count(name) > 0;
}

static bool IsIdle(std::string_view name) {
    auto& idles = Distortion::animNames_Idles;
    return std::find(idles.begin(), idles.end(), name) != idles.end();
}

void Distortion::OnCreate() {
    // The corners must lie apart by now, since Distort divides by the rest width and height. Left
    // and width come from the top corners, bottom and height from the left ones.
    TakeCorners();
    restLeft = TLold.x;
    restBottom = BLold.y;
    restWidth = topWidth;
    restHeight = leftHeight;
}

void Distortion::OnStart() {
    if (skeletonAnimation)
        skeletonAnimation->Completed().Subscribe(this,
                                                 [this](auto& track) { HandleAnimationComplete(track); });
}

void Distortion::TakeCorners() {
    TLold = TL->transform.LocalPosition();
    TRold = TR->transform.LocalPosition();
    BLold = BL->transform.LocalPosition();
    BRold = BR->transform.LocalPosition();
    topWidth = TRold.x - TLold.x;
    bottomWidth = BRold.x - BLold.x;
    leftHeight = TLold.y - BLold.y;
    rightHeight = TRold.y - BRold.y;
}

void Distortion::OnLateFrame() {
    // TakeCorners overwrites the old positions, so the comparison has to come first; in the next
    // frame without a move, changed is false again.
    changed = !(TL->transform.LocalPosition() == TLold && TR->transform.LocalPosition() == TRold &&
                BL->transform.LocalPosition() == BLold && BR->transform.LocalPosition() == BRold);
    if (!changed) return;
    TakeCorners();
    shape++;
}

// u and v tell how far the point lies across and up the rest rectangle, and the present edges are
// blended by them. With a 2 by 2 rectangle at the origin whose top corners moved right by 1, the
// point (1, 1) has u = v = 0.5: x is 1 on the bottom edge and 2 on the top, which gives (1.5, 1).
// Points outside the rectangle are not clamped but carried on in the same way.
Vector3 Distortion::Distort(Vector3 point) const {
    float u = (point.x - restLeft) / restWidth, v = (point.y - restBottom) / restHeight;
    return {(1 - v) * (u * bottomWidth + BLold.x) + v * (u * topWidth + TLold.x),
            (1 - u) * (v * leftHeight + BLold.y) + u * (v * rightHeight + BRold.y), point.z};
}

void Distortion::SetToolOffset(Vector3 point) {
    // Adds to the present position, so repeated calls add up.
    if (toolOffset) toolOffset->transform.SetLocalPosition(toolOffset->transform.LocalPosition() + point);
}

void Distortion::SetAnimation(int track, const std::string& name, bool loop) {
    if (!skeletonAnimation) return;
    if (!IsAttack(name)) skeletonAnimation->timeScale = 1;  // a tool's speed lasts for its attack only
    Utilities::SetAnimation(skeletonAnimation, "Distortion", track, name, loop);
}

void Distortion::StopAnimationTrack(int track) {
    if (skeletonAnimation) skeletonAnimation->Clear(track);
}

bool Distortion::IsPlaying(std::string_view name) const {
    return skeletonAnimation && skeletonAnimation->CurrentAnimation().find(name) != std::string::npos;
}

void Distortion::SetMovingAnimation() {
    // A call while the run is playing does nothing, so it does not start over.
    if (!IsPlaying(animName_Run)) SetAnimation(animTrack_Default, animName_Run, true);
}

void Distortion::SetWrongAnimation() {
    if (!IsPlaying(animName_Wrong)) SetAnimation(animTrack_Default, animName_Wrong, false);
}

void Distortion::SetIdleAnimation() {
    SetAnimation(animTrack_Default, animNames_Idles[size_t(Random::Range(0, int(animNames_Idles.size())))],
                 true);
}

bool Distortion::IsAttacking() const {
    return skeletonAnimation && std::ranges::any_of(skeletonAnimation->Tracks(), [](auto& track) {
               return !track.complete && IsAttack(track.animation);
           });
}

void Distortion::PerformAttackAnimation(const ITool* tool, InteractionType interaction) {
    // An attack still in progress wins: the new one is dropped, and the speed of the running one
    // stays as it is.
    if (!skeletonAnimation || IsAttacking()) return;
    if (!tool) return SetAnimation(animTrack_Attack, animName_SwordV, false);

    // Has to be set before SetAnimation, which leaves the speed alone for attacks but resets it to
    // 1 for other animations.
    skeletonAnimation->timeScale = tool->ToolSpeed();
    bool picks = tool->GetToolType() == ToolType::Axe || tool->GetToolType() == ToolType::Pickaxe;
    if (interaction == InteractionType::Default || interaction == InteractionType::Slash)
        SetAnimation(animTrack_Attack, picks ? animName_PickV : animName_SwordV, false);
    else if (interaction == InteractionType::Stab)
        SetAnimation(animTrack_Attack, picks ? animName_PickH : animName_SwordH, false);
}

void Distortion::HandleAnimationComplete(const Skeleton::Track& track) {
    const std::string& name = track.animation;
    if (name.empty()) return;
    // An attack has its own track, so clearing that is enough and the default track plays on.
    if (track.number == animTrack_Attack) return StopAnimationTrack(animTrack_Attack);
    if (name == animName_Damage) return StopAnimationTrack(animTrack_Hit);
    // Idling and running are loops that simply go on, and after death no other animation may
    // follow. The rest, such as cheering, lead back to running or idling.
    if (IsIdle(name) || name == animName_Run || name == animName_Death) return;
    auto player = Player::instance;
    if (player && player->Moving())
        SetMovingAnimation();
    else
        SetIdleAnimation();
}
