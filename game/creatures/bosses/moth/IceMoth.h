#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "game/creatures/bosses/AttackQueue.h"
#include "game/creatures/bosses/Boss.h"
#include "game/creatures/bosses/BossState.h"
#include "game/creatures/bosses/HazardGrid.h"

class Body;
class FlowerPot;
class Health;

// The boss of the glacier. It attacks until its power is spent, sets down flower pots, and drinks new power
// from whatever is nearest: a flower or the hero. A hot flower brings it down, and only then can it be hurt.
//
// It begins by itself, so a level keeps it inactive until the hero has come. Its attacks are in
// IceMothAttacks.
class IceMoth : public Boss {
public:
    IceMoth() : Boss("IceMoth", "Boss_IceMoth") {}

    CLASS_ENUM(IceMothState, Idle, Powered, Absorb, Falling, Injured, Raising, ShrineAbsorb, Dead)
    CLASS_ENUM(Attack, None, WindBlast, IcicleSummon, PotSummon, FreezeRay, FreezeGrenades, AreaFreeze)

    BossState<IceMothState> iceMothState{*this};
    Property<int> curPowerLevel{4};
    int maxPowerLevel = 4;
    Ref<Health> health;

    // Drinking.
    Ref<SceneObject> shrineObj;
    float moveSpeed = 10;
    // Keep this below half the way between two pots, or it dithers between them.
    float tongueDistance = 5;             // it stops so far beside its target,
    float abosrbReachTargetDistance = 2;  // give or take this
    int absorbDamage = 10;                // a second

    // Falling and rising.
    Ref<SceneObject> fallSpot, interactableObj;
    float fallenXRotation = 55, restingY = 95;
    Vector3 fallenInteractablePosition{0, 4, 2.8f}, restingInteractablePosition{0, 11.1f, 7.8f};

    // Attacking.
    Ref<SceneObject> attackSpot, shotSpot;
    Ref<SceneObject> hazardZone;                   // icicles and pots appear on its floor
    Ref<SceneObject> windBlastObj, areaFreezeObj;  // each acts by growing from nothing
    std::vector<std::shared_ptr<Template>> iceStreamObjs, iciclePrefabs;
    std::shared_ptr<Template> iceGrenadePrefab, explosionPrefab, flowerPotPrefab;
    int iceStreamDamage = 10, iceGrenadeDamage = 10;
    float iceStreamSpeed = 25;
    int icicleVolleyCount = 3, icicleSummonCount = 10, potSummonCount = 5;
    float areaFreezeExpandTime = 6, areaFreezeShrinkTime = 3, freezeSphereActiveRadius = 250;
    Vector3 breathConeActiveSize{50, 5, 150};

    IceMothState CurrentState() const { return iceMothState.Get(); }
    Attack CurrentAttack() const { return attacks.Current().value_or(Attack::None); }
    Ref<SceneObject> AbsorbTarget() const { return currentAbsorbTarget; }
    const std::vector<Ref<FlowerPot>>& FlowerPots() const { return spawnedFlowerPots; }

    void BeginBattle();
    void HitWithWind();  // breaks off its drink, and leaves it hovering until it gives up

    void OnStart() override;

private:
    static constexpr int animTrack_Main = 0, animTrack_Idle = 1;

    void Become(IceMothState state);
    void StateEnter(IceMothState state);
    void InitializeAbsorbSequence();
    void InitializeFallingState();
    void InitializeInjuredState();
    void InitializeRaisingState();
    void InitializeShrineAbsorbSequence();
    void InitializeDeadState();
    void Fall();
    void Tilt(float degrees, float delay, Vector3 interactablePosition, float seconds);
    void FaceTarget();

    void UpdateTarget();
    void MoveTowardsTarget();
    void ReachedTarget();
    void SuckOnTarget();
    Stream<int> Sips();
    void DrainHero();
    void DrainShrine();
    void DrainPot(FlowerPot& pot);
    void RetractTongue();

    void InitializePowerAttackSequence();
    void BeginAction();
    void SelectPowerAttack();
    void Perform(Attack attack);
    void EndAttack(int cost = 0);
    void WindBlast();
    void IcicleSummon();
    void PotSummon();
    void FreezeRay();
    void FreezeGrenades();
    void AreaFreeze();
    Ref<SceneObject> SpawnObjectOnGrid(const std::shared_ptr<Template>& obj);

    Ref<Body> rigidbody;
    AttackQueue<Attack> attacks{[this](Attack attack) { Perform(attack); }};
    HazardGrid hazardGrid{4, 6};
    HazardZone zone;
    std::vector<Ref<FlowerPot>> spawnedFlowerPots;
    Ref<SceneObject> currentAbsorbTarget;
    bool reachedAbsorbTarget = false;
    Subscription absorbStream;
};
