#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Skeleton.h"
#include "game/creatures/CreatureAudio.h"
#include "game/hero/HeroTypes.h"
#include "game/progress/PlayerStat.h"

class Collider;
class Health;
class InteractableData;
class PencilEffect;
class RewardSpawner;
class StateMachine;
class Template;

// A goat, an ooze, a troll: it patrols, notices the hero, chases and attacks, answers the pencils, dies and
// leaves its rewards. The machine on its object hears every state that is asked for, granted or not, as
// "CreatureBehaviorAlertEvent" and so on, and may hold it: a held creature changes no state by itself.
//
// Its chapters have a file each: Creature, CreatureControl (who moves it), CreatureSenses, CreatureAnimation
// and CreatureReactions.
class Creature : public CreatureAudio {
public:
    CLASS_ENUM(BehaviorState, Stopped, Stunned, Patrol, Alert, Attacking, Flee, Dying, Dead, PlayMaker, Reset)
    CLASS_ENUM(AwarenessState, Unaware = 0, Marginal = 10, Average = 20, Acute = 40, Hyper = 80, Maxed = 500)

    CreatureID creatureID = CreatureID::None;
    CreatureType creatureType = CreatureType::None;

    // Its parts; all but the last two are looked up on its object when they are not set.
    Ref<Health> health;
    Ref<InteractableData> interactableData;
    Ref<RewardSpawner> rewardSpawner;
    Ref<StateMachine> creatureFSM;
    Ref<Skeleton> skeletonAnimation;  // drawn facing right
    Ref<SceneObject> interactableObj;
    Ref<Skeleton> creatureMaterial;  // what flickers

    // What it notices.
    AwarenessState awarenessState = AwarenessState::Acute;  // the value is the radius …
    float awarenessRange = 0;                               // … unless this is above 0
    std::vector<std::string> tagsToChase, tagsToRunFrom;    // the hero's is put first in both
    Ref<SceneObject> currentTarget;
    Vector3 currentTargetPosition;  // what it faces; zero: nothing

    // Where it walks.
    std::vector<Ref<SceneObject>> patrolPath;
    float moveSpeed = 0, chaseSpeed = 0;
    float chaseRange = 0;          // whole units from where the chase began
    float returnThreshold = 1.5f;  // this near, it has arrived
    bool usesNavigation = true;    // else it walks straight at its goal
    Vector3 homePosition;

    // How it fights and dies.
    float attackRange = 0;  // from the middle of its collider
    float attackDelay = 0.5f, damageAmount = 0, knockbackAmount = 0;
    DamageSource damageType = DamageSource::Generic;
    std::string deathSource;
    float deathTime = 0.5f;  // without a death animation
    std::shared_ptr<Template> deathEffectPrefab;
    int burstAmount = 50;
    float recentMorphTime = 0.1f;  // until what it has become answers

    // Each switches a reaction off, so that its machine can answer instead.
    bool customizeWindInteraction = false, customizeStormInteraction = false, customizeIceInteraction = false,
         customizeRainInteraction = false, customizeFireInteraction = false,
         customizeCorruptionInteraction = false, customizeLifeInteraction = false;
    std::shared_ptr<Template> iceBlockPrefab, stormStunEffectPrefab, dizzyEffectPrefab, fleeEffectPrefab,
        fireEffectPrefab;
    float stunYOffset = 0;  // of the effects above its head
    float windInteractionForce = 20, dizzyDuration = 4, corruptionDamage = 2.5f, enviroFireDamage = 2.5f;
    int flickerMaxCount = 4;
    float flickerDelay = 0.2f;

    std::string ambientAnimation = "Ambient", idleAnimation = "Idle", walkAnimation = "Walk",
                chargeAnimation = "Charge", attackAnimation = "Attack", fleeAnimation = "FastMove",
                hitAnimation = "Damage", deathAnimation = "Death", morphFromAnimation = "MorphStart",
                morphToAnimation = "MorphEnd";
    std::string animEvent_Attack = "Event";  // the moment at which an attack lands
    int animTrack_Hit = 0, animTrack_Regular = 1, animTrack_Ambient = 2;

