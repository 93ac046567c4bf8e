/*
 * Runs a creature as a state machine, from standing and patrolling through chase and attack to
 * death. OnCreate collects the components, OnStart subscribes to the hero, the health and the
 * tick, and UpdateState then calls the update that belongs to behaviorState. Updates move the
 * creature and decide on changes; EnterState and ExitState set up and clear what a state needs.
 * The flag returned and the point chaseStart link the states: Alert notes where the chase began,
 * and Patrol leads back there before the rounds go on.
 */
#include "game/creatures/Creature.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/creatures/CreatureManager.h"
#include "game/creatures/bosses/Boss.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/RewardSpawner.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/InteractableData.h"
#include "game/progress/StatManager.h"
#include "game/services/VersionManager.h"

void Creature::OnCreate() {
    if (deathSource.empty()) deathSource = Format(Constants::DeathSource_Creature, creatureType);
    rigidbody = object.GetOrAddComponent<Body>();
    rigidbody->FreezeRotation(Axes::All);
    if (creatureType == CreatureType::BabyDragon) rigidbody->FreezePosition(Axes::All);
    collision = GetComponent<Collider>();
    // Both start at the birthplace, so a creature without a patrol path has a point to return to
    // before its first chase.
    homePosition = chaseStart = transform.Position();

    // References that are already set are kept; only empty ones are looked up.
    if (!health) health = GetComponent<Health>();
    if (!creatureFSM) creatureFSM = GetComponent<StateMachine>();
    if (!rewardSpawner) rewardSpawner = GetComponent<RewardSpawner>();
    if (!interactableData) interactableData = GetComponent<InteractableData>();
    if (!skeletonAnimation) skeletonAnimation = object.GetComponentInChildren<Skeleton>(true);

    audioType = ToText(creatureType);
    SetupAudio();
}

void Creature::OnStart() {
    if (!skeletonAnimation) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning, "Creature: {0} has no Skeleton", object.name);
        // Leaves before anything is subscribed or registered, since the states below rely on a
        // skeleton.
        return object.Destroy();
    }
    std::erase(patrolPath, nullptr);
    WatchSkeleton();
    Player::WaitFor([this] { WatchHero(); }, this);
    Ticks().Subscribe(this, [this] { UpdateState(); });
    if (interactableObj) interactRigidbody = interactableObj->GetComponent<Body>();
    if (interactRigidbody) interactRigidbody->FreezeRotation(Axes::All);
    if (health) WatchHealth();
    WatchCorruption();
    Register();
}

void Creature::OnDestroy() {
    // The manager may already be gone when a level is torn down.
    if (auto manager = CreatureManager::Instance()) manager->RemoveCreature(this);
    CreatureAudio::OnDestroy();
}

void Creature::Register() {
    CreatureManager::WaitFor(
        [self = Ref<Creature>(this)] { CreatureManager::Instance()->AddCreature(self); });
}

// OnStart asks once, so a later change of the setting does not reach creatures that are already
// running.
Stream<float> Creature::Ticks() const {
    bool onFrames = VersionManager::Exists() &&
                    VersionManager::Instance().RemoteSettingsDevConfig.CreatureObservableUpdate;
    return onFrames ? EveryFrame() : EveryPhysicsStep();
}

void Creature::WatchHero() {
    const std::string& heroTag = Player::instance->object.tag;
    for (auto* tags : {&tagsToChase, &tagsToRunFrom}) {
        // Erasing before inserting leaves the hero's tag in each list exactly once and at the
        // front: A, hero becomes hero, A.
        std::erase(*tags, heroTag);
        tags->insert(tags->begin(), heroTag);
    }
    Interval(0.1f).Subscribe(this, [this] { CheckPlayerDistance(); });

    // The first "false" lets go of whoever held it when it was made.
    Player::instance->playerCollecting.Subscribe(
        this, [this](bool isCollecting) { PlayerInCollecting(isCollecting); });
}

void Creature::WatchHealth() {
    health->healthState.Is(Health::HealthState::Dead).Subscribe(this, [this] {
        ChangeBehaviorState(BehaviorState::Dying);
    });
    health->health.Pairwise().Subscribe(this, [this](std::pair<int, int> change) {
        // Only a loss counts: 10 to 7 goes on, 7 to 9 stops here.
        if (change.second >= change.first) return;
        // This relies on the order of the enumeration: states after Flee play no hit animation,
        // though the sound still follows. Moving a state within the enumeration changes who
        // flinches.
        if (behaviorState.Get() <= BehaviorState::Flee) SetAnimation(animTrack_Hit, hitAnimation, false);
        StartAudioHit();
    });
}

