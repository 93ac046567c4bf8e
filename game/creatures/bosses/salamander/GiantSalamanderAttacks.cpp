/*
 * Runs the salamander's attacks from a queue: Perform starts one, and FinishAction ends it and
 * lets the next begin. A charge ends at a wall or at the hero, while the other attacks are carried
 * on by animation: completed clips and the events in them lead from BallMode to rolling and from a
 * roar to fire. Whatever an attack subscribes to goes into attackStreams, and what must end at the
 * roll's next pause goes into rolling, so one Dispose ends each group. Rolls after the first phase
 * and both fire attacks queue their successor before they finish.
 */
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/creatures/bosses/BossMoves.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/creatures/bosses/salamander/GiantSalamander.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/pencils/things/InteractableData.h"

// The battle, and all that follows a flood, opens with a charge and a roll. In the first phase he rolls on
// until the flood; later a roll is followed by fire, and fire by a roll.
void GiantSalamander::QueueOpening() {
    attacks.Add(Attack::Charge);
    attacks.Add(Attack::Roll);
    attacks.BeginAction();
}

// A roll and a grenade volley only start a clip here; the two animation handlers do the rest. The
// grenade clip loops, because each of its "Fire" events throws a single grenade.
void GiantSalamander::Perform(Attack attack) {
    switch (attack) {
        case Attack::None: return;
        case Attack::Charge: return Charge();
        case Attack::Roll: return SetAnimation(animTrack_Main01, animName_BallMode, false);
        case Attack::FlameGrenades: return SetAnimation(animTrack_Main01, animName_FlameGrenade, true);
        case Attack::FlameStream: return FlameStream();
    }
}

// Both fire attacks use the same "Fire" event, so the attack under way decides what it means.
void GiantSalamander::HandleAnimationEvent(const std::string& event) {
    if (event == animEvent_BallSpeedUp_MaxSpeed && CurrentAttack() == Attack::Roll)
        return SetAnimation(animTrack_Main01, animName_BallSpeedUp2, false);
    if (event != animEvent_FlameAttack_Fire) return;
    if (CurrentAttack() == Attack::FlameGrenades) return ThrowGrenade();
    if (CurrentAttack() == Attack::FlameStream) Breathe();
}

// A roll gets going in steps: BallMode, BallSpeedUp, its "MaxSpeed" event, BallSpeedUp2, then
// RollAction. The roar serves two attacks: on the perch it leads to the breath, and in a roll's
// pause it leaves him idle until StartRolling.
void GiantSalamander::HandleAnimationComplete(const std::string& animation) {
    if (animation == animName_BallMode) return SetAnimation(animTrack_Main01, animName_BallSpeedUp, false);
    if (animation == animName_BallSpeedUp2) return RollAction();
    if (animation != animName_Roar) return;
    if (CurrentAttack() == Attack::FlameStream) SetAnimation(animTrack_Main01, animName_FlameStream, false);
    if (CurrentAttack() == Attack::Roll) SetAnimation(animTrack_Main01, animName_Idle, true);
}

// The order matters. The next attack sets its own animation and fills the same subscriptions, so
// the idle animation and both Dispose calls must come before BeginAction, or they would undo what
// it has just started.
void GiantSalamander::FinishAction() {
    SetAnimation(animTrack_Main01, animName_Idle, true);
    attackStreams.Dispose();
    rolling.Dispose();
    attacks.FinishAction();
    attacks.BeginAction();
}

void GiantSalamander::BreakOffAttacks() {
    breath.PutOut();
    // Breathe puts him in slow motion, and a breath that is broken off must give him back his
    // heat's pace, as a full one does at its end.
    if (CurrentAttack() == Attack::FlameStream) MoveAtHeatsPace();
    attacks.Clear();
    FinishAction();
}

static bool IsHero(const Ref<Collider>& other) { return other->object.tag == "Player"; }
static bool IsWall(const Ref<Collider>& other) { return other->object.tag == "Wall"; }

void GiantSalamander::Stride(Vector3 velocity) {
    rigidbody->MoveTo(rigidbody->Position() + Vector3{velocity.x, 0, velocity.z} * Time::PhysicsStep());
}

// A frozen boss does no harm. On fire he also sends the hero the fire event, and his damage counts
// as fire.
void GiantSalamander::RunOverHero(int damage) {
    auto hero = Player::instance;
    if (!hero || IsFrozen()) return;
    bool burns = heatState.Get() == HeatState::OnFire;
    if (burns && hero->interactableData)
        hero->interactableData->mainFSM->SendEvent(Constants::FireInteractionEvent);
    hero->Hurt(damage, burns ? DamageSource::Fire : DamageSource::Generic, deathSource);
}

void GiantSalamander::LeapToPerch(float height, float seconds) {
    leap.Cancel();
    leap = BossMoves::Leap(&object, flameStreamSpot->transform.Position(), height, seconds);
}

