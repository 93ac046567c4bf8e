/*
 * Runs the moth's states, its flight and its drinking, while its attacks are only started from
 * here. Each change of state goes through Become, and StateEnter then sets up the movement and
 * timers of the new one. In a drink, MoveTowardsTarget brings it beside the target, ReachedTarget
 * puts out the tongue, and the end of that animation calls SuckOnTarget, which picks the drain.
 * The drains raise curPowerLevel, and a full moth goes by way of the shrine back to Powered.
 * currentAbsorbTarget and reachedAbsorbTarget carry the drink from step to step, and absorbStream
 * is the handle that breaks it off.
 */
#include "game/creatures/bosses/moth/IceMoth.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "game/hero/Player.h"
#include "game/pencils/things/FlowerPot.h"
#include "game/pencils/things/Health.h"

REFLECT(IceMoth) {
    BASE(Boss);
    FIELD(maxPowerLevel);
    FIELD(curPowerLevel);
    FIELD(health);
    FIELD(shrineObj);
    FIELD(moveSpeed);
    FIELD(tongueDistance);
    FIELD(abosrbReachTargetDistance);
    FIELD(absorbDamage);
    FIELD(fallSpot);
    FIELD(interactableObj);
    FIELD(fallenXRotation);
    FIELD(restingY);
    FIELD(fallenInteractablePosition);
    FIELD(restingInteractablePosition);
    FIELD(attackSpot);
    FIELD(shotSpot);
    FIELD(hazardZone);
    FIELD(windBlastObj);
    FIELD(areaFreezeObj);
    FIELD(iceStreamObjs);
    FIELD(iciclePrefabs);
    FIELD(iceGrenadePrefab);
    FIELD(explosionPrefab);
    FIELD(flowerPotPrefab);
    FIELD(iceStreamDamage);
    FIELD(iceGrenadeDamage);
    FIELD(iceStreamSpeed);
    FIELD(icicleVolleyCount);
    FIELD(icicleSummonCount);
    FIELD(potSummonCount);
    FIELD(areaFreezeExpandTime);
    FIELD(areaFreezeShrinkTime);
    FIELD(freezeSphereActiveRadius);
    FIELD(breathConeActiveSize);
    OPERATION(CurrentState);
    OPERATION(CurrentAttack);
    OPERATION(AbsorbTarget);
    OPERATION(BeginBattle);
    OPERATION(HitWithWind);
}

static constexpr float FALL_TIME = 2.5f, RISE_TIME = 1.5f;

void IceMoth::OnStart() {
    rigidbody = GetComponent<Body>();
    if (skeletonAnimation)
        skeletonAnimation->Completed().Subscribe(this, [this](const Skeleton::Track& track) {
            // The drink waits for the tongue to be fully out, so a change to this animation's name
            // or length also changes when the draining starts.
            if (track.animation == "Tongue") SuckOnTarget();
        });
    iceMothState.OnEnter([this](IceMothState state) { StateEnter(state); });
    EveryPhysicsStep().Subscribe(this, [this] { FaceTarget(); });
    SetAnimation(animTrack_Main, "Flying", true);
    SetAnimation(animTrack_Idle, "Idle", true);
    if (hazardZone) zone = HazardZone::Measure(*hazardZone);
    zone.extents.z *= 2;  // its summons spread twice as far as the box reaches
    health->health.Subscribe(this, [this](int left) {
        if (left < 1) Become(IceMothState::Dead);
    });
    // This comes last, so that the state handler and the measured zone are in place before the
    // first attacks begin.
    BeginBattle();
}

void IceMoth::BeginBattle() {
    // A second call does nothing, because the moth has left Idle by then.
    if (CurrentState() == IceMothState::Idle) Become(IceMothState::Powered);
}

void IceMoth::HitWithWind() {
    // Disposing the stream stops the sips, but reachedAbsorbTarget stays true. UpdateTarget and
    // MoveTowardsTarget therefore keep returning early, and it stays put until the timer of Absorb
    // runs out.
    if (CurrentState() == IceMothState::Absorb && reachedAbsorbTarget) absorbStream.Dispose();
}

// States.

void IceMoth::Become(IceMothState state) {
    // Death is final: timers and tweens that finish later still call Become, and must not bring it
    // back.
    if (CurrentState() != IceMothState::Dead) iceMothState = state;
}

void IceMoth::StateEnter(IceMothState state) {
    // Attacks do not carry over into another state. PotSummon relies on this, since it goes to
    // Absorb without calling EndAttack.
    attacks.Clear();
    switch (state) {
        case IceMothState::Idle: return;
        case IceMothState::Powered: return InitializePowerAttackSequence();
        case IceMothState::Absorb: return InitializeAbsorbSequence();
        case IceMothState::Falling: return InitializeFallingState();
        case IceMothState::Injured: return InitializeInjuredState();
        case IceMothState::Raising: return InitializeRaisingState();
        case IceMothState::ShrineAbsorb: return InitializeShrineAbsorbSequence();
        case IceMothState::Dead: return InitializeDeadState();
    }
}

