/*
 * Works out where the hero walks and what it does with a thing that was picked. PathToTarget draws
 * the goal out of the water and turns it into corners: target is the next one, walkPath holds the
 * rest. SetWalkTarget uses it for places and things alike, while ClickedTarget also acts at once
 * on a thing in reach. A touched goal is kept in errand, so that GoOn can take it up again after a
 * break.
 */
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"
#include "game/hero/WalkTarget.h"
#include "game/pencils/things/Interactable.h"
#include "game/services/AnalyticsManager.h"

static bool IsSteered(const Player& hero, MovementControls::MovementStyle style) {
    return hero.pc && hero.pc->Style() == style;
}

// True means that there is a walk to begin. False stands for no way as well as for no need, when
// the thing is in reach or the place nearer than targetThreshold.
bool Player::SetWalkTarget(Vector3 point, Ref<Interactable> thing, bool touchMovement) {
    using enum MovementControls::MovementStyle;
    errand = touchMovement ? std::optional(Errand{point, thing}) : std::nullopt;
    if (!thing) {
        ResetHighlight();
        interactTarget = nullptr;
    } else {
        if (thing->IsInReachOf(transform.Position())) return false;
        point = thing->PlaceFor(transform.Position());
    }
    if (!PathToTarget(point, touchMovement, bool(thing))) return false;
    // Measured again, because PathToTarget may have moved the point to the shore or to an edge.
    if (!thing && Distance(transform.Position(), AboveGround(point)) < targetThreshold) return false;

    bool goesToStrike = thing && thing->CanInteract(activeTool) && !IsSteered(*this, Classic);
    WalkTarget::Show(touchMovement && !goesToStrike);
    stuckUpdates = 0;
    if (debugField)
        debugField->text = Format("Set Walk Target: ({0:0.0}, {1:0.0}, {2:0.0})", point.x, point.y, point.z);
    if (touchMovement) PlayWalkTargetSound();
    NoteFirstWalk();
    return true;
}

// Unless something has carried it off meanwhile.
void Player::GoOn() {
    constexpr float NEARLY_THERE = 1;
    // A copy, since CancelAction clears errand.
    auto way = errand;
    if (!way || !way->leftOffAt || !pc) return;
    CancelAction();
    if (Distance(*way->leftOffAt, transform.Position()) > NEARLY_THERE) return;
    if (way->thing) ClickedTarget(way->thing.Id(), way->thing);
    // Control is asked for only now, as ClickedTarget may have acted on the thing already.
    if (playerInControl && SetWalkTarget(way->place, way->thing, true)) pc->walking = true;
}

void Player::PlayWalkTargetSound() {
    using enum MovementControls::MovementStyle;
    // Classic steering sounds once until initTap is cleared, Modern with every target.
    bool firstOfPress = IsSteered(*this, Classic) && !pc->initTap;
    if (firstOfPress) pc->initTap = true;
    if (firstOfPress || IsSteered(*this, Modern)) PlaySoundAt(AudioReference::PlayerWalkTarget, &object);
}

// The first in the first stage, after its opening flight: everybody has walked in the village before.
void Player::NoteFirstWalk() {
    if (firstMoved || !Constants::IsActiveScene1X1()) return;
    auto key = Format(Constants::TitleDataKey_SeenCutSceneFlyThrough, 1, 1, 14);
    // firstMoved stays false until the flight has been seen, so earlier walks don't use up the
    // event.
    if (PlayerTitleData::Instance().TryGetPlayerTitleData(key) != Constants::True) return;
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::level_player_control1);
    firstMoved = true;
}

// A unit at a time towards the hero, until there is land or the hero itself.
Vector3 Player::OutOfWater(Vector3 point, bool touchMovement) const {
    Vector3 way = footOffset->transform.Position() - point;
    auto camera = touchMovement ? MainCamera::instance : nullptr;
    // The distance in whole units bounds the search: from 7.6 units away it takes at most 7 steps
    // and can't pass the hero.
    for (int steps = int(way.Length()); steps > 0; steps--) {
        // A touch is followed along the line from the camera, as the player sees it; any other
        // point is looked at from high above.
        Vector3 eye = camera ? camera->transform.Position() : point + Vector3::Up * 250;
        auto hit = Physics::Raycast({eye, (point - eye).Normalized()}, 500,
                                    LayerMaskConstants::Water | LayerMaskConstants::Terrain);
        if (!hit || hit->object->layer == LayerConstants::Terrain) break;
        point += way.Normalized();
    }
    return point;
}