// He keeps to the way of its first moment, at his heat's pace: frozen, he waits for the thaw.
void GiantSalamander::Charge() {
    SetAnimation(animTrack_Main01, animName_Walk, true);
    Vector3 way = WayToHero();
    Face(transform.Position() + way);
    attackStreams += EveryPhysicsStep().Subscribe(this, [this, way] { Stride(way * curAttackSpeed); });
    auto entered = collisionTrigger->CollisionEntered();
    auto touched = entered.Merge(collisionTrigger->CollisionStays());  // the hero may lean on him already
    attackStreams += entered.Where(IsWall).Subscribe(this, [this] { FinishAction(); });
    // The touch ends the charge even when he is frozen and RunOverHero does nothing.
    attackStreams += touched.Where(IsHero).Subscribe(this, [this] {
        RunOverHero(chargeAttackDamage);
        FinishAction();
    });
}

// Rolling. He sets off twice before his first pause.

void GiantSalamander::RollAction() {
    constexpr float SHORTEST = 10, LONGEST = 30;
    isRollingPause = true;
    StartRolling();
    // The flag starts true, so with an interval of 5 seconds he sets off again at 5, pauses at 10
    // and rolls at 15. A frozen tick returns before the flip, so the rhythm goes on where it
    // stopped. If the hero may draw, the flag flips but he stays put, and his next chance comes
    // two ticks later.
    attackStreams += Interval(attackPauseTimeInterval).Subscribe(this, [this] {
        if (IsFrozen()) return;
        isRollingPause = !isRollingPause;
        if (isRollingPause) return PauseRolling();
        if (!LetsHeroDraw()) StartRolling();
    });
    if (phase == 1) return;
    // The successor is queued now but waits for this roll to finish. In the first phase none is
    // queued and no end is set, so the roll lasts until it is broken off.
    attacks.Add(phase == 3 && Random::Value() > 0.5f ? Attack::FlameGrenades : Attack::FlameStream);
    attackStreams += After(Random::Range(SHORTEST, LONGEST)).Subscribe(this, [this] {
        auto thawed = EveryFrame().Where([this] { return !IsFrozen(); });
        attackStreams += thawed.Take(1).Subscribe(this, [this] { FinishAction(); });
    });
}

void GiantSalamander::StartRolling() {
    constexpr float BOUNCES_FOR = 0.6f;
    if (IsFrozen()) return;
    // The old roll must go first: its Finally stops the bounce track, and would stop the new
    // bounce if it ran after the animation below was set.
    rolling.Dispose();
    SetAnimation(animTrack_Main01, heatState.Get() == HeatState::Cool ? animName_SlowRoll : animName_FastRoll,
                 true);
    SetAnimation(animTrack_Main02, animName_RollBounce, true);
    auto steps = EveryPhysicsStep().Finally([this] { StopAnimationTrack(animTrack_Main02); });
    rolling += steps.Subscribe(
        this, [this] { chase.Step(*rigidbody, WayToHero(), curAttackSpeed, Time::PhysicsStep()); });
    auto contacts = collisionTrigger->CollisionEntered().Merge(collisionTrigger->CollisionStays());
    rolling += contacts.Where(IsHero).Subscribe(this, [this] {
        if (!chase.Hits(WayToHero())) return;
        RunOverHero(rollAttackDamage);
        if (!LetsHeroDraw()) return;
        // The delay is part of rolling, so a pause that comes earlier cancels it. Setting the flag
        // makes the next tick of RollAction's interval a start and not a second pause.
        rolling += After(BOUNCES_FOR).Subscribe(this, [this] {
            isRollingPause = true;
            PauseRolling();
        });
    });
}

void GiantSalamander::PauseRolling() {
    Roar();
    rolling.Dispose();
}

// Fire.

void GiantSalamander::ThrowGrenade() {
    constexpr int FEWEST = 3, MOST = 5;
    // Zero means that a new volley begins. The upper bound is excluded, so this gives 3, 4 or 5
    // grenades.
    if (flameGrenadeCount == 0) flameGrenadeCount = Random::Range(FEWEST, MOST + 1);
    Hazards::Throw({flameGrenadePrefab, Blow(flameGrenadeDamage, DamageSource::Fire), explosionPrefab},
                   shotSpot->transform.Position());
    PlaySoundAt(AudioReference::GiantHamster_LaunchSlimeAttack, &object);
    flameGrenadeCount--;
    if (flameGrenadeCount > 0) return;
    attacks.Add(Attack::Roll);
    FinishAction();
}

void GiantSalamander::FlameStream() {
    constexpr float LEAP_HEIGHT = 20, LEAP_TIME = 4;
    MoveAtHeatsPace();  // frozen, he would never finish his roar
    LeapToPerch(LEAP_HEIGHT, LEAP_TIME);
    leap.OnDone([this] {
        if (CurrentAttack() != Attack::FlameStream) return;  // he has died on the way
        // The vents must stop changing by themselves, or they would not stay on water for the
        // breath; StartVents sets them going again when it ends.
        ventChanges.Dispose();
        TurnVents(Constants::SpoutWater);
        Roar();
    });
}

void GiantSalamander::Breathe() {
    constexpr float SLOW_MOTION = 0.2f;
    SetTimeScale(SLOW_MOTION);
    attacks.Add(Attack::Roll);
    PlaySoundAt(AudioReference::FireSpread, &object);
    FlameSweep::Places places{shotSpot, flameStreamObj, flameStreamTarget, flameStreamTargetBegin,
                              flameStreamTargetEnd};
    breath.Begin(*this, places, Blow(flameStreamDamage, DamageSource::Fire), [this] {
        MoveAtHeatsPace();
        StartVents();
        FinishAction();
    });
}
