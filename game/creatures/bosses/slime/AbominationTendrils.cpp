/*
 * Drives the strands that hold the slime up and the arms that strike from it. A strand waits for
 * one wind or storm drawing; the hit uses the drawing up, clears isAttached and starts timers that
 * play the regrowth and end in TakeHold, which sets isAttached and listens again. An arm pairs a
 * turning tween with timed animations, and hurts the hero through a trigger that is enabled only
 * during a swipe. OnStart has to come first, since it fetches the animator or the rest pose.
 */
#include "game/creatures/bosses/slime/AbominationTendrils.h"

#include "engine/animation/Animator.h"
#include "engine/core/Reflection.h"
#include "engine/core/Text.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/creatures/bosses/slime/AbominationHead.h"
#include "game/foundation/Utilities.h"
#include "game/hero/Player.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/WorldDrawing.h"

REFLECT(AbominationTendrilSuspending) {
    FIELD(anchorObj);
    FIELD(particleObj);
    FIELD(observableTrigger);
    FIELD(tendrilIndex);
    FIELD(reattachTime);
    OPERATION(IsAttached);
}

REFLECT(AbominationTendrilAttacking) {
    FIELD(skeletonAnimation);
    FIELD(triggerTrigger);
    OPERATION(IsSwiping);
}

static constexpr float TENDRIL_GROWTH_TIME = 3;

void AbominationTendrilSuspending::OnStart() {
    SetHitObservable();
    animator = anchorObj->GetComponent<Animator>();
}

// Drops the earlier watch first, so that a strand never has two. Contacts that fail the test leave
// the watch standing; the first that passes ends it, and TakeHold has to call this again for the
// next knock.
void AbominationTendrilSuspending::SetHitObservable() {
    hitDisp.Dispose();
    if (!observableTrigger) return;
    auto knocksItOff = [this](const Ref<Collider>& other) {
        DrawingType drawn = AbominationHead::ActiveEffect(*other);
        return IsAttached() && (drawn == DrawingType::Wind || drawn == DrawingType::Storm);
    };
    hitDisp = observableTrigger->TriggerEntered().Where(knocksItOff).Once(this, [this](auto& other) {
        other->template GetComponent<PencilEffect>()->worldDrawing->outcome = WorldDrawing::Outcome::TakenUp;
        TendrilHit();
    });
}

void AbominationTendrilSuspending::TendrilHit() {
    TendrilHitWitoutReattach();
    Reattach();
}

void AbominationTendrilSuspending::TendrilHitWitoutReattach() {
    animDisp.Dispose();
    hitDisp.Dispose();
    isAttached = false;
}

void AbominationTendrilSuspending::Reattach() {
    LetGo();
    PlaySoundAt(AudioReference::SlimeBossL2x3_KnockAwayArms, &object);
    // With reattachTime at 3.5 the strand begins to rise after 3.5 seconds and holds at 6.5. Both
    // waits sit in animDisp in turn, so disposing it stops the chain at either stage.
    animDisp = After(reattachTime).Subscribe(this, [this] {
        Rise();
        animDisp = After(TENDRIL_GROWTH_TIME).Subscribe(this, [this] { TakeHold(); });
    });
}

// Expects a strand that is already down: it neither plays the knock-off nor clears isAttached.
void AbominationTendrilSuspending::ReattachImmediately() {
    animDisp = After(1).Subscribe(this, [this] {
        Rise();
        StartRoutine(ActivateAfterTime(TENDRIL_GROWTH_TIME));
    });
}

void AbominationTendrilSuspending::TendrilDie() {
    animDisp.Dispose();
    hitDisp.Dispose();
    LetGo();
}

void AbominationTendrilSuspending::LetGo() {
    animator->Play(Format("KnockOff_0{0}", tendrilIndex));
    particleObj->SetActive(false);
}

