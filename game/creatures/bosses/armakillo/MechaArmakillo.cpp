/*
 * Runs the boss as a state machine in which entering a state starts its animations, timers and
 * contact handlers. Attacking queues three attacks and begins them one after another; an empty
 * queue leads to the roll, and the roll back to Attacking. Many steps wait for an animation: a
 * method plays it by name, and the two animation handlers take the next step, so the names must
 * agree on both sides. The containment device sets Contained and Drained from its own code, and
 * each drain leads to a jump or, in the last phase, to a boss without its shield.
 */
#include "game/creatures/bosses/armakillo/MechaArmakillo.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "game/creatures/bosses/BossMoves.h"
#include "game/creatures/bosses/armakillo/MechaContainmentDevice.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Health.h"

REFLECT(MechaArmakillo) {
    BASE(Boss);
    FIELD(phase);
    FIELD(rollSpeed);
    FIELD(rollDuration);
    FIELD(rollKnockbackForce);
    FIELD(rollDamage);
    FIELD(containmentDuration);
    FIELD(stunnedDuration);
    FIELD(jumpDuration);
    FIELD(distToStartNextPhase);
    FIELD(lightningShield);
    FIELD(areaTwoJumpSpot);
    FIELD(areaThreeJumpSpot);
    FIELD(lightningFollowCount);
    FIELD(lightningFollowInterval);
    FIELD(lightningStormVolleys);
    FIELD(lightningStormInterval);
    FIELD(lightningStrikesPerVolley);
    FIELD(lightningStrikeDamage);
    FIELD(lightningStrikeLifetime);
    FIELD(hazardZones);
    FIELD(flameGrenadeCount);
    FIELD(flameGrenadeDamage);
    FIELD(laserEyeDuration);
    FIELD(laserBeamLength);
    FIELD(freezeRayDuration);
    FIELD(freezeRayProjectileSpeed);
    FIELD(freezeRayDamage);
    FIELD(mouthShotSpot);
    FIELD(freezeRayShotSpot);
    FIELD(laserBeamPivot);
    FIELD(laserBeamObject);
    FIELD(lightningSmashCollisionTrigger);
    FIELD(flameGrenadePrefab);
    FIELD(explosionPrefab);
    FIELD(lightningStrikePrefab);
    FIELD(iceStreamPrefabs);
    OPERATION(BeginBattle);
    OPERATION(ShutDown);
    OPERATION(CurrentState);
}

void MechaArmakillo::OnCreate() {
    body = GetComponent<Body>();
    contacts = object.GetOrAddComponent<ContactStreams>();
    health = GetComponent<Health>();
}

void MechaArmakillo::OnStart() {
    // The handler is registered before BeginBattle plays anything, since the states do their work
    // through Enter.
    armakilloState.OnEnter([this](ArmakilloState state) { Enter(state); });
    if (skeletonAnimation) {
        skeletonAnimation->Events().Subscribe(this,
                                              [this](auto& signal) { HandleAnimationEvent(signal.event); });
        skeletonAnimation->Completed().Subscribe(
            this, [this](auto& track) { HandleAnimationComplete(track.animation); });
        EveryPhysicsStep().Subscribe(this, [this] { WatchHero(); });
    }
    if (health) health->healthState = Health::HealthState::Invincible;
    // An empty entry still gets a zone, which keeps the indices in step with the phases: the storm
    // of phase 2 reads measuredZones[1].
    for (auto& zone : hazardZones) measuredZones.push_back(zone ? HazardZone::Measure(*zone) : HazardZone());
    BeginBattle();
}

void MechaArmakillo::BeginBattle() {
    // The phase doubles as the mark that the battle has begun. Without this test a second call
    // would put the boss back to phase 1 and shrink its pools of attacks.
    if (phase.Get() > 0) return;
    availableLightningActions = {Attack::LightningFollow, Attack::LightningSmash};
    availableOtherActions = {Attack::FlameGrenade};
    phase = 1;
    Play("WakeUp");
}

