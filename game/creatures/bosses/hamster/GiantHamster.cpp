/*
 * Runs the hamster's everyday behaviour: standing, patrolling, noticing the hero, chasing and
 * choosing an attack. Setting hamsterState leads through OnEnter to StateEnter, which starts the
 * new state's work, and that work sets hamsterState again to move on. The walking of Patrol and
 * Flee is done in the physics step subscribed in OnStart. The level's machines come in through
 * ChangeBehaviorFromPlayMaker and can hold him with playMakerOverride. OnCreate has to run before
 * OnStart, whose physics step writes back the position stored there.
 */
#include "game/creatures/bosses/hamster/GiantHamster.h"

#include <cmath>

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "game/audio/MusicController.h"
#include "game/creatures/bosses/Boss.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/StatInteractables.h"

REFLECT(GiantHamster) {
    BASE(Creature);
    FIELD(hamsterDmgModifierNormalSkin);
    FIELD(hamsterDmgModifierCorruptedSkin);
    FIELD(skin_normal);
    FIELD(skin_corrupted);
    FIELD(biteAttackAnimation);
    FIELD(chargeEndAnimation);
    FIELD(chargePrepAnimation);
    FIELD(damageAnimation);
    FIELD(defeatedAnimation);
    FIELD(cleansedAnimation);
    FIELD(runAnimation);
    FIELD(windAttack1Animation);
    FIELD(windAttack2Animation);
    FIELD(patrolSpeed);
    FIELD(chargeSpeed);
    FIELD(noticeRange);
    FIELD(biteRange);
    FIELD(projectileRange);
    FIELD(biteDamage);
    FIELD(chargeDamage);
    FIELD(knockbackForce);
    FIELD(hitEffectObject);
    FIELD(hitEffectScale);
    FIELD(corruptionAttackPrefab);
    FIELD(corruptionShootPosition);
    FIELD(chargeWarning);
    FIELD(arenaCentre);
    FIELD(wheelOffPoint);
    FIELD(wheelRunSpot);
    FIELD(wheelFacingDirection);
    FIELD(wheelMoveToTime);
    FIELD(healthBar);
    OPERATION(CurrentState);
    OPERATION(IsDefeated);
    OPERATION(ReenterState);
    OPERATION(SetHamsterInWheel);
    OPERATION(GetOffFromWheel);
    OPERATION(HamsterSetPickaxeDamageModifier);
    OPERATION(HamsterDefeated);
    OPERATION(HamsterDied);
    OPERATION(SpawnRewardItem);
    OPERATION(PlayChargeAudio);
    OPERATION(StopChargeAudio);
    OPERATION(EndFlee);
    OPERATION(HamsterCleansed);
    OPERATION(HamsterFinishedCleansing);
    OPERATION(HamsterEatingFlowers);
    OPERATION(StopAllHamsterAudio);
}

void GiantHamster::OnCreate() {
    Creature::OnCreate();
    deathSource = "Boss_Hamster";
    statInteractables = GetComponent<StatInteractables>();
    // Stored once as a local position, since the physics step in OnStart puts the object back
    // there each time and so undoes whatever moved it.
    if (interactableObj) interactablePos = interactableObj->transform.LocalPosition();
    HamsterSetPickaxeDamageModifier(hamsterDmgModifierCorruptedSkin);
}

void GiantHamster::OnStart() {
    Register();
    hamsterState.OnEnter([this](HamsterState state) { StateEnter(state); });
    WatchCollisions();
    aliveStreams += EveryPhysicsStep().Subscribe(this, [this] {
        if (CurrentState() == HamsterState::Patrol) PatrolUpdate();
        if (CurrentState() == HamsterState::Flee) FleeUpdate();
        if (interactableObj) interactableObj->transform.SetLocalPosition(interactablePos);
    });
    aliveStreams += EveryFrame().Subscribe(this, [this] { FollowTarget(); });
    WatchDamage();
    if (skeletonAnimation)
        skeletonAnimation->Completed().Subscribe(this,
                                                 [this](auto& track) { HandleAnimationComplete(track); });
    if (auto body = GetRigidbody()) {
        body->FreezePosition(Axes::All);
        body->FreezeRotation(Axes::All);
    }
    ShowHealthBar(true);
    EveryFrame().Once(this, [this] { ChangeAwarenessState(AwarenessState::Hyper); });
}

void GiantHamster::OnFrame() {
    // A flight whose subscription is gone while its effect is still there is closed here. If he is
    // still in Flee he goes on to Patrol, otherwise his present state is passed on.
    if (fleeEffectObj && !fleeDisposable)
        FleeEnd(CurrentState() == HamsterState::Flee ? HamsterState::Patrol : CurrentState());
    if (setFacingDelay > 0) setFacingDelay -= Time::Delta();
    if (setFleeDelay > 0) setFleeDelay -= Time::Delta();
    CountDownDefeat(Time::Delta());
}

void GiantHamster::OnDestroy() {
    StopChargeAudio(true);
    Creature::OnDestroy();
}

