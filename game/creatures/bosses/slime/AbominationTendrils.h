#pragma once

#include <string>

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"

class AbominationHead;
class Animator;
class ContactStreams;
class Skeleton;

// One of the four strands from which the slime hangs. Wind or a storm knocks it off, and it grows back.
class AbominationTendrilSuspending : public Component {
public:
    Property<bool> isAttached{true};
    Ref<SceneObject> anchorObj;    // its animator has "Rise_01" and "KnockOff_01", by the index
    Ref<SceneObject> particleObj;  // shown from a second before it holds
    Ref<ContactStreams> observableTrigger;
    int tendrilIndex = 0;
    float reattachTime = 3.5f;  // from a knock until it begins to grow

    bool IsAttached() const { return isAttached; }

    void TendrilHit();
    void TendrilHitWitoutReattach();
    void Reattach();             // lets go, and holds again 3 seconds after reattachTime
    void ReattachImmediately();  // holds after 4 seconds
    void TendrilDie();           // shrinks away, but counts as attached if it was
    Routine ActivateAfterTime(float time);

    void OnStart() override;

private:
    void SetHitObservable();
    void Rise();
    void LetGo();
    void TakeHold();
    Routine SpawnTendrilParticles(float time);

    Ref<Animator> animator;
    Subscription hitDisp, animDisp;
};

// One of the slime's two arms: it rears up, sweeps a quarter circle over the shore, and turns back.
class AbominationTendrilAttacking : public Component {
public:
    Ref<AbominationHead> head;
    Ref<Skeleton> skeletonAnimation;
    Ref<ContactStreams> triggerTrigger;  // its object has the collider that hurts

    bool IsSwiping() const { return swiping; }

    void SetIdleAnimation(bool isRight);
    void Shock();
    void Swipe(bool isRight);
    void CancelSwipe();

    void OnStart() override;

private:
    void Touched(const Collider& other);
    void TurnBack();
    void SetSwiping(bool now);
    void SetAnimation(const std::string& name, bool loop);

    std::string animName_Idle = "ArmIdle_{0}";
    bool swiping = false;
    Quaternion atRest;
    Subscription swipeDisp;
};