    Value<BehaviorState> behaviorState{BehaviorState::Stopped};  // set by ChangeBehaviorState
    bool playMakerOverride = false;                              // it is held
    bool enableActions = true;                                   // else it neither walks nor hurts the hero
    bool inWater = false;
    Property<bool> InCorruptionVolume, InCorruptionNegateVolume, TakingCorruptionDamage, InEnviroFireVolume;

    Ref<Body> CreatureRigidBody() const override { return rigidbody; }
    Ref<StateMachine> CreatureFSM() const { return creatureFSM; }
    bool IsDyingOrDead() const;
    bool IsReacting() const { return reaction && !isTaken; }  // to a pencil or a hazard
    int TimesReacted() const { return timesReacted; }
    bool IsFrozen() const { return frozen; }

    // Control. CreatureControl.cpp says who wins.
    void ChangeBehaviorState(BehaviorState newState, bool forceChange = false);
    // With true the state is forced and held; with false it is asked for, and then any hold ends.
    virtual void ChangeBehaviorFromPlayMaker(BehaviorState newState, bool overrideControl);
    virtual void TakePlayMakerControl();
    virtual void ReleasePlayMakerControl();
    virtual void TakeControl();  // it stands still …
    void ReturnControl();        // … and goes on with what it did
    virtual void PlayerInCollecting(bool isCollecting);
    void ChangeAwarenessState(AwarenessState newState);  // not while it is held
    void ChangeAwarenessFromPlayMaker(AwarenessState newState) { ChangeAwarenessState(newState); }

    // Damage and death.
    void Hurt(float hurtAmt);
    void Die();  // takes all its health, but it lives until the next damage or until Dying is asked for
    virtual void OnKilled();
    void OnActionComplete();  // counts once, as a deed for the quests

    // Senses and places. Only the hero is noticed by itself.
    void AddObjectInRadius(Ref<SceneObject> obj);
    void RemoveObjectInRadius(Ref<SceneObject> obj);
    void SetCurrentTarget(Ref<SceneObject> target) { currentTarget = target; }
    void SetCurrentTargetPosition(Vector3 position) { currentTargetPosition = position; }
    void SetHomePosition(Vector3 position) { homePosition = position; }
    virtual void ReturnHomePosition();
    void HitWater() { inWater = true; }
    void LeftWater() { inWater = false; }

    // Looks.
    virtual void SetFacingDirection(Vector3 target);
    virtual void SetAnimation(int track, std::string name, bool loop);  // beyond Flee only the death
    virtual void SetSkin(std::string newSkin);
    void MorphCreature(std::shared_ptr<Template> creatureToMorphInto);

    // Pencils.
    void OnPencilEffect(Ref<PencilEffect> effect);  // counts it, before the reaction
    virtual void WindInteraction(Ref<PencilEffect> effect);
    virtual void StormInteraction();
    virtual void LifeInteraction();
    virtual void IceInteraction();
    virtual void FireInteraction(Ref<PencilEffect> effect);
    virtual void RainInteraction();
    virtual void StunEffect();
    virtual void DizzyEffect();

    // Hazards.
    virtual void FireObjInteraction(Ref<SceneObject> obj);  // it catches fire there, and runs
    virtual void EnviroFireEnterInteraction();
    virtual void EnviroFireExitInteraction();
    virtual void StartEnviroFireEffect();
    virtual void CoruptionEnterInteraction();
    virtual void CoruptionExitInteraction();
    virtual void DamagedInteraction();  // it flickers red

    void OnCreate() override;
    void OnStart() override;  // all that it does by itself begins here
    void OnDestroy() override;

protected:
    virtual bool IsStone() const { return false; }  // then only leaves get a reaction out of it
    virtual Stream<float> Ticks() const;            // on which the states are updated
    void Register();                                // with the scene's CreatureManager, once there is one
    virtual void PatrolUpdate();
    virtual void AlertUpdate();
    virtual void FleeUpdate();

