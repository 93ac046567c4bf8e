#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "game/creatures/bosses/AttackQueue.h"
#include "game/creatures/bosses/Boss.h"
#include "game/creatures/bosses/BossState.h"
#include "game/foundation/DrawingTypes.h"

class AbominationTendrilAttacking;
class AbominationTendrilSuspending;
class Animator;
class ContactStreams;
class EventEmitter;
class HealthBar;
class ParticleSystem;
class Template;

// The slime of the lake. It hangs from as many tendrils as its phase says, and attacks from up there. With
// all of them blown off it drops into the water, where a storm begins the next phase; the fourth is its end.
//
// The level calls BeginBattle, and ResumeBoss once it has shown the first fall. The figure's object feels the
// water, and has the animator that lifts it. AbominationAttacks.cpp has what it does while it hangs.
class AbominationHead : public Boss {
public:
    AbominationHead() : Boss("AbominationHead", "Boss_Abomination") {}

    CLASS_ENUM(AbominationState, Idle, Suspended, Falling, Fallen, Suspending, Dying, Dead)
    CLASS_ENUM(Action, TendrilSwipe, SpawnOozes, SlimeSpray)  // the most urgent first
    static constexpr int PHASES = 4;

    std::vector<Ref<AbominationTendrilSuspending>> suspendingTendrils;  // one for each phase
    std::vector<Ref<AbominationTendrilAttacking>> attackingTendrils;    // left, right
    Ref<SceneObject> anchorpoint;
    Ref<EventEmitter> idleSFX;
    Ref<HealthBar> healthBar;
    Ref<ParticleSystem> splashParticle;
    std::shared_ptr<Template> stormStunEffectPrefab;
    float stunYOffset = 10;
    std::vector<Ref<SceneObject>> dropPencils;  // hidden until it is beaten
    Ref<ContactStreams> areaCollider;           // switched on then: the creatures in it die

    Ref<ContactStreams> slimeAttackTrigger;  // whatever enters it calls for a spray
    Ref<SceneObject> slimeSprayCone, sprayParticle;
    float slimeSprayRange = 30, slimeSprayWidth = 15;
    std::shared_ptr<Template> corruptionAttackPrefab;

    std::shared_ptr<Template> slimeBallPrefab;
    std::shared_ptr<Template> babyOozePrefab, doofyOozePrefab, rockOozePrefab, poisonOozePrefab;  // by phase
    Ref<SceneObject> oozeParent, oozeSpawnPoint;
    std::vector<Ref<SceneObject>> oozeLaunchPoints;  // where the balls come down

    BossState<AbominationState> abominationState{*this};
    int phase = 0;

    AbominationState CurrentState() const { return abominationState; }
    static DrawingType ActiveEffect(const Collider& other);  // None, unless that is a drawing that is alive

    void BeginBattle();
    void ResumeBoss() { cutscenePlayed = true; }
    void WashOozesAway();  // so that the hero can draw in peace
    void StartPhase();
    void StormHit();

    // The anchor of the tendril that last took hold; after a fall none, which lies at minus infinity.
    Ref<SceneObject> GetLastTendrilGrabTransform() const { return lastTendrilGrabTransform; }
    Vector3 GetLastTendrilGrabVector3() const;
    void ResetLastTendrilGrab() { lastTendrilGrabTransform = nullptr; }

    void OnCreate() override;
    void OnStart() override;
    void OnPhysicsStep() override;

private:
    static constexpr Vector3 SPAWN_ANGLES{0, 50, 0};

    std::vector<Ref<AbominationTendrilSuspending>> TendrilsOfPhase() const;
    int DetachedTendrils() const;
    void Enter(AbominationState state);
    void Suspend();
    void Hang();
    void TendrilKnockedDown();
    void HeadFalling();
    void Land();
    Routine ReAttach();
    Ref<SceneObject> ShowStunEffect();
    void RecoverFromShock();
    void EndBattle();
    void RemoveAllOoze();
    void Dead();
    void RestArms();
    void UpdateHealthBar();
    void UpdateMusicPhase() const;

    void BeginAttacking();
    void Queue(Action action);
    void BeginAction();
    void Perform(Action action);
    void Spit();
    void TendrilSwipe();
    void SlimeSpray();
    void SweepCone(Vector3 target);
    void CorruptionProjectileAttack();
    void SpawnOozes();
    void LaunchOoze(Vector3 point);
    static void Hatch(const SceneObject& ooze);
    void CheckOozes();

    Ref<Animator> animator;
    std::array<int, PHASES> tendrilsOnIndex{0, 1, 2, 3};  // shuffled: each phase takes one more of them
    Ref<SceneObject> lastTendrilGrabTransform;
    bool cutscenePlayed = false;

    AttackQueue<Action> attacks{[this](Action action) { Perform(action); }};
    Action curAction = Action::TendrilSwipe;  // the one begun last
    int sprayOvertaken = 0;                   // by so many actions, while it waited
    bool initialAttack = false;
    float timePassed = 0;                                 // since oozes were last called for by the clock
    std::vector<Ref<SceneObject>> babyOozes, adultOozes;  // near it, when it last counted
    Subscription sprayContact;
};