void AbominationTendrilSuspending::Rise() {
    animator->Play(Format("Rise_0{0}", tendrilIndex));
    StartRoutine(SpawnTendrilParticles(TENDRIL_GROWTH_TIME - 1));
}

void AbominationTendrilSuspending::TakeHold() {
    isAttached = true;
    SetHitObservable();
}

Routine AbominationTendrilSuspending::ActivateAfterTime(float time) {
    co_await Seconds(time);
    TakeHold();
}

Routine AbominationTendrilSuspending::SpawnTendrilParticles(float time) {
    co_await Seconds(time);
    particleObj->SetActive(true);
}

void AbominationTendrilAttacking::OnStart() {
    // Swipes and returns are both measured from this pose, so repeated turns do not add up.
    atRest = transform.LocalRotation();
    SetSwiping(false);
    triggerTrigger->TriggerEntered().Subscribe(this, [this](const Ref<Collider>& other) { Touched(*other); });
}

void AbominationTendrilAttacking::Touched(const Collider& other) {
    constexpr int DAMAGE = 5;
    constexpr float FORCE = 10;
    if (!swiping || other.object.tag != "Player") return;
    Player::instance->Hurt(DAMAGE, DamageSource::Generic, head->deathSource);
    Player::instance->Knockback(transform.Position(), FORCE);
}

void AbominationTendrilAttacking::SetIdleAnimation(bool isRight) {
    // Writes the result over its own pattern: ArmIdle_{0} becomes ArmIdle_01 for the right arm.
    // Swipe and CancelSwipe go back to that name, so this has to run before either.
    animName_Idle = Format(animName_Idle, isRight ? "01" : "02");
    SetAnimation(animName_Idle, true);
}

void AbominationTendrilAttacking::Shock() {
    SetAnimation("Shocked", true);
    PlaySoundAt(AudioReference::SlimeBossL2x3_Electrocuted, &object);
}

void AbominationTendrilAttacking::Swipe(bool isRight) {
    constexpr float WIND_UP = 0.8f, TURN_TIME = 1, ANIMATION_TIME = 1.5f;
    SetSwiping(true);
    SetAnimation("RightArmSlam", false);
    PlaySoundAt(AudioReference::SlimeBossL2x3_ArmAttack, &object);
    // Turn and animation run on separate clocks. The arm waits 0.8 seconds, turns for 1 and goes
    // back in 0.5, so it stops hurting at 2.3; the animations change at 1.5 and return to idle at
    // 3.
    Tween::TurnLocal(&object, Quaternion::Euler(0, isRight ? 90 : -90, 0) * atRest, TURN_TIME)
        .Delay(WIND_UP)
        .Ease(Ease::InCubic)
        .OnDone([this] { TurnBack(); });
    swipeDisp = After(ANIMATION_TIME).Subscribe(this, [this] {
        SetAnimation("RIghtSwipe", false);
        swipeDisp = After(ANIMATION_TIME).Subscribe(this, [this] { SetAnimation(animName_Idle, true); });
    });
}

void AbominationTendrilAttacking::CancelSwipe() {
    // Has to come before TurnBack, whose tween on the same object it would otherwise cancel too.
    // The trigger goes off at once, so the arm does not hurt on its way back.
    Tween::CancelAll(&object);
    swipeDisp.Dispose();
    SetAnimation(animName_Idle, true);
    SetSwiping(false);
    TurnBack();
}

void AbominationTendrilAttacking::TurnBack() {
    Tween::TurnLocal(&object, atRest, 0.5f).OnDone([this] { SetSwiping(false); });
}

void AbominationTendrilAttacking::SetSwiping(bool now) {
    swiping = now;
    triggerTrigger->GetComponent<Collider>()->SetEnabled(now);
}

void AbominationTendrilAttacking::SetAnimation(const std::string& name, bool loop) {
    Utilities::SetAnimation(skeletonAnimation, "AbominationTendrilAttacking", 0, name, loop);
}
