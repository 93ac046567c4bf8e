#pragma once

#include <string>

#include "engine/core/Maths.h"
#include "game/creatures/CreatureAudio.h"

class Health;
class Skeleton;

ENUM(CritterType, None, Snake, Bee, Bird, Beetle, Butterfly)

// A small animal that harms nobody: it wanders around its home, and runs from the hero.
class Critter : public CreatureAudio {
public:
    CritterType critterType = CritterType::None;
    float detectionRange = 25;        // the hero frightens it this near; this far from home it turns back
    float additionalFleeTime = 0.5f;  // it runs on when the hero is gone
    float wanderSpeed = 10, fleeSpeed = 10;
    float wanderDirectionInterval = 5;  // seconds between two choices of its way
    float idleChance = 0.3f;            // that it walks on where it could rest
    std::string idleAnimation = "Idle", wanderAnimation = "Wander", fleeAnimation = "Flee",
                hitAnimation = "Hit", deathAnimation = "Death";

    Vector3 homePosition;  // moves to where a flight has ended
    Vector3 curDirection;  // zero: it stands
    bool isFleeing = false, isIdle = false, inWater = false;

    Ref<Body> CreatureRigidBody() const override { return rigidbody; }
    void HitWater() { inWater = true; }
    void LeftWater() { inWater = false; }

    void OnCreate() override;
    void OnStart() override;

protected:
    bool CanMove(Vector3 point) const;
    void SetAnimation(int track, const std::string& name, bool loop);

private:
    void WatchSkeleton();
    void WatchHealth();
    void Wander(bool forceMove);
    void CalcNewWanderDirection(bool forceMove);
    void MoveInDirection();
    bool CheckFlee() const;  // the hero has come near or, during a flight, is gone
    Stream<int> Detection() const;
    void StartFlee();
    void StopFlee();
    void Die();

    Ref<Body> rigidbody;
    Ref<Skeleton> skeletonAnimation;  // drawn facing left
    Ref<Health> health;
    Subscription detectionDisp, directionDisp, movementDisp;
};

// The voice of a bird; its machine makes it fly.
class CritterBird : public CreatureAudio {
public:
    CritterType critterType = CritterType::None;
    Ref<Body> rigidbody;

    Ref<Body> CreatureRigidBody() const override { return rigidbody; }
    void StartAudioOnAlert() override;  // it calls, and stays where it is
    void StopFlee();
    void Die() { StartAudioDeath(); }

    void OnCreate() override;
    void OnStart() override { StartAudioIdle(); }
};