    void CheckPlayerDistance();
    virtual bool CheckAttackTarget();  // true when a chase begins
    bool CheckFleeTarget();
    void FollowTarget();  // with its eyes
    float DistanceTo(Vector3 point) const;
    bool IsBeyondChaseRange() const;
    bool CloseToHome() const;

    virtual void MoveTowards(Vector3 target, float speed);  // one step
    void MoveFromTarget();
    // Where to head for on the way there. It plans anew when the target has moved by more than the slack.
    Vector3 NextCorner(Vector3 target, float slack);
    virtual void PathToTarget(Vector3 point);
    bool CanMove(Vector3 point) const;
    void PlayGait();  // as its state walks

    void BeginAttack();
    void Attack();
    void HandleAnimationEvent(const Skeleton::TrackEvent& happened);
    virtual void HandleAnimationComplete(const Skeleton::Track& trackEntry);
    void BeginMorph();
    void PerformMorph();
    void FinishMorph();

    // Something holds it for a while; 0: until FinishReaction. "act" is repeated after a stop by the level.
    bool React(float seconds, std::function<void()> act);  // false in ice, and when it dies
    void StopReaction();                                   // something else takes its place
    void FinishReaction();                                 // its time is up
    void HoldIn(BehaviorState state);

    Ref<SceneObject> ShowAboveHead(const std::shared_ptr<Template>& effect);  // none without a template
    Ref<SceneObject> ShowIceBlock();
    void SetFrozen(bool newFrozen);
    void ShowFleeEffect();
    void ShowDeathEffect();

    Ref<Body> rigidbody, interactRigidbody;
    Ref<Collider> collision;

    struct Reaction {
        std::function<void()> act;
        Ref<SceneObject> shown = {};  // as long as it lasts
    };
    std::optional<Reaction> reaction;
    int timesReacted = 0;
    Subscription reactionTime;
    struct Course {
        BehaviorState state = BehaviorState::Stopped;
        bool isHeld = false;
    };
    bool isTaken = false;      // by the level …
    Course afterwards;         // … and then it goes on with this
    Vector3 previousVelocity;  // while the hero collects
    std::vector<Ref<SceneObject>> objsInRadius;
    Ref<SceneObject> currentAttackTarget;
    float delayTimer = 0, deathTimer = 0;
    bool hasDeathAnimation = false;
    bool frozen = false;  // in a block of ice, where its figure is hidden and it does nothing
    std::shared_ptr<Template> creatureToMorphTo;  // as soon as nothing else holds it

    int patrolIndex = 0;
    Vector3 chaseStart;
    bool returned = false;  // to where its last chase began
    std::deque<Vector3> walkPath;
    Vector3 pathTarget, lastTargetPosition;  // the next corner; the end of the last path
    bool pathed = false, pathing = false;    // a path was tried; one was found

    Ref<SceneObject> fleeEffectObj, fireEffectObj;
    Subscription enviroFireDisposable, flickerDamaged;

    bool Stat_ActionComplete = false, Stat_Killed = false;
    std::vector<PlayerCreatureStat> stats;  // the pencils that were counted

private:
    template <class>
    friend class TypeBuilder;
    BehaviorState GetBehavior() const { return behaviorState; }
    void SetBehavior(BehaviorState state) { behaviorState = state; }

    void WatchSkeleton();
    void WatchHero();
    void WatchHealth();
    void WatchCorruption();

    bool Refuses(BehaviorState newState) const;
    void ExitState();
    void EnterState();
    void StandStill();
    void BeginPatrol();
    void BeginDying();
    void UpdateState();
    void StoppedUpdate();
    void AttackingUpdate();
    void DyingUpdate();
    void DeadUpdate();

    float Reach(const SceneObject& target) const;
    bool IsPlaying(const std::string& animation) const;
    void Step(Vector3 way, float speed);
    void Daze(const std::shared_ptr<Template>& effect, float seconds);
    void FleeFrom(Ref<SceneObject> danger, float seconds);
};