void IceMoth::InitializeAbsorbSequence() {
    constexpr float PATIENCE = 10, LOOKS_EVERY = 0.1f;
    auto giveUp = [this] { Become(IceMothState::ShrineAbsorb); };
    // A moth that is already full skips the search, and none of the timers below are set.
    if (curPowerLevel.Get() == maxPowerLevel) return giveUp();
    SetAnimation(animTrack_Main, "Flying", true);
    reachedAbsorbTarget = false;
    // The ten seconds count from entering the state, and a drink does not start them afresh.
    iceMothState.After(PATIENCE, giveUp);
    iceMothState.While(curPowerLevel.Is(maxPowerLevel), giveUp);
    iceMothState.While(NowAndEvery(LOOKS_EVERY), [this] { UpdateTarget(); });
    iceMothState.EveryStep([this] { MoveTowardsTarget(); });
}

void IceMoth::InitializeFallingState() {
    Fall();
    // The drop takes 2.5 seconds. The tilt inside Fall waits 1 second and turns for 1, and then
    // the part that can be hit moves for another 2.5, so it settles at 4.5 seconds, 2 seconds into
    // Injured.
    Tween::Move(&object, fallSpot->transform.Position(), FALL_TIME).OnDone([this] {
        Become(IceMothState::Injured);
    });
}

void IceMoth::InitializeInjuredState() {
    constexpr float LIES_FOR = 10;
    SetAnimation(animTrack_Main, "Injured", true);
    // This opens the window in which it can be hurt, and InitializeRaisingState closes it again.
    health->healthState = Health::HealthState::Normal;
    iceMothState.After(LIES_FOR, [this] { Become(IceMothState::Raising); });
}

void IceMoth::InitializeRaisingState() {
    SetAnimation(animTrack_Main, "Raise", false);
    health->healthState = Health::HealthState::Invincible;
    Tilt(0, 0, restingInteractablePosition, RISE_TIME);
    Vector3 lying = fallSpot->transform.Position();
    // It rises straight up from where it lay. The way back to the attack spot is left to the
    // Powered state.
    Tween::Move(&object, {lying.x, restingY, lying.z}, RISE_TIME).OnDone([this] {
        Become(IceMothState::ShrineAbsorb);
    });
}

void IceMoth::InitializeShrineAbsorbSequence() {
    absorbStream.Dispose();
    if (auto hero = Player::instance) hero->EnableControl(&object);  // a broken drain still holds it
    SetAnimation(animTrack_Main, "Flying", true);
    currentAbsorbTarget = shrineObj;
    reachedAbsorbTarget = false;
    iceMothState.EveryStep([this] {
        // RetractTongue clears the target, so the shrine is set again here for as long as the
        // state lasts.
        if (!currentAbsorbTarget) currentAbsorbTarget = shrineObj;
        MoveTowardsTarget();
        // A moth that arrives full passes this test as soon as it reaches the shrine, without a
        // sip.
        if (reachedAbsorbTarget && curPowerLevel.Get() == maxPowerLevel) Become(IceMothState::Powered);
    });
}

void IceMoth::InitializeDeadState() {
    absorbStream.Dispose();
    StopAnimationTrack(animTrack_Idle);
    Fall();
    Tween::Move(&object, fallSpot->transform.Position(), FALL_TIME);
}

// The figure.

void IceMoth::Fall() {
    SetAnimation(animTrack_Main, "Falling", false);
    Tilt(fallenXRotation, 1, fallenInteractablePosition, FALL_TIME);
}

// What the hero can hit follows once the tilt is done.
void IceMoth::Tilt(float degrees, float delay, Vector3 interactablePosition, float seconds) {
    Vector3 angles = transform.EulerAngles();
    Tween::Turn(&object, Quaternion::Euler(degrees, angles.y, angles.z), 1).Delay(delay).OnDone([=, this] {
        if (interactableObj) Tween::MoveLocal(interactableObj, interactablePosition, seconds);
    });
}

void IceMoth::FaceTarget() {
    using enum IceMothState;
    // In the other states the tilt tween may be turning the body, and facing a target would work
    // against it.
    if (CurrentState() != Powered && CurrentState() != Absorb && CurrentState() != ShrineAbsorb) return;
    if (!currentAbsorbTarget) return FaceHero();
    Face(currentAbsorbTarget->transform.Position());
}

// Drinking.