void MechaArmakillo::Enter(ArmakilloState state) {
    // Whatever the last state had queued or scheduled must go before the new one fills the queue.
    // The freeze ray and the laser's turn are not part of this and run on.
    ClearActionStreams();
    switch (state) {
        case ArmakilloState::Idle: return InitializeIdleSequence();
        case ArmakilloState::Attacking: return InitializeAttackSequence();
        case ArmakilloState::Rolling: return InitializeRollingSequence();
        case ArmakilloState::Contained: return InitializeContainedSequence();
        case ArmakilloState::Drained: return InitializeDrainedSequence();
        case ArmakilloState::Jumping: return InitializeJumpingSequence();
        case ArmakilloState::Dead: return InitializeDeadSequence();
        case ArmakilloState::Flipped: return;
    }
}

void MechaArmakillo::InitializeIdleSequence() {
    armakilloState.EveryStep([this] {
        auto hero = Player::instance;
        if (hero && Distance(hero->transform.Position(), transform.Position()) < distToStartNextPhase)
            armakilloState = ArmakilloState::Attacking;
    });
}

void MechaArmakillo::InitializeAttackSequence() {
    SelectAttacks();
    if (LetsHeroDraw()) Play("Getup");
    // Asking every frame lets the next attack begin once the last has cleared itself from the
    // queue, with no call from the one to the other.
    armakilloState.EveryFrame([this] { BeginAction(); });
}

void MechaArmakillo::InitializeRollingSequence() { Play("Curl2"); }

// Called when Curl2 completes, so the chase, the contacts and the time limit count from the end of
// the curl and not from the entry into Rolling.
void MechaArmakillo::Roll_Action() {
    Play("Roll", true);
    armakilloState.EveryStep([this](float seconds) {
        if (body) chase.Step(*body, WayToHero(), rollSpeed, seconds);
    });
    // Contacts that persist are taken along with new ones, so a hero who is still touching the
    // boss when it has turned back to him can be hit again. Hits keeps this from becoming a blow
    // at each step.
    armakilloState.While(contacts->CollisionEntered().Merge(contacts->CollisionStays()),
                         [this](const Ref<Collider>& other) { RollInto(*other); });
    armakilloState.After(rollDuration, [this] { armakilloState = ArmakilloState::Attacking; });
}

void MechaArmakillo::RollInto(const Collider& other) {
    auto hero = Player::instance;
    // Hits must come last, because it also turns the boss round: asked earlier, it would make him
    // bounce off walls and other things that are not the hero.
    if (!hero || other.object.tag != "Player" || !chase.Hits(WayToHero())) return;
    hero->Hurt(rollDamage, DamageSource::Generic, deathSource);
    hero->Knockback(transform.Position(), rollKnockbackForce);
    if (LetsHeroDraw()) armakilloState = ArmakilloState::Attacking;
}

void MechaArmakillo::InitializeContainedSequence() {
    constexpr float PULL_TIME = 1;
    Play("Fall");
    if (currentContainmentField)
        Tween::Move(&object, currentContainmentField->transform.Position() + Vector3::Up, PULL_TIME);
    // Breaking out does not change the state at once. The boss stays Contained until Getup
    // completes, and HandleAnimationComplete then sends it to Attacking.
    armakilloState.After(containmentDuration, [this] {
        if (currentContainmentField) currentContainmentField->BrokeContainmentField();
        Play("Getup");
    });
}

void MechaArmakillo::InitializeDrainedSequence() {
    constexpr int LAST_PHASE = 3;
    Play("Stunned", true);
    // This timer hangs on the component and not on the state, so it can fire after a ShutDown. The
    // test for Dead keeps it from setting the boss going again.
    After(stunnedDuration).Subscribe(this, [this] {
        if (CurrentState() == ArmakilloState::Dead) return;
        // Drained in phase 1 or 2 it jumps on; drained in phase 3 it stays, loses the shield and
        // stops being Invincible, which it has been since OnStart.
        if (phase.Get() < LAST_PHASE) {
            armakilloState = ArmakilloState::Jumping;
            return;
        }
        if (lightningShield) lightningShield->Destroy();
        if (health) health->healthState = Health::HealthState::Normal;
        armakilloState = ArmakilloState::Attacking;
    });
}

