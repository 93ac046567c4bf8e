/*
 * Drives the salamander's heat, the vents around him, and the floods that divide the fight into
 * phases. heatGrade is the source of the heat: a change to it sets heatState, his vulnerability
 * and his speed, and heatState in turn picks the look. Health decides the course of the fight, as
 * HealthChanged moves salamanderState to LavaFlood or Dying. A flood runs from EnterLavaFlood
 * through Flood to Ebb, which makes him Active again and queues attacks once the lava is down.
 */
#include "game/creatures/bosses/salamander/GiantSalamander.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Health.h"

REFLECT(GiantSalamander) {
    BASE(Boss);
    FIELD(heatState);
    FIELD(heatGrade);
    FIELD(phase);
    FIELD(staysColdFor);
    FIELD(maxAttackSpeed);
    FIELD(curAttackSpeed);
    FIELD(curTimeScale);
    FIELD(health);
    FIELD(victoryFSM);
    FIELD(dyingTimeInterval);
    FIELD(bossSpouts);
    FIELD(availableSpoutNames);
    FIELD(flameStreamSpot);
    FIELD(lavaFloodObj);
    FIELD(lavaFloodRestY);
    FIELD(lavaFloodActiveY);
    FIELD(lavaUpSpeed);
    FIELD(lavaTime_phase2);
    FIELD(lavaTime_phase3);
    FIELD(lavaFloodTime_phase3);
    FIELD(lavaFloodSpeedUp);
    FIELD(lavaFloodDelayTime);
    FIELD(lavaFloodSpeedDown);
    FIELD(chargeAttackDamage);
    FIELD(rollAttackDamage);
    FIELD(flameGrenadeDamage);
    FIELD(flameStreamDamage);
    FIELD(attackPauseTimeInterval);
    FIELD(flameGrenadeCount);
    FIELD(flameGrenadePrefab);
    FIELD(explosionPrefab);
    FIELD(shotSpot);
    FIELD(flameStreamObj);
    FIELD(flameStreamTarget);
    FIELD(flameStreamTargetBegin);
    FIELD(flameStreamTargetEnd);
    FIELD(animName_Idle);
    FIELD(animName_Walk);
    FIELD(animName_Roar);
    FIELD(animName_Drool);
    FIELD(animName_Flames);
    FIELD(animName_SuperHot);
    FIELD(animName_CooledDown);
    FIELD(animName_Cold);
    FIELD(animName_BallMode);
    FIELD(animName_BallSpeedUp);
    FIELD(animName_BallSpeedUp2);
    FIELD(animName_RollBounce);
    FIELD(animName_FastRoll);
    FIELD(animName_SlowRoll);
    FIELD(animName_FlameGrenade);
    FIELD(animName_FlameStream);
    FIELD(animEvent_BallSpeedUp_MaxSpeed);
    FIELD(animEvent_FlameAttack_Fire);
    FIELD(animTrack_Main01);
    FIELD(animTrack_Main02);
    FIELD(animTrack_Heat01);
    FIELD(animTrack_Heat02);
    FIELD(animTrack_Ambient);
    OPERATION(CurrentState);
    OPERATION(CurrentAttack);
    OPERATION(BeginBattle);
    OPERATION(PM_AddHeat);
    OPERATION(PM_RemoveHeat);
}

void GiantSalamander::OnStart() {
    constexpr float WARMS_UP_EVERY = 10;
    if (skeletonAnimation) {
        skeletonAnimation->Events().Subscribe(this, [this](auto& one) { HandleAnimationEvent(one.event); });
        skeletonAnimation->Completed().Subscribe(
            this, [this](auto& track) { HandleAnimationComplete(track.animation); });
    }
    rigidbody = GetComponent<Body>();
    collisionTrigger = object.GetOrAddComponent<ContactStreams>();
    phase = 0;

    heatGrade.Subscribe(this, [this](int grade) { HeatChanged(grade); });
    heatState.Subscribe(this, [this](HeatState heat) { ShowHeat(heat); });
    Interval(WARMS_UP_EVERY).Subscribe(this, [this] {
        // After going cold he is left out of this warming for staysColdFor seconds. Heat added by
        // a direct call to PM_AddHeat still counts.
        if (Time::Now() >= coldUntil) PM_AddHeat(1);
    });
    health->health.Subscribe(this, [this](int left) { HealthChanged(left); });
    salamanderState.OnEnter([this](SalamanderState state) {
        if (state == SalamanderState::LavaFlood) EnterLavaFlood();
        if (state == SalamanderState::Dying) EnterDying();
    });

    SetAnimation(animTrack_Ambient, animName_Drool, true);
    Player::WaitFor([this] { Player::instance->playerSpawned.OnceTrue(this, [this] { BeginBattle(); }); },
                    this);
}