void IceMoth::UpdateTarget() {
    // Once it has arrived the choice is fixed, or a hero walking past could take the place of the
    // pot it is drinking from.
    if (reachedAbsorbTarget) return;
    auto distanceTo = [this](SceneObject& one) {
        return Distance(transform.Position(), one.transform.Position());
    };
    auto consider = [&](SceneObject& one) {
        // A newcomer must be strictly nearer than the present target is now, so on a tie the old
        // one stays.
        if (!currentAbsorbTarget || distanceTo(one) < distanceTo(*currentAbsorbTarget))
            currentAbsorbTarget = &one;
    };
    if (Player::instance) consider(Player::instance->object);
    for (auto& pot : spawnedFlowerPots)
        if (pot && pot->IsFlowerAlive()) consider(pot->object);
}

void IceMoth::MoveTowardsTarget() {
    if (!currentAbsorbTarget || reachedAbsorbTarget) return;
    Vector3 here = transform.Position(), target = currentAbsorbTarget->transform.Position();
    // It aims for a spot beside the target, on the side nearer to itself. With the target 20 to
    // its left the product is -20 and side is 1, so at a tongueDistance of 5 the spot is 15 away.
    // It counts as arrived once less than abosrbReachTargetDistance remains.
    float side = Dot(target - here, transform.Right()) < 0 ? 1 : -1;
    Vector3 way = target + transform.Right() * (side * tongueDistance) - here;
    if (way.Length() < abosrbReachTargetDistance) {
        // A hero who is drawing is not seized. The moth waits beside him and asks again at the
        // next step.
        bool hasToWait = currentAbsorbTarget->GetComponent<Player>() && LetsHeroDraw();
        if (!hasToWait) ReachedTarget();
        return;
    }
    rigidbody->MoveTo(here + way.Normalized() * (moveSpeed * Time::PhysicsStep()));
}

void IceMoth::ReachedTarget() {
    reachedAbsorbTarget = true;
    SetAnimation(animTrack_Main, "Tongue", false);
}

void IceMoth::SuckOnTarget() {
    SetAnimation(animTrack_Main, "TongueOut", true);
    // The target can be gone by the time the tongue is out. In Absorb the state's own timer then
    // moves the moth on.
    if (!currentAbsorbTarget) return;
    if (currentAbsorbTarget->GetComponent<Player>()) return DrainHero();
    if (currentAbsorbTarget == shrineObj) return DrainShrine();
    // The second before a pot is drained is also held in absorbStream, so wind can still save the
    // moth from a hot flower.
    if (auto pot = currentAbsorbTarget->GetComponent<FlowerPot>())
        absorbStream = After(1).Subscribe(this, [this, pot] {
            if (pot) DrainPot(*pot);
        });
}

// One a second, until it has had its fill.
Stream<int> IceMoth::Sips() {
    constexpr int FILL = 4;  // whatever its maxPowerLevel
    // The first sip comes at once. From a power of 1, sips at 0, 1 and 2 seconds bring it to 4,
    // and the tick at 3 seconds completes the stream.
    return NowAndEvery(1).TakeWhile([this] { return curPowerLevel.Get() < FILL; });
}

// The hero gets control back in one of two places: in letGo when the sips run out, or on entering
// ShrineAbsorb when the drain was cut short. A new way of stopping the drain needs one of them
// too.
void IceMoth::DrainHero() {
    auto hero = Player::instance;
    hero->DisableControl(&object);
    auto letGo = [this, hero] {
        RetractTongue();
        if (hero) hero->EnableControl(&object);
    };
    absorbStream = Sips().WhenCompleted(letGo).Subscribe(this, [this, hero] {
        // While he draws, the tick passes without harm to him or gain for the moth, so the drain
        // lasts longer.
        if (LetsHeroDraw()) return;
        if (hero) hero->Hurt(absorbDamage, DamageSource::Generic, deathSource);
        curPowerLevel = curPowerLevel.Get() + 1;
    });
}

void IceMoth::DrainShrine() {
    auto letGo = [this] {
        RetractTongue();
        After(1).Subscribe(this, [this] { Become(IceMothState::Powered); });
    };
    absorbStream =
        Sips().WhenCompleted(letGo).Subscribe(this, [this] { curPowerLevel = curPowerLevel.Get() + 1; });
}

void IceMoth::DrainPot(FlowerPot& pot) {
    // An Emberflower is hot in any case, a Sunflower only while it is lit.
    bool isHot = pot.currentFlower == FlowerList::Emberflower ||
                 (pot.currentFlower == FlowerList::Sunflower && pot.IsFlowerLit());
    // UpdateTarget keeps the present target unless another is nearer, so without this the moth
    // would stay with the pot it has just emptied.
    currentAbsorbTarget = nullptr;
    if (isHot) {
        Become(IceMothState::Falling);
    } else {
        pot.SendIceMothInteraction();
        reachedAbsorbTarget = false;
        curPowerLevel = curPowerLevel.Get() + 1;  // the last one sends it to the shrine
    }
    SetAnimation(animTrack_Main, "RetractTongue", false);
}

void IceMoth::RetractTongue() {
    currentAbsorbTarget = nullptr;
    SetAnimation(animTrack_Main, "RetractTongue", false);
}