Ref<Interactable> GiantHamster::GetInteractable() {
    if (!interactable) interactable = object.GetComponentInChildren<Interactable>(true);
    return interactable;
}

Ref<Body> GiantHamster::GetRigidbody() { return GetInteractable() ? interactable->GetRigidbody() : nullptr; }

// Control.

void GiantHamster::ChangeBehaviorFromPlayMaker(BehaviorState newState, bool overrideControl) {
    auto become = [&](HamsterState state) { ChangeBehaviorFromPlayMaker(state, overrideControl); };
    switch (newState) {
        case BehaviorState::Stopped:
            // Without the override Stopped means Idle, in which he can still notice the hero; with
            // it he stands until told otherwise.
            return become(overrideControl ? HamsterState::Stopped : HamsterState::Idle);
        case BehaviorState::Patrol: return become(HamsterState::Patrol);
        case BehaviorState::Alert: return become(HamsterState::Alert);
        case BehaviorState::Attacking: return become(HamsterState::ChargeAttack);
        case BehaviorState::Flee: return become(HamsterState::Flee);
        case BehaviorState::Dying: return become(HamsterState::Dying);
        case BehaviorState::Dead: return become(HamsterState::Dead);
        case BehaviorState::PlayMaker:
        case BehaviorState::Reset: return become(HamsterState::Stopped);
        // Stunned leaves both the state and the override as they were.
        case BehaviorState::Stunned: return;
    }
}

// A frozen hamster keeps his state, yet the hold is still recorded. timesHeld grows by 1 when
// control is taken and not on release, and ChangeStateLater compares it: a bite at count 0 asks
// for MoveAway in 0.5 s, control taken after 0.2 s makes the count 1, and the switch is dropped.
void GiantHamster::ChangeBehaviorFromPlayMaker(HamsterState newState, bool overrideControl) {
    if (!frozen) hamsterState = newState;
    playMakerOverride = overrideControl;
    timesHeld += overrideControl;
}

void GiantHamster::TakeControl() {
    if (!IsDyingOrDead()) ChangeBehaviorFromPlayMaker(HamsterState::Stopped, true);
}

void GiantHamster::ReleasePlayMakerControl() { ChangeBehaviorFromPlayMaker(HamsterState::Idle, false); }

// What is left over from an attack pulls him neither out of the wheel nor out of the ice, nor away from who
// has taken hold of him since.
void GiantHamster::ChangeStateLater(float seconds, HamsterState next) {
    After(seconds).Subscribe(this, [this, next, held = timesHeld] {
        if (!isInWheel && !frozen && timesHeld == held) hamsterState = next;
    });
}

// States.

void GiantHamster::StateEnter(HamsterState newState) {
    // While he lies beaten a request is only remembered, the last one winning, and ReenterState
    // enters it when the time is up. Meanwhile CurrentState can name a state whose entry has not
    // run.
    if (hamsterDefeatedTime > 0) {
        lastState = newState;
        return;
    }
    ChannelLogger::LogChannel("GiantHamster", LogSeverity::Message, "GiantHamster new State: {0}", newState);
    if (battle == Battle::Dead)
        return ChannelLogger::LogChannel("GiantHamster", LogSeverity::Message, "Hamster already dead: {0}",
                                         newState);
    pathed = false;
    switch (newState) {
        case HamsterState::Idle: return EnterIdle();
        case HamsterState::Patrol: return EnterPatrol();
        case HamsterState::Alert: return EnterAlert();
        case HamsterState::Stopped: return EnterStopped();
        case HamsterState::CorruptionAttack: return EnterCorruptionAttack();
        case HamsterState::ChargeAttack: return EnterChargeAttack();
        case HamsterState::BiteAttack: return EnterBiteAttack();
        case HamsterState::MoveAway: return EnterMoveAway();
        case HamsterState::InWheel: return EnterInWheel();
        case HamsterState::Flee: return EnterFlee();
        case HamsterState::Dying: return HamsterDefeated();
        case HamsterState::Dead: return HamsterDied();
    }
}

void GiantHamster::PlayRegular(const std::string& animation, bool loop) {
    SetAnimation(animTrack_Regular, animation, loop);
}

void GiantHamster::EnterStopped() {
    StartAudioIdle();
    PlayRegular(idleAnimation, true);
    currentTarget = nullptr;
}

void GiantHamster::EnterIdle() {
    // With a route Idle passes straight on to Patrol; only without one does he stand here and look
    // out for the hero.
    if (!patrolPath.empty()) return hamsterState.Set(HamsterState::Patrol);
    EnterStopped();
    walkPath.clear();
    hamsterState.EveryFrame([this] {
        if (NoticesHero()) hamsterState = HamsterState::Alert;
    });
}

void GiantHamster::EnterPatrol() {
    chaseStart = transform.Position();
    StartAudioMove();
    PlayRegular(runAnimation, true);
    currentTarget = nullptr;
    hamsterState.EveryFrame([this] {
        if (NoticesHero() && !IsDefeated()) hamsterState = HamsterState::Alert;
    });
}