void GiantSalamander::BeginBattle() {
    // Both the hero's arrival and an outside call can start the battle. The phase only rises from
    // here, so the second of them does nothing.
    if (phase != 0) return;
    phase = 1;
    salamanderState = SalamanderState::Active;
    QueueOpening();
    StartVents();
}

void GiantSalamander::OnPhysicsStep() {
    // During a charge he keeps his heading instead of turning after the hero.
    if (CurrentAttack() != Attack::Charge) FaceHero();
}

void GiantSalamander::SetTimeScale(float scale) {
    if (skeletonAnimation) skeletonAnimation->timeScale = scale;
}

void GiantSalamander::Roar() {
    SetAnimation(animTrack_Main01, animName_Roar, false);
    PlaySoundAt(AudioReference::Abomination_CreatureOnAlert, &object);
}

// Heat.

void GiantSalamander::PM_AddHeat(int amt) {
    // The amount is clamped before the sum, so that a huge one cannot overflow the addition. The
    // outer clamp then keeps the grade between 0 and MAX_HEAT.
    heatGrade = std::clamp(heatGrade + std::clamp(amt, -MAX_HEAT, MAX_HEAT), 0, MAX_HEAT);
}

// It is clamped before the sign is turned, because the smallest int has no positive counterpart.
void GiantSalamander::PM_RemoveHeat(int amt) { PM_AddHeat(-std::clamp(amt, -MAX_HEAT, MAX_HEAT)); }

static GiantSalamander::HeatState HeatStateOf(int grade) {
    using enum GiantSalamander::HeatState;
    // The two highest grades have a state each, 0 is Cold, and everything between is Cool.
    if (grade == GiantSalamander::MAX_HEAT) return OnFire;
    if (grade == GiantSalamander::MAX_HEAT - 1) return Hot;
    return grade > 0 ? Cool : Cold;
}

void GiantSalamander::HeatChanged(int grade) {
    heatState = HeatStateOf(grade);
    // At full heat he cannot be hurt, so the hero has to cool him by at least one grade first.
    health->healthState = grade == MAX_HEAT ? Health::HealthState::Invincible : Health::HealthState::Normal;
    // A grade of 3 gives a time scale of 0.3 and three tenths of maxAttackSpeed. From grade 10 on
    // the scale stays at 1.
    curTimeScale = std::min(grade * 0.1f, 1.0f);
    curAttackSpeed = curTimeScale * maxAttackSpeed;
    // The flame stream keeps its own pace, so a change of heat does not touch it.
    if (CurrentAttack() != Attack::FlameStream) MoveAtHeatsPace();
}

// The floor of 0.1 keeps him creeping at grade 0 until ShowHeat freezes him. It also sets him
// moving again when the heat next changes.
void GiantSalamander::MoveAtHeatsPace() { SetTimeScale(std::max(curTimeScale, 0.1f)); }

void GiantSalamander::ShowHeat(HeatState heat) {
    constexpr float UNTIL_FROZEN = 2;
    // The flames have a track of their own, since they burn on top of the super hot look and have
    // to be stopped separately when he cools.
    if (heat == HeatState::OnFire)
        SetAnimation(animTrack_Heat02, animName_Flames, true);
    else
        StopAnimationTrack(animTrack_Heat02);

    if (heat == HeatState::Cool) return SetAnimation(animTrack_Heat01, animName_CooledDown, true);
    if (heat != HeatState::Cold) return SetAnimation(animTrack_Heat01, animName_SuperHot, true);
    SetAnimation(animTrack_Heat01, animName_Cold, true);
    coldUntil = Time::Now() + staysColdFor;
    After(UNTIL_FROZEN).Subscribe(this, [this] {
        if (CurrentAttack() != Attack::FlameStream) SetTimeScale(0);  // no heat would thaw him there
    });
}

// Vents.

static void TurnVent(const Ref<StateMachine>& vent, const std::string& kind) {
    if (!vent) return;
    // Everything is turned off first, so a vent does not keep its old kind beside the new one. A
    // kind of "Lava" would then send "turnLavaOn", while an empty kind leaves the vent off.
    vent->SendEvent("turnAllVentsOff");
    if (!kind.empty()) vent->SendEvent("turn" + kind + "On");
}

