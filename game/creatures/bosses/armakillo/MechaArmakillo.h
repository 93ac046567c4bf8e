#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/core/Enumeration.h"
#include "game/creatures/bosses/AttackQueue.h"
#include "game/creatures/bosses/Boss.h"
#include "game/creatures/bosses/BossState.h"
#include "game/creatures/bosses/HazardGrid.h"
#include "game/creatures/bosses/RollingChase.h"

class Body;
class Collider;
class ContactStreams;
class Health;
class MechaContainmentDevice;

// The boss of Zarp's factory: three attacks, a roll after the hero, and again. A containment device drains
// it, and it jumps to the next area; the third drain takes its shield. It begins as soon as it is active.
// Its sounds and its end are the level's business.
class MechaArmakillo : public Boss {
public:
    MechaArmakillo() : Boss("MechaArmakillo", "Boss_Armakillo") {}

    CLASS_ENUM(ArmakilloState, Idle, Attacking, Rolling, Flipped, Contained, Drained, Jumping, Dead)
    enum class Attack { LightningFollow, LightningSmash, FlameGrenade, FreezeRay, LightningStorm, LaserEyes };

    BossState<ArmakilloState> armakilloState{*this};
    Property<int> phase{0};  // 1 to 3: the area that it fights in
    std::vector<Attack> availableLightningActions, availableOtherActions;
    Ref<MechaContainmentDevice> currentContainmentField;  // set by the device that holds it

    float rollSpeed = 25, rollDuration = 10, rollKnockbackForce = 25;
    int rollDamage = 5;
    float containmentDuration = 10, stunnedDuration = 2, jumpDuration = 3;
    float distToStartNextPhase = 50;
    Ref<SceneObject> lightningShield, areaTwoJumpSpot, areaThreeJumpSpot;

    int lightningFollowCount = 5, lightningStormVolleys = 5, lightningStrikesPerVolley = 5;
    float lightningPrepTime = 2.8f, lightningFollowInterval = 2, lightningStormInterval = 2;
    int lightningStrikeDamage = 5;
    float lightningStrikeLifetime = 0.5f;
    Vector3 lightningSmashScale{3, 3, 3};
    std::vector<Ref<SceneObject>> hazardZones;  // a box for each phase: where its storms strike
    int flameGrenadeCount = 3, flameGrenadeDamage = 15;
    float laserEyeDuration = 10, laserBeamLength = 150;
    float freezeRayDuration = 10, freezeRayProjectileSpeed = 25;
    int freezeRayDamage = 15;
    Ref<SceneObject> mouthShotSpot, freezeRayShotSpot, laserBeamPivot, laserBeamObject,
        lightningSmashCollisionTrigger;
    std::shared_ptr<Template> flameGrenadePrefab, explosionPrefab, lightningStrikePrefab;
    std::vector<std::shared_ptr<Template>> iceStreamPrefabs;

    void BeginBattle();  // acts once
    void ShutDown() { armakilloState = ArmakilloState::Dead; }
    ArmakilloState CurrentState() const { return armakilloState.Get(); }
    std::optional<Attack> CurrentAttack() const { return actionQueue.Current(); }

    void OnCreate() override;
    void OnStart() override;

private:
    void Enter(ArmakilloState state);
    void InitializeIdleSequence();
    void InitializeAttackSequence();
    void InitializeRollingSequence();
    void InitializeContainedSequence();
    void InitializeDrainedSequence();
    void InitializeJumpingSequence();
    void InitializeDeadSequence();
    void Roll_Action();
    void RollInto(const Collider& other);
    void WatchHero();

    void SelectAttacks();
    void BeginAction();
    void FinishAttack();
    void ClearActionStreams();
    void Play(const std::string& animation, bool loop = false) { SetAnimation(0, animation, loop); }
    void HandleAnimationEvent(const std::string& event);
    void HandleAnimationComplete(const std::string& animation);

    // In MechaArmakilloAttacks.cpp.
    void Perform(Attack attack);
    void Thunder(std::function<void()> action);
    void StrikeRepeatedly(int times, float interval, std::function<void()> strike);
    void LightningFollow();
    void LightningStorm();
    void LightningSmash_Action();
    void StrikeAt(Vector3 place);
    void SetupLightningStrikeDamage(const Ref<SceneObject>& strike);
    void FlameGrenade();
    void FlameGrenade_Action();
    void LaserEyes();
    void FreezeRay_Action();

    Ref<Body> body;
    Ref<ContactStreams> contacts;
    Ref<Health> health;

    AttackQueue<Attack> actionQueue{[this](Attack attack) { Perform(attack); }};
    Subscriptions attackStreams;
    Subscriptions freezeRay;  // like the laser's turn, it outlasts a change of state
    Tween laserTurn;
    HazardGrid hazardGrid{10, 10};
    std::vector<HazardZone> measuredZones;
    RollingChase chase;
    int shakeCount = 0, shootCount = 0;
    int flameGrenadeIndex = 0;  // still to throw
};