void MechaArmakillo::InitializeJumpingSequence() {
    constexpr float HEIGHT_PER_DISTANCE = 0.75f;
    Play("Curl");
    // The phase rises before the pools and the landing are chosen, since both go by the new
    // number. The pools only grow: in phase 3 the other attacks are FlameGrenade, FreezeRay,
    // LightningStorm and LaserEyes.
    phase = phase.Get() + 1;
    if (phase.Get() == 2) availableOtherActions.push_back(Attack::FreezeRay);
    if (phase.Get() == 3)
        availableOtherActions.insert(availableOtherActions.end(),
                                     {Attack::LightningStorm, Attack::LaserEyes});

    Vector3 landing = (phase.Get() == 2 ? areaTwoJumpSpot : areaThreeJumpSpot)->transform.Position();
    // The leap rises with its length: a landing 40 away gives a height of 30.
    float height = HEIGHT_PER_DISTANCE * Distance(transform.Position(), landing);
    BossMoves::Leap(&object, landing, height, jumpDuration).OnDone([boss = Ref<MechaArmakillo>(this)] {
        if (boss) boss->armakilloState = ArmakilloState::Idle;
    });
}

void MechaArmakillo::InitializeDeadSequence() {
    // Enter does not stop the ray or the laser, so they are ended here, and the beam is hidden by
    // hand.
    freezeRay.Dispose();
    laserTurn.Cancel();
    if (laserBeamPivot) laserBeamPivot->SetActive(false);
}

void MechaArmakillo::WatchHero() {
    using enum ArmakilloState;
    ArmakilloState state = CurrentState();
    if (state == Idle || state == Attacking || state == Rolling || state == Contained) FaceHero();
}

void MechaArmakillo::SelectAttacks() {
    // Lightning, another, lightning: phase 1 may give LightningSmash, FlameGrenade,
    // LightningFollow. Draws are independent, so both lightning attacks can be the same. Neither
    // pool may be empty here; BeginBattle fills them.
    for (auto* attacks : {&availableLightningActions, &availableOtherActions, &availableLightningActions})
        actionQueue.Add((*attacks)[Random::Range(0, int(attacks->size()))]);
}

void MechaArmakillo::BeginAction() {
    if (CurrentAttack() || LetsHeroDraw()) return;
    if (actionQueue.IsEmpty())
        armakilloState = ArmakilloState::Rolling;
    else
        actionQueue.BeginAction();
}

void MechaArmakillo::FinishAttack() {
    attackStreams.Dispose();
    actionQueue.FinishAction();
}

void MechaArmakillo::ClearActionStreams() {
    actionQueue.Clear();
    attackStreams.Dispose();
}

static bool IsEverySecond(int& count) {
    // The count goes 0, 1, 0, so the second, fourth and sixth events give true. It has to start
    // from 0, which is why the handlers reset it when an attack ends.
    count = (count + 1) % 2;
    return count == 0;
}

void MechaArmakillo::HandleAnimationEvent(const std::string& event) {
    if (event == "Shake" && CurrentAttack() == Attack::LightningSmash && IsEverySecond(shakeCount))
        LightningSmash_Action();
    if (event == "Shoot" && CurrentAttack() == Attack::FlameGrenade && IsEverySecond(shootCount))
        FlameGrenade_Action();
}

void MechaArmakillo::HandleAnimationComplete(const std::string& animation) {
    ArmakilloState state = CurrentState();
    // Getup is also played on entering Attacking. Its completion does nothing there, because the
    // state is tested along with the name.
    if ((animation == "WakeUp" && state == ArmakilloState::Idle) ||
        (animation == "Getup" && state == ArmakilloState::Contained)) {
        armakilloState = ArmakilloState::Attacking;
    } else if (animation == "ThunderstruckEnd" || animation == "FlameGrenadeEnd" ||
               animation == "IceTailEnd") {
        shootCount = 0;
        // These three endings serve all attacks but the smash, whose Slam has no separate end.
        // Without this call CurrentAttack would stay set and BeginAction would wait forever.
        FinishAttack();
    } else if (animation == "FlameGrenadePrep" && CurrentAttack() == Attack::FlameGrenade) {
        Play("FlameGrenadeLoop", true);
    } else if (animation == "IceTailPrep" && CurrentAttack() == Attack::FreezeRay) {
        FreezeRay_Action();
    } else if (animation == "Slam" && CurrentAttack() == Attack::LightningSmash) {
        shakeCount = 0;
        FinishAttack();
    } else if (animation == "Curl2" && state == ArmakilloState::Rolling) {
        Roll_Action();
    }
}