bool Player::PathToTarget(Vector3& point, bool touchMovement, bool toInteractable) {
    point = OutOfWater(point, touchMovement);
    target = point;
    WalkTarget::MoveTo(point);
    if (Distance(transform.Position(), target) < targetThreshold) {
        StopWalking();
        return false;
    }
    // The old corners go before the search, so that if no way is found the hero heads straight for
    // target.
    walkPath.clear();
    pathWalking = false;

    NavigationPath path = Navigation::FindPath(transform.Position(), point);
    if (!path.Found()) return toInteractable ? PlanNearInteractable(point) : PlanToEdge(point);
    lastPointTarget = ValidatePath(path);
    lastPathFound = true;
    return true;
}

// Without a way it walks straight.
bool Player::PlanNearInteractable(Vector3 point) {
    auto near = Navigation::NearestPoint(point, 20);
    NavigationPath path = near ? Navigation::FindPath(transform.Position(), *near) : NavigationPath();
    if (!path.Found()) return true;
    if (std::abs(ValidatePath(path).y - point.y) > 10) return false;
    lastPathFound = true;
    return true;
}

// As near as the ways lead. The edge is looked for anew every time, so that the hero slides along a wall.
bool Player::PlanToEdge(Vector3& point) {
    auto edge = Navigation::ClosestEdge(point);
    // Without an edge, lastPointTarget serves instead, but only if the last way was itself one to
    // an edge.
    if (!edge && lastPathFound) return false;
    NavigationPath path = Navigation::FindPath(transform.Position(), edge.value_or(lastPointTarget));
    if (!path.Found()) return edge.has_value();
    point = lastPointTarget = path.corners.back();
    lastPathFound = false;
    ValidatePath(path);
    return true;
}

// Takes the corners as its way; the first is where it stands.
Vector3 Player::ValidatePath(const NavigationPath& path) {
    // Corners A, B and C give B as target and leave C in walkPath. A lone corner A becomes the
    // target, with nothing after it.
    auto next = path.corners.begin() + (path.corners.size() > 1);
    target = *next;
    walkPath.assign(next + 1, path.corners.end());
    pathWalking = true;
    movingLastPosition.reset();
    WalkTarget::MoveTo(path.corners.back());
    return target;
}

void Player::ResetHighlight() {
    if (interactTarget) interactTarget->SelectHighlight(true);
}

bool Player::ClickedTarget(uint64_t interactionId, Ref<Interactable> thing) {
    // The same interaction counts once while its target stands. Acting or cancelling sets
    // lastInteraction to 0, so the thing can be picked again.
    if (interactionId == lastInteraction && interactTarget) return false;
    lastInteraction = interactionId;
    ResetHighlight();
    if (!thing) return false;
    interactTarget = thing;
    thing->SelectHighlight(false);
    if (thing->IsInReachOf(transform.Position())) {
        // The hero may be on its way elsewhere, and has to stand before it acts.
        if (moving) StopMovement();
        PerformInteractTargetAction();
        return true;
    }
    WalkTarget::Show(false);
    Vector3 point = thing->PlaceFor(transform.Position());
    if (!PathToTarget(point, true, true)) {
        thing->Remind();  // he is as near as any way leads
        return false;
    }
    movingTowardTarget = true;
    return true;
}

void Player::PerformInteractTargetAction() {
    Rararadi::PerformInteractTargetAction();
    lastInteraction = 0;
}

void Player::PerformAllInteractTargetActions() {
    if (!activeTool) return;
    interactTarget = nullptr;
    if (!moving) SetAction(GetAction(activeTool->GetToolType()));
    ValidateCurrentInteractables();
}

void Player::CancelAction() {
    // Comes before the base class cancels, as it needs interactTarget to find the thing that is
    // marked.
    ResetHighlight();
    Rararadi::CancelAction();
    lastInteraction = 0;
    errand.reset();
}

void Player::StopMovement() {
    Rararadi::StopMovement();
    WalkTarget::Show(false);
}