// The range is exclusive: at the default of 50, a hero exactly 50 away goes unnoticed. While a
// machine overrides him he notices no one.
bool GiantHamster::NoticesHero() const {
    auto hero = Player::instance;
    return hero && !playMakerOverride && !Boss::LetsHeroDraw() &&
           DistanceTo(hero->transform.Position()) < noticeRange;
}

void GiantHamster::EnterAlert() {
    constexpr float LONGEST_CHASE = 2.5f;
    PlayOnce(AudioReference::GiantHamsterCorrupted_OnAlert);
    StartAudioMove();
    PlayRegular(runAnimation, true);
    // Chase calls CheckAttack as soon as the hero is within biteRange; this limit does it after
    // 2.5 s for a hero who keeps his distance.
    hamsterState.After(LONGEST_CHASE, [this] { CheckAttack(); });
    hamsterState.EveryStep([this] { Chase(); });
    if (battle == Battle::Ahead) BeginBattle();
}

void GiantHamster::BeginBattle() {
    battle = Battle::Raging;
    PlayOnce(AudioReference::GiantHamsterCorrupted_BattleBegin);
    if (auto music = MusicController::Instance()) music->PlayBossMusic(false);
    SetMusicPhase(0);
}

void GiantHamster::Chase() {
    if (!Player::instance) return;
    Vector3 hero = Player::instance->transform.Position();
    if (DistanceTo(hero) <= biteRange || Boss::LetsHeroDraw()) return CheckAttack();
    MoveTowards(hero, IsDefeated() ? moveSpeed / 2 : moveSpeed);
}

// Bites within biteRange and otherwise spits and charges by turns. With the defaults and the hero
// 12 away he spits, charges the next time, then spits again. At 20 or more he charges, and as that
// is remembered too, the next attack from between 5 and 20 is a spit. A bite leaves the turn as it
// was.
void GiantHamster::CheckAttack() {
    if (IsDefeated() || !Player::instance || Boss::LetsHeroDraw())
        return hamsterState.Set(HamsterState::Idle);
    float distance = DistanceTo(Player::instance->transform.Position());
    if (distance < biteRange) return hamsterState.Set(HamsterState::BiteAttack);
    bool spits = distance < projectileRange && lastAlternatingAttack != HamsterState::CorruptionAttack;
    lastAlternatingAttack = spits ? HamsterState::CorruptionAttack : HamsterState::ChargeAttack;
    hamsterState = lastAlternatingAttack;
}

// Walking.

void GiantHamster::PatrolUpdate() {
    // Until returned is set he heads for chaseStart, where EnterPatrol found him. With no route,
    // getting there ends the patrol in Idle.
    if (patrolPath.empty() || !returned) {
        currentTargetPosition = chaseStart;
        MoveTowards(chaseStart, patrolSpeed);
        if (DistanceTo(chaseStart) >= returnThreshold) return;
        returned = true;
        if (patrolPath.empty()) hamsterState = HamsterState::Idle;
        return;
    }
    auto point = [this] { return patrolPath[patrolIndex % patrolPath.size()]->transform.Position(); };
    // Standing exactly where he was at the end of the last step counts as blocked, and he gives up
    // this point for the next one. The index wraps: with 3 points, 2 is followed by 0.
    bool isBlocked = transform.Position() == lastPatrolPosition;
    if (isBlocked || DistanceTo(point()) < returnThreshold)
        patrolIndex = (patrolIndex + 1) % patrolPath.size();
    currentTargetPosition = point();
    MoveTowards(currentTargetPosition, patrolSpeed);
    lastPatrolPosition = transform.Position();
}

// Goes corner by corner along the path, and not at all while enableActions is off. The charges
// call StepTowards directly, so they run straight and do not ask that switch.
void GiantHamster::MoveTowards(Vector3 target, float speed) {
    if (!enableActions) return;
    Vector3 corner = NextCorner(target, biteRange);
    bool hasReachedIt = pathing && corner != pathTarget;
    if (hasReachedIt) PlayRegular(runAnimation, true);
    StepTowards(corner, speed);
}

void GiantHamster::StepTowards(Vector3 target, float speed) {
    // The height is dropped after normalizing, so he keeps his level and a target above or below
    // shortens the step: a way of (0.6, 0.8, 0) at speed 5 moves him 3 units a second.
    Vector3 way = (target - transform.Position()).Normalized();
    SetFacingDirection(target);
    rigidbody->MoveTo(rigidbody->Position() + Vector3{way.x, 0, way.z} * (speed * Time::PhysicsStep()));
}

void GiantHamster::SetFacingDirection(Vector3 target) {
    constexpr float STRAIGHT_AHEAD = 0.05f;
    if (setFacingDelay > 0 || !skeletonAnimation) return;
    // The delay restarts even if he does not turn, so requests in the next 0.25 s are ignored. A
    // side under 0.05 either way keeps his facing, which stops him flickering when the target is
    // almost straight ahead or behind; a side of -0.3 mirrors him.
    setFacingDelay = FacingDelay;
    float side = Dot((target - transform.Position()).Normalized(), transform.Right());
    if (std::abs(side) >= STRAIGHT_AHEAD) skeletonAnimation->SetMirrored(side < 0);
}