void GiantSalamander::TurnVents(const std::string& kind) {
    for (auto& vent : bossSpouts) TurnVent(vent, kind);
}

void GiantSalamander::StartVents() {
    constexpr float CHANGE_EVERY = 10;
    // The old timer goes first, so that a repeated call does not leave two of them changing the
    // vents.
    ventChanges.Dispose();
    ventChanges = Interval(CHANGE_EVERY).Subscribe(this, [this] { ChangeVents(); });
    // The interval first fires after ten seconds, so the opening choice is made here.
    ChangeVents();
}

void GiantSalamander::ChangeVents() {
    // There would be nothing to index below. Each vent draws a name for itself, so several may get
    // the same one.
    if (availableSpoutNames.empty()) return;
    for (auto& vent : bossSpouts)
        TurnVent(vent, availableSpoutNames[Random::Range(0, int(availableSpoutNames.size()))]);
}

void GiantSalamander::StopVents() {
    ventChanges.Dispose();
    TurnVents("");
}

// Floods, and the end.

void GiantSalamander::HealthChanged(int left) {
    constexpr int FIRST_FLOOD = 1000, SECOND_FLOOD = 500;
    if (CurrentState() == SalamanderState::Dying) return;
    // Each threshold counts in one phase only, and EnterLavaFlood raises the phase, so neither
    // flood repeats. A blow from 1200 down to 400 in phase 1 brings the first flood, and the
    // second waits for a later change of health.
    if ((phase == 1 && left <= FIRST_FLOOD) || (phase == 2 && left <= SECOND_FLOOD))
        salamanderState = SalamanderState::LavaFlood;
    // This is tested last, so a killing blow ends in Dying even if it also crossed a threshold.
    if (left < 1) salamanderState = SalamanderState::Dying;
}

void GiantSalamander::EnterLavaFlood() {
    constexpr float LEAP_HEIGHT = 50;
    BreakOffAttacks();
    LeapToPerch(LEAP_HEIGHT, lavaUpSpeed);
    StopVents();
    // The phase is raised before it is read below, so 2 means the first flood and 3 the second.
    phase++;
    Roar();
    if (phase == 2) {
        // From now on ChangeVents can draw miasma too.
        availableSpoutNames.push_back(Constants::SpoutMiasma);
        return salamanderState.After(lavaTime_phase2, [this] { Flood(); });
    }
    TurnVents(Constants::SpoutMiasma);
    salamanderState.After(lavaTime_phase3, [this] { TurnVents(Constants::SpoutLava); });
    // Both timers start now, which is why the flood adds the two times: miasma first, then lava,
    // then the flood.
    salamanderState.After(lavaTime_phase3 + lavaFloodTime_phase3, [this] { Flood(); });
}

void GiantSalamander::Flood() {
    TurnVents(phase == 2 ? Constants::SpoutSteam : Constants::SpoutWater);
    // Full heat makes him invincible through HeatChanged while the lava rises.
    heatGrade = MAX_HEAT;
    MoveLava(lavaFloodActiveY, lavaFloodSpeedUp).OnDone([this] { Ebb(); });
}

void GiantSalamander::Ebb() {
    // He is Active from the moment the lava is at its height, but his attacks are queued only
    // after the delay and the way down.
    salamanderState = SalamanderState::Active;
    MoveLava(lavaFloodRestY, lavaFloodSpeedDown).Delay(lavaFloodDelayTime).OnDone([this] {
        if (CurrentState() == SalamanderState::Active) QueueOpening();  // else the next flood has begun
    });
}

Tween GiantSalamander::MoveLava(float height, float seconds) {
    // One tween at a time may own the height of the lava, so the earlier move is cancelled before
    // the next begins.
    lava.Cancel();
    lava = Tween::Move(lavaFloodObj, Tween::Axis::Y, height, seconds);
    return lava;
}

void GiantSalamander::EnterDying() {
    BreakOffAttacks();
    StopVents();
    // Lava that is still moving is sent to its rest height, in place of the rise or ebb that was
    // under way.
    if (lava.Running()) MoveLava(lavaFloodRestY, lavaFloodSpeedDown);
    phase++;
    // He is stopped dead and given the cold look directly, whatever his heat was. The victory
    // event hangs on a timer of the state and not on an animation, which would not finish at this
    // time scale.
    SetTimeScale(0);
    SetAnimation(animTrack_Heat01, animName_Cold, true);
    salamanderState.After(dyingTimeInterval, [this] {
        if (victoryFSM) victoryFSM->SendEvent(Constants::startSequenceEvent);
    });
}