bool Creature::IsDyingOrDead() const {
    return behaviorState.Get() == BehaviorState::Dying || behaviorState.Get() == BehaviorState::Dead;
}

// Reads behaviorState as the state being left, so it has to run before the new value is set, while
// EnterState has to run after.
void Creature::ExitState() {
    if (behaviorState.Get() == BehaviorState::Flee && fleeEffectObj) fleeEffectObj->DestroyNow();
    // The next fight starts with the full attackDelay again.
    if (behaviorState.Get() == BehaviorState::Attacking) delayTimer = 0;
}

void Creature::EnterState() {
    using enum BehaviorState;
    switch (behaviorState.Get()) {
        case Stopped: SetAnimation(animTrack_Regular, idleAnimation, true); return StandStill();
        case Stunned: return StandStill();
        case Patrol: return BeginPatrol();
        case Alert:
            chaseStart = transform.Position();
            // With returned false, the patrol that follows the chase first heads for chaseStart.
            returned = pathed = false;
            PlayGait();
            return StartAudioOnAlert();
        case Attacking: return SetAnimation(animTrack_Regular, idleAnimation, true);
        case Flee:
            pathed = false;
            ShowFleeEffect();
            PlayGait();
            return StartAudioMove();
        case Dying: return BeginDying();
        case Reset: afterwards = {}; return;
        case Dead:
        case PlayMaker: return;
    }
}

void Creature::StandStill() {
    // Wherever it stands now counts as home, so a later patrol goes straight to its points instead
    // of back to chaseStart.
    returned = true;
    pathed = false;
    walkPath.clear();
    StopMoveAudio(true);
    StartAudioIdle();
    currentTarget = nullptr;
    currentTargetPosition = {};
}

void Creature::BeginPatrol() {
    pathed = false;
    PlayGait();
    std::erase(patrolPath, nullptr);
    // Without points the remainder below would divide by zero.
    if (patrolPath.empty()) return;

    auto away = [this](int index) { return DistanceTo(patrolPath[index]->transform.Position()); };
    int count = int(patrolPath.size());
    // Points may have been removed since, so the index is brought into range first: 5 with three
    // points left becomes 2. The loop then moves it to the nearest point, and a tie keeps the
    // current one.
    patrolIndex %= count;
    for (int index = 0; index < count; index++)
        if (away(index) < away(patrolIndex)) patrolIndex = index;
    currentTarget = nullptr;
    StartAudioMove();
}

void Creature::BeginDying() {
    // Without an animation there is no end of one to wait for, so DyingUpdate has to count
    // deathTime itself.
    if (deathAnimation.empty()) hasDeathAnimation = false;
    if (interactableObj) interactableObj->SetActive(false);
    if (collision) collision->SetEnabled(false);
    SetAnimation(animTrack_Regular, deathAnimation, false);
    StartAudioDeath();
}

// A state that is entered by an earlier row has its first update in the same tick.
void Creature::UpdateState() {
    using enum BehaviorState;
    // The order of the rows matters: a change to an earlier row, such as Attacking to Alert, has
    // its first update in the next tick. Stunned and PlayMaker have no row, so something else must
    // end them.
    static constexpr std::pair<BehaviorState, void (Creature::*)()> UPDATES[] = {
        {Stopped, &Creature::StoppedUpdate},     {Reset, &Creature::StoppedUpdate},
        {Patrol, &Creature::PatrolUpdate},       {Alert, &Creature::AlertUpdate},
        {Attacking, &Creature::AttackingUpdate}, {Flee, &Creature::FleeUpdate},
        {Dying, &Creature::DyingUpdate},         {Dead, &Creature::DeadUpdate}};
    if (frozen || !object.IsActive() || object.IsDestroyed()) return;
    for (auto [state, update] : UPDATES)
        if (behaviorState.Get() == state) (this->*update)();
}

void Creature::StoppedUpdate() {
    if (CheckAttackTarget())
        ChangeBehaviorState(BehaviorState::Alert);
    else if (!patrolPath.empty())
        ChangeBehaviorState(BehaviorState::Patrol);
}

