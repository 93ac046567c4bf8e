/*
 * Chooses the head's attacks and carries them out. Timers, a trigger and the number of oozes left
 * put actions in one queue that is sorted by urgency, and while the head hangs each frame tries to
 * begin the next. Perform starts an animation and a timer that frees the queue; a swipe acts at
 * once, but oozes and sprays wait for Spit at the moment the animation marks. CheckOozes keeps the
 * lists by which SpawnOozes decides how many to launch.
 */
#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/creatures/Creature.h"
#include "game/creatures/CreatureManager.h"
#include "game/creatures/bosses/BossMoves.h"
#include "game/creatures/bosses/slime/AbominationHead.h"
#include "game/creatures/bosses/slime/AbominationTendrils.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"

static constexpr int SPRAY_DAMAGE = 5;
static constexpr float SPRAY_TIME = 0.25f;

// Also while it does not hang: the oozes then wait in the queue.
void AbominationHead::OnPhysicsStep() {
    constexpr float BETWEEN_OOZES = 5;
    if (CurrentState() == AbominationState::Dying || CurrentState() == AbominationState::Dead) return;
    timePassed += Time::PhysicsStep();
    if (timePassed <= BETWEEN_OOZES) return;
    timePassed = 0;
    Queue(Action::SpawnOozes);
}

// Everything here is tied to the hanging state through abominationState, so it stops when the head
// falls and is set up afresh each time it hangs again.
void AbominationHead::BeginAttacking() {
    constexpr float BETWEEN_COUNTS = 2.5f;
    abominationState.While(Interval(BETWEEN_COUNTS), [this] { CheckOozes(); });
    for (auto* oozes : {&babyOozes, &adultOozes})
        abominationState.While(Watch([oozes] { return oozes->size(); }), [this](size_t count) {
            // Either list may ask for oozes, whatever the phase. SpawnOozes looks at the phase's
            // own list and launches none if that one is full.
            if (count <= 1) Queue(Action::SpawnOozes);
        });
    abominationState.While(Interval(phase == 3 ? 2 : 4), [this] { Queue(Action::TendrilSwipe); });
    abominationState.While(slimeAttackTrigger->TriggerEntered(), [this] { Queue(Action::SlimeSpray); });
    abominationState.EveryFrame([this] { BeginAction(); });
    // StartPhase sets this flag, so a phase opens with oozes, but a head that has merely been
    // lifted again in the same phase does not get this extra call.
    if (!initialAttack) return;
    initialAttack = false;
    attacks.Add(Action::SpawnOozes);
    attacks.SortActions();
}

void AbominationHead::Queue(Action action) {
    attacks.AddOnce(action);
    attacks.SortActions();
}

// Swipes and oozes are called for faster than they are made, so by urgency alone a spray would wait for ever.
void AbominationHead::BeginAction() {
    constexpr int PATIENCE = 2;
    if (sprayOvertaken >= PATIENCE) attacks.PutFirst(Action::SlimeSpray);
    attacks.BeginAction();
}

void AbominationHead::Perform(Action action) {
    PlaySoundAt(AudioReference::SlimeBossL2x3_GeneralAttackTell, &object);
    curAction = action;
    // Counts the actions begun while a spray waits. If a swipe and then oozes go before it, the
    // count is 2 and BeginAction puts the spray first; once no spray is waiting it returns to 0.
    sprayOvertaken = attacks.IsWaiting(Action::SlimeSpray) ? sprayOvertaken + 1 : 0;
    // Time frees the queue, not the end of the animation: 3 seconds for a swipe, 5 for the others.
    After(action == Action::TendrilSwipe ? 3 : 5).Subscribe(this, [this] { attacks.FinishAction(); });
    if (action == Action::TendrilSwipe) return TendrilSwipe();
    SetAnimation(0, "Spit", false);
}

// At the moment that the animation marks.
void AbominationHead::Spit() {
    if (curAction == Action::SpawnOozes) return SpawnOozes();
    if (curAction != Action::SlimeSpray) return;
    // The upper bound is excluded, so the draw is 0 or 1: half of the sprays become a corruption
    // projectile.
    if (Random::Range(0, 2) == 0) return CorruptionProjectileAttack();
    SlimeSpray();
}

void AbominationHead::TendrilSwipe() {
    bool isRight = Random::Range(0, 2) == 1;
    SetAnimation(0, isRight ? "RightArmSlam" : "LeftArmSlam", false);
    // The bool is also the index: the left arm is 0 and the right arm is 1, the order that
    // RestArms relies on too.
    attackingTendrils[isRight]->Swipe(isRight);
    PlaySoundAt(AudioReference::SlimeBossL2x3_GrabAttempt, &object);
}

void AbominationHead::CorruptionProjectileAttack() {
    if (corruptionAttackPrefab) corruptionAttackPrefab->Instantiate(transform.Position());
}

