#pragma once

#include <optional>

#include "engine/animation/Tween.h"
#include "game/creatures/Creature.h"
#include "game/creatures/bosses/BossState.h"

class HealthBar;
class Interactable;
class StatInteractables;

// The boss of the mill. He bites, spits and charges, and what he charges into is told so. In his corrupted
// skin the pickaxe hardly hurts him: the level's machines decide when he wears the normal one.
//
// Of a creature he has the voice, the paths and the hazards, but his states are his own. His chapters have a
// file each: GiantHamster, GiantHamsterAttacks, GiantHamsterReactions and GiantHamsterDefeat.
class GiantHamster : public Creature {
public:
    CLASS_ENUM(HamsterState, Idle, Patrol, Alert, CorruptionAttack, ChargeAttack, BiteAttack, Dead, InWheel,
               Stopped, Flee, MoveAway, Dying)

    static constexpr float HAMSTER_DEFEATED_TIME = 5;
    static constexpr float FacingDelay = 0.25f, FleeDelay = 2.5f;  // seconds between turns, and flights

    float hamsterDmgModifierNormalSkin = 25, hamsterDmgModifierCorruptedSkin = 1;  // times the pickaxe's
    std::string skin_normal = "Normal", skin_corrupted = "corrupted";
    std::string biteAttackAnimation = "BiteAttack", chargeEndAnimation = "ChargeEnd",
                chargePrepAnimation = "ChargePrep", damageAnimation = "Damage",
                defeatedAnimation = "Defeated", cleansedAnimation = "Cleansed", runAnimation = "Run",
                windAttack1Animation = "WindAttack1", windAttack2Animation = "WindAttack2";

    float patrolSpeed = 5, chargeSpeed = 20;  // he chases at moveSpeed
    float noticeRange = 50, biteRange = 5, projectileRange = 20;
    float biteDamage = 1, chargeDamage = 4, knockbackForce = 10;
    std::shared_ptr<Template> hitEffectObject, corruptionAttackPrefab;
    Vector3 hitEffectScale{2, 2, 2};
    Ref<SceneObject> corruptionShootPosition;
    Ref<SceneObject> chargeWarning;  // shown while he winds up
    Ref<SceneObject> arenaCentre;    // after a bite he runs to its other side; none: the world's origin

    Ref<SceneObject> wheelOffPoint, wheelRunSpot, wheelFacingDirection;
    float wheelMoveToTime = 3;
    Ref<HealthBar> healthBar;

    HamsterState CurrentState() const { return hamsterState.Get(); }
    bool IsDefeated() const { return battle >= Battle::Lost; }
    Ref<Interactable> GetInteractable();
    Ref<Body> GetRigidbody();  // the interactable's

    // For the level's machines.
    void ChangeBehaviorFromPlayMaker(BehaviorState newState, bool overrideControl) override;
    void ChangeBehaviorFromPlayMaker(HamsterState newState, bool overrideControl);
    void ReleasePlayMakerControl() override;
    void TakeControl() override;
    void ReenterState();  // the one that was asked for while he lay beaten
    void SetHamsterInWheel();
    void GetOffFromWheel();
    void SetSkin(std::string newSkin) override;
    void HamsterSetPickaxeDamageModifier(float value);
    void SetFacingDirection(Vector3 target) override;

    void HamsterDefeated();  // he lies still for a while, and is tame from then on
    void HamsterDied();      // he stays where he is, and answers to nothing any more
    void SpawnRewardItem();

    void PlayChargeAudio();
    void StopChargeAudio(bool release);
    void EndFlee() { HamsterCleansed(); }
    void HamsterCleansed();
    void HamsterFinishedCleansing();
    void HamsterEatingFlowers();
    void StopAllHamsterAudio() { StopAllAudio(true, false); }

    void WindInteraction(Ref<PencilEffect> effect) override;
    void StunEffect() override;
    void DizzyEffect() override;
    void IceInteraction() override;
    void FireInteraction(Ref<PencilEffect> effect) override;
    void FireObjInteraction(Ref<SceneObject> obj) override;

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    enum class Battle { Ahead, Raging, Lost, Dead };

    void StateEnter(HamsterState newState);
    void PlayRegular(const std::string& animation, bool loop);
    void EnterIdle();
    void EnterPatrol();
    void EnterAlert();
    void EnterStopped();
    void BeginBattle();
    bool NoticesHero() const;
    void Chase();
    void CheckAttack();
    void PatrolUpdate() override;
    void MoveTowards(Vector3 target, float speed) override;
    void StepTowards(Vector3 target, float speed);
    void ChangeStateLater(float seconds, HamsterState next);  // whatever state he is in by then

    void EnterCorruptionAttack();
    void CorruptionProjectileAttack();
    void EnterChargeAttack();
    Vector3 GetChargeTarget(Vector3 target, float dist) const;
    void ChargeTowards(Vector3 target);
    void EnterBiteAttack();
    void EnterMoveAway();
    void ChargeAwayFrom(Vector3 target);
    void EnterInWheel();
    void HurtHero(float damage);
    void PlayMoveAudio();

    void WatchCollisions();
    void Bumped(SceneObject& other);
    void EndCharge();
    void ChargedWheel(SceneObject& wheel);
    void ChargedLog(SceneObject& log);
    void ChargedWall(SceneObject& wall);
    void ChargedRock(SceneObject& rock);
    void ChargedBullyGoat(SceneObject& goat);
    void ChargedPlayer(SceneObject& hero);

    void Thaw();
    void HoldDazed(const std::string& animation, const std::shared_ptr<Template>& effect, float seconds);
    void EndReactionIn(float seconds, std::function<void()> before = {});
    void EnterFlee();
    void FleeUpdate() override;
    void FleeEnd(std::optional<HamsterState> nextState = {});
    void EndFleeEffect();

    void WatchDamage();
    void HamsterDamaged(int dmg);
    void HandleAnimationComplete(const Skeleton::Track& trackEntry) override;
    void CountDownDefeat(float seconds);
    void SetMusicPhase(int phase);
    void ShowHealthBar(bool shown);

    BossState<HamsterState> hamsterState{*this};
    Subscription fleeDisposable;
    Subscriptions aliveStreams;  // until HamsterDied
    int timesHeld = 0;           // by pencils and by the level
    HamsterState lastState = HamsterState::Idle, lastAlternatingAttack = HamsterState::Idle;
    Battle battle = Battle::Ahead;
    bool touchedRock = false, isInWheel = false;
    float hamsterDefeatedTime = 0, setFacingDelay = FacingDelay, setFleeDelay = FleeDelay;  // seconds left

    Ref<SceneObject> iceBlock;
    Ref<Interactable> interactable;
    Ref<StatInteractables> statInteractables;
    Vector3 interactablePos, lastPatrolPosition;
    Tween wheelMove;
    EventInstance chargeAudioInstance;
};