void Creature::PatrolUpdate() {
    std::erase(patrolPath, nullptr);
    if (returned && !patrolPath.empty()) {
        // Evaluated anew at each call, so after the index has moved on it gives the next point;
        // from index 2 of three points that is 0.
        auto point = [this] { return patrolPath[patrolIndex % patrolPath.size()]->transform.Position(); };
        if (DistanceTo(point()) < returnThreshold) {
            patrolIndex = (patrolIndex + 1) % int(patrolPath.size());
            pathed = false;
        }
        currentTargetPosition = point();
        MoveTowards(currentTargetPosition, moveSpeed);
    } else {
        // Also taken by a creature without points, which walks to chaseStart and then stops.
        currentTargetPosition = chaseStart;
        MoveTowards(chaseStart, moveSpeed);
        if (DistanceTo(chaseStart) < returnThreshold) {
            returned = true;
            if (patrolPath.empty()) ChangeBehaviorState(BehaviorState::Stopped);
        }
    }
    // The search runs on the way back too, but only a creature that has returned starts a new
    // chase. One that gave up at the edge of its range therefore goes home first instead of
    // turning round at once.
    if (CheckAttackTarget() && returned) ChangeBehaviorState(BehaviorState::Alert);
}

void Creature::AlertUpdate() {
    if (!currentTarget) return ChangeBehaviorState(BehaviorState::Patrol);
    // Tested before the chase range, so a target within reach is attacked even beyond that range.
    if (Reach(*currentTarget) < attackRange) return ChangeBehaviorState(BehaviorState::Attacking);
    if (IsBeyondChaseRange()) {
        currentTarget = nullptr;
        return ChangeBehaviorState(BehaviorState::Patrol);
    }
    CheckAttackTarget();
    MoveTowards(currentTarget->transform.Position(), chaseSpeed);
}

void Creature::AttackingUpdate() {
    constexpr float STAYS_WITHIN = 1.2f;  // times its range
    if (IsPlaying(attackAnimation)) return;
    // Leaving takes more distance than entering, which prevents flicker at the border: with
    // attackRange 5 it attacks below 5 and resumes the chase only above 6.
    if (currentTarget && Reach(*currentTarget) > STAYS_WITHIN * attackRange)
        return ChangeBehaviorState(BehaviorState::Alert);
    // The delay does not run during the attack animation, because the check above returns first.
    if (delayTimer < attackDelay) {
        delayTimer += Time::Delta();
        return;
    }
    if (!currentTarget) return ChangeBehaviorState(BehaviorState::Patrol);
    // delayTimer stays full meanwhile, so the attack follows in the first tick after this ends, if
    // the target is still near.
    if (currentTarget->GetComponent<Player>() && Boss::LetsHeroDraw()) return;
    BeginAttack();
    delayTimer = 0;
}

void Creature::FleeUpdate() {
    // Fleeing lasts only as long as playMakerOverride is set.
    if (!playMakerOverride) return ChangeBehaviorState(BehaviorState::Patrol);
    CheckFleeTarget();
    if (currentTarget) MoveFromTarget();
}

void Creature::DyingUpdate() {
    // With a death animation or under outside control, the step to Dead is not made here.
    if (hasDeathAnimation || playMakerOverride) return;
    deathTimer += Time::Delta();
    if (deathTimer >= deathTime) ChangeBehaviorState(BehaviorState::Dead);
}

void Creature::DeadUpdate() {
    // Counts the kill if that has not happened yet. The state is Dead by now, so OnKilled does not
    // set it back to Dying.
    OnKilled();
    if (rewardSpawner) rewardSpawner->SpawnItems();
    rewardSpawner = nullptr;
    ShowDeathEffect();
    object.Destroy();
}

void Creature::ShowDeathEffect() {
    if (!deathEffectPrefab) return;
    auto effect = deathEffectPrefab->Instantiate(transform.Position());
    if (auto particles = effect->GetComponentInChildren<ParticleSystem>()) particles->Emit(burstAmount);
}

void Creature::Hurt(float hurtAmt) {
    if (health) health->Hurt(hurtAmt, {});
}

void Creature::Die() {
    // The state is not changed here; Dying follows through WatchHealth once healthState turns
    // Dead. Without Health nothing happens.
    if (health) health->health = 0;
}

void Creature::OnKilled() {
    // May be called early and again from DeadUpdate; the flag makes each creature count once.
    if (Stat_Killed) return;
    if (!IsDyingOrDead()) ChangeBehaviorState(BehaviorState::Dying);
    Stat_Killed = true;
    ToolType tool = Player::instance ? Player::instance->toolInHand : ToolType::None;
    StatManager::Instance().OnCreatureKilled(creatureID, creatureType, tool);
}

void Creature::OnActionComplete() {
    // Reported at most once for each creature, however often the action ends.
    if (Stat_ActionComplete) return;
    Stat_ActionComplete = true;
    StatManager::Instance().OnCreatureActionComplete(creatureID, creatureType, PlayerActionType::Complete);
}
