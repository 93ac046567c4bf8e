/*
 * Moves the hero along ways that the level lays out: jumps, climbs, and rides on a log or a vine.
 * A move takes control away first, then leaves the way to the jetpack or to a tween kept in move,
 * and its ending gives control back, mostly through Land. Only one tween runs in move at a time,
 * since each new one cancels the last. The log and the vine carry the hero as its parent instead.
 */
#include "engine/core/Loop.h"
#include "engine/physics/Body.h"
#include "game/drawing/Distortion.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Utilities.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"
#include "game/hero/PlayerJetpack.h"
#include "game/level/KillTrigger.h"
#include "game/playerdata/PlayerData.h"

static constexpr float CLIMBING_SPEED = 30;
static constexpr int MUSHROOM_DAMAGE = 5;

void Player::Land() {
    PlayLandingParticle();
    EnableControl(&object);
}

// Only the height of the peak counts.
void Player::PM_JumpToPoint(Vector3 point, Vector3 peak, float time, bool showParticle) {
    // Asked before control is taken: without a jetpack nothing would give it back.
    if (!jetpack) return;
    DisableControl(&object);
    // Replaces the ending of the jump before, so each flight ends in its own way.
    jetpack->onComplete = [this, showParticle] { showParticle ? Land() : EnableControl(&object); };
    Vector3 from = transform.Position();
    // Speed is the share of the way flown in a second: a time of 2 s gives 0.5, and the floor of
    // 0.001 keeps a time of 0 from dividing by zero. The height counts from the higher end: from y
    // 2 to y 5 with the peak at 9, it is 4.
    jetpack->InitializeJetPackSequence(from, AboveGround(point), 1 / std::max(time, 0.001f),
                                       peak.y - std::max(point.y, from.y));
}

// Above the middle of the way, measured from the higher end: between heights 0 and 2, a height of
// 3 puts the peak at 5. PM_JumpToPoint takes the higher end off again and is left with the 3.
static Vector3 PeakAbove(Vector3 a, Vector3 b, float height) {
    return {(a.x + b.x) / 2, std::max(a.y, b.y) + height, (a.z + b.z) / 2};
}

void Player::PM_MoveToPoint(Vector3 point, float time) {
    PM_JumpToPoint(point, PeakAbove(transform.Position(), point, 0), time, false);
}

void Player::PM_JumpToPoint(Vector3 point, float time) {
    Vector3 from = transform.Position();
    PM_JumpToPoint(point, PeakAbove(from, point, Distance(from, point)), time, true);
}

void Player::PM_JumpToPoint(Ref<SceneObject> point) { PM_JumpToPoint(point->transform.Position(), 1.5f); }

void Player::PM_JumpToPoint(Ref<SceneObject> point, Ref<SceneObject> peak, float time) {
    PM_JumpToPoint(point->transform.Position(), peak->transform.Position(), time, true);
}

void Player::PM_JumpToPoint(Ref<SceneObject> point, float height, float time) {
    Vector3 to = point->transform.Position();
    PM_JumpToPoint(to, PeakAbove(transform.Position(), to, height), time, true);
}

// From where it is, as high as the way is long.
Tween Player::Leap(Vector3 to, float seconds, const Curve& easing) {
    Vector3 from = transform.Position();
    Spline way = Utilities::Arc(from, to, Distance(from, to));
    move.Cancel();
    // The way and the curve are copied into the step, as it goes on running after this call has
    // returned. An empty curve means an even pace.
    move = Tween::Value(this, 0.0f, 1.0f, seconds, [this, way, easing](float share) {
        transform.SetPosition(way.At(easing.IsEmpty() ? share : easing.Evaluate(share)));
    });
    return move;
}

void Player::PM_JumpToMushroom(Vector3 mushroomPos, float time) {
    DisableControl(&object);
    Leap(AboveGround(mushroomPos), time, jumpToCurve).OnDone([this] {
        Land();
        Hurt(MUSHROOM_DAMAGE, DamageSource::Generic, "");  // last: a death takes control again
    });
}

void Player::PM_JumpToLedge(Vector3 mushroomPos, Vector3 ledgePos, float timePerJump) {
    DisableControl(&object);
    Leap(AboveGround(mushroomPos), timePerJump, jumpToCurve).OnDone([=, this] {
        // Begun only when the first leap is done, because Leap starts from where the hero is and
        // cancels the tween before it. Two jumps of 0.8 s take 1.6 s together.
        Leap(AboveGround(ledgePos), timePerJump, jumpFromCurve).OnDone([this] { Land(); });
    });
}

void Player::PM_ClimbVines(Vector3 climbToPos, Vector3 exitPos, bool climbingUp) {
    Climb({climbToPos, exitPos}, climbingUp);
}

void Player::PM_ClimbVinesAndMove(Vector3 climbToPos, Vector3 exitPos, Vector3 movePos, bool climbingUp) {
    Climb({climbToPos, exitPos, movePos}, climbingUp);
}

void Player::Climb(std::vector<Vector3> stops, bool climbingUp) {
    ChannelLogger::LogChannel("gameplay", LogSeverity::Message, "Climbing Up: {0}", climbingUp);
    DisableControl(&object);
    if (auto rig = Rig()) rig->SetMovingAnimation();
    std::vector<Tween> legs;
    Vector3 from = transform.Position();
    for (Vector3 stop : stops) {
        Vector3 to = AboveGround(stop);
        // All legs are planned before the hero moves, so each is measured from the end of the one
        // before, not from where the hero is. 15 units take 0.5 s.
        legs.push_back(Tween::Move(&object, to, Distance(from, to) / CLIMBING_SPEED));
        from = to;
    }
    move.Cancel();
    move = Tween::Sequence(std::move(legs)).OnDone([this] {
        if (auto rig = Rig()) rig->SetIdleAnimation();
        Land();
        StopMovement();
    });
}

// The ride ends the level, so nothing gives control back.
void Player::PM_BeginLogAnimation(Ref<SceneObject> log) {
    DisableControl(&object);
    KillTrigger::DisableKillTrigger();
    object.SetParent(log);
}

void Player::PM_AttachToSwingingVine(Ref<SceneObject> vine) {
    DisableControl(&object);
    if (pc && pc->Style() == MovementControls::MovementStyle::Classic) pc->resetInput = true;
    lockRotation = false;
    transform.SetPosition(vine->transform.Position());
    object.SetParent(vine);
}

void Player::PM_JumpFromVine(Ref<SceneObject> ledge) {
    if (pc) pc->resetInput = true;  // the press that let go says nothing of where to walk
    object.SetParent(nullptr);
    turning.Cancel();
    turning = Tween::Turn(&object, initRotation, 0.5f);
    // With a ledge the flight gives control back; without one the hero is let go after a tenth of
    // a second.
    if (ledge) return PM_JumpToPoint(ledge->transform.Position(), 1);
    After(0.1f).Subscribe(this, [this] {
        // It may have died in the meantime, and Land would give control to the dead.
        if (IsDead) return;
        Land();
        rigidbody->AddForce(Vector3::Up * 50);  // before, it was kinematic and felt none
    });
}

void Player::PM_UpdateCollectDrawingPool() { PlayerData::Instance().UpdateCollectDrawings(); }

bool Player::PM_IsPlayerPassedLevel(int level, int stage) const {
    return PlayerData::Instance().IsPlayerPassedLevel(level, stage);
}