void AbominationHead::SlimeSpray() {
    constexpr float FORCE = 15;
    PlaySoundAt(AudioReference::SlimeBossL2x3_SpitAttack, &object);
    auto hero = Player::instance;
    if (!hero || !sprayParticle) return;
    sprayParticle->transform.LookAt(hero->transform.Position());
    sprayParticle->SetActive(true);
    After(1).Subscribe(sprayParticle, [spray = sprayParticle] { spray->SetActive(false); });

    auto isHero = [](const Ref<Collider>& other) { return other->object.tag == "Player"; };
    auto heroEntered = slimeSprayCone->GetComponent<ContactStreams>()->TriggerEntered().Where(isHero);
    // Once lets a spray hit the hero a single time, however often he enters the cone. The handle
    // is kept so that SweepCone can end the wait if he is never hit.
    sprayContact = heroEntered.Once(this, [this, hero] {
        hero->Hurt(SPRAY_DAMAGE, DamageSource::Poison, deathSource);
        hero->Knockback(slimeSprayCone->transform.Position(), FORCE);
        hero->Hurt(SPRAY_DAMAGE, DamageSource::Generic, deathSource);  // felt only if the poison was not
    });
    SweepCone(hero->transform.Position());
}

void AbominationHead::SweepCone(Vector3 target) {
    Transform& cone = slimeSprayCone->transform;
    // The tween below moves the cone itself, so its starting place is kept here and given back at
    // the end; otherwise the next spray would start where this one stopped.
    Vector3 mouth = cone.Position();
    cone.LookAt(target);
    cone.SetLocalScale({5, 2.5f, 1});
    slimeSprayCone->SetActive(true);
    Tween::Move(slimeSprayCone, mouth + cone.Forward() * slimeSprayRange, SPRAY_TIME);
    Tween::Scale(slimeSprayCone, {slimeSprayWidth, 10, 5}, SPRAY_TIME).OnDone([this, mouth] {
        sprayContact.Dispose();
        slimeSprayCone->SetActive(false);
        slimeSprayCone->transform.SetPosition(mouth);
    });
}

// Tops those of the phase's size up to three, each on a spot of its own.
void AbominationHead::SpawnOozes() {
    constexpr int WANTED = 3;
    // LaunchOoze uses phase - 1 as an index, so a phase outside the battle must not get that far.
    if (phase < 1 || phase > PHASES) return;
    PlaySoundAt(AudioReference::SlimeBossL2x3_SpawnOooze, &object);
    // A copy, since points are struck off as they are used. With one ooze left, two balls fly to
    // two different points; with too few points, fewer are launched.
    auto unused = oozeLaunchPoints;
    int missing = WANTED - int((phase == 1 ? babyOozes : adultOozes).size());
    for (; missing > 0 && !unused.empty(); missing--) {
        auto point = unused.begin() + Random::Range(0, int(unused.size()));
        LaunchOoze((*point)->transform.Position());
        unused.erase(point);
    }
}

void AbominationHead::LaunchOoze(Vector3 point) {
    constexpr float FLIGHT_TIME = 1;
    Vector3 mouth = oozeSpawnPoint->transform.Position();
    auto ball = slimeBallPrefab->Instantiate(mouth, Quaternion::Euler(SPAWN_ANGLES));
    // The leap is as high as it is long, so a farther point gets a higher arc.
    BossMoves::Leap(ball, point, Distance(mouth, point), FLIGHT_TIME);
    ball->transform.SetLocalScale({0.5f, 1.5f, 1});
    Tween::Scale(ball, {1.5f, 0.5f, 1}, Random::Range(0.33f, 0.66f)).Yoyo();

    auto contacts = ball->GetComponent<ContactStreams>();
    if (!contacts) return;
    // The kind and the parent are settled at launch and captured by value, so a phase that changes
    // during the flight does not change what hatches.
    auto kind = std::array{babyOozePrefab, doofyOozePrefab, rockOozePrefab, poisonOozePrefab}[phase - 1];
    auto parent = phase == 1 ? oozeParent : nullptr;
    auto isGround = [](const Ref<Collider>& other) { return other->object.layer == LayerConstants::Terrain; };
    contacts->TriggerEntered().Where(isGround).Once(ball, [=] {
        Hatch(*kind->Instantiate(ball->transform.Position(), Quaternion::Euler(SPAWN_ANGLES), parent));
        ball->Destroy();
    });
}

// The new ooze starts at full awareness but stopped, while it plays its morph animation. An object
// without a Creature is left as it is.
void AbominationHead::Hatch(const SceneObject& ooze) {
    auto creature = ooze.GetComponent<Creature>();
    if (!creature) return;
    creature->ChangeAwarenessFromPlayMaker(Creature::AwarenessState::Maxed);
    creature->awarenessRange = float(Creature::AwarenessState::Maxed);
    creature->ChangeBehaviorFromPlayMaker(Creature::BehaviorState::Stopped, true);
    creature->SetAnimation(1, creature->morphToAnimation, false);
}

// Adults of every kind count together, so those left over hold the next phase's back.
void AbominationHead::CheckOozes() {
    constexpr float NEAR_THE_HEAD = 75;
    auto manager = CreatureManager::Instance();
    if (!manager) return;
    // An ooze is taken in once, when it is near, and stays in the list even if it wanders off. It
    // leaves only when its object is gone, so one that is still dying counts as well.
    auto count = [&](CreatureType type, std::vector<Ref<SceneObject>>& oozes) {
        for (auto& creature : manager->Creatures()) {
            if (!creature || creature->creatureType != type) continue;
            Ref<SceneObject> ooze = &creature->object;
            bool isNear = Distance(ooze->transform.Position(), transform.Position()) < NEAR_THE_HEAD;
            if (isNear && std::ranges::find(oozes, ooze) == oozes.end()) oozes.push_back(ooze);
        }
        std::erase_if(oozes, [](auto& ooze) { return !ooze; });
    };
    count(CreatureType::BabyPuddyOoze, babyOozes);
    count(CreatureType::PuddyOoze, adultOozes);
}
