/*
 * Plays a creature's animations and turns what they report into changes of state. WatchSkeleton
 * connects the reports; from then on SetAnimation starts an animation, HandleAnimationEvent hears
 * its moments and HandleAnimationComplete its end. A change of shape runs through the same loop:
 * MorphCreature keeps the template, BeginMorph plays the first animation, its end has PerformMorph
 * put the heir in this creature's place, and the end of the heir's own animation brings
 * FinishMorph, which sends it on patrol.
 */
#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "game/creatures/Creature.h"
#include "game/foundation/ChannelLogger.h"
#include "game/pencils/things/InteractableData.h"

// A creature's figure. Its animations drive the fight: their events land the blows, and their ends move the
// states on. One that is replaced reports no end.

void Creature::WatchSkeleton() {
    Skeleton& figure = *skeletonAnimation;
    figure.Completed().Subscribe(this, [this](auto& track) { HandleAnimationComplete(track); });
    figure.Events().Subscribe(this, [this](auto& happened) { HandleAnimationEvent(happened); });
    figure.object.tag = object.tag;
    // Looked up once: a deathAnimation renamed later leaves this as it was.
    hasDeathAnimation = figure.Has(deathAnimation);
    // The eyes follow the target even while it is held, but a held creature is not turned from
    // here.
    EveryFrame().Subscribe(this, [this] {
        FollowTarget();
        if (currentTargetPosition != Vector3::Zero && !playMakerOverride)
            SetFacingDirection(currentTargetPosition);
    });
    // It is Stopped from the start, without having entered that state.
    if (!figure.FindTrack(animTrack_Regular)) figure.Play(animTrack_Regular, idleAnimation, true);
    if (!ambientAnimation.empty()) SetAnimation(animTrack_Ambient, ambientAnimation, true);
}

void Creature::SetFacingDirection(Vector3 target) {
    constexpr float STRAIGHT_AHEAD = 0.05f;
    float side = Dot((target - transform.Position()).Normalized(), transform.Right());
    if (std::abs(side) < STRAIGHT_AHEAD || !skeletonAnimation) return;
    bool fleeing = behaviorState.Get() == BehaviorState::Flee;
    // The figure is drawn facing right, so a target on the left mirrors it, and fleeing reverses
    // that. With side at -0.8 it is mirrored; in Flee the same -0.8 leaves it unmirrored, with its
    // back to the target. Below 0.05 either way it keeps its facing, so it does not flip back and
    // forth.
    skeletonAnimation->SetMirrored((side <= 0) != fleeing);
}

// A loop counts for as long as it is on a track; a single run counts only until it is complete,
// though its track may still be listed.
bool Creature::IsPlaying(const std::string& animation) const {
    return std::ranges::any_of(skeletonAnimation->Tracks(), [&](const Skeleton::Track& track) {
        return track.animation == animation && (track.loop || !track.complete);
    });
}

// The order of BehaviorState matters here: PlayMaker and Reset also come after Flee, so they too
// let only the death through. A missing animation falls back to a looping idle on the regular
// track, whichever track was asked for; if idle itself is missing, track 0 is cleared and the
// recursion ends. An empty name takes the same way without a warning.
void Creature::SetAnimation(int track, std::string name, bool loop) {
    if (!skeletonAnimation || (behaviorState.Get() > BehaviorState::Flee && name != deathAnimation)) return;
    if (skeletonAnimation->Play(track, name, loop)) return;
    if (!name.empty())
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "Creature: {0} has no correlating animation for {1}", object.name, name);
    if (name != idleAnimation) return SetAnimation(animTrack_Regular, idleAnimation, true);
    skeletonAnimation->Clear(0);
}

void Creature::PlayGait() {
    auto play = [this](const std::string& gait) { SetAnimation(animTrack_Regular, gait, true); };
    switch (behaviorState.Get()) {
        case BehaviorState::Patrol: return play(walkAnimation);
        case BehaviorState::Flee: return play(fleeAnimation);
        default: return play(chargeAnimation);
    }
}

void Creature::SetSkin(std::string newSkin) {
    if (skeletonAnimation) skeletonAnimation->SetSkin(newSkin);
}

// Only the event's name is compared, not the animation it came from. Without a target the blow is
// dropped.
void Creature::HandleAnimationEvent(const Skeleton::TrackEvent& happened) {
    if (happened.event == animEvent_Attack && currentAttackTarget) Attack();
}

// Neither state is forced, so a creature that is held or dying by now refuses Alert, while Dying
// still lets Dead through.
void Creature::HandleAnimationComplete(const Skeleton::Track& trackEntry) {
    const std::string& ended = trackEntry.animation;
    if (ended == attackAnimation) return ChangeBehaviorState(BehaviorState::Alert);
    if (ended == deathAnimation) return ChangeBehaviorState(BehaviorState::Dead);
    if (ended == morphFromAnimation) return PerformMorph();
    if (ended == morphToAnimation) return FinishMorph();
}

// Checked beforehand because only the end of morphFromAnimation leads on to PerformMorph; a
// creature without it would be held with no timer to free it.
void Creature::MorphCreature(std::shared_ptr<Template> creatureToMorphInto) {
    if (!skeletonAnimation || !skeletonAnimation->Has(morphFromAnimation)) return;
    creatureToMorphTo = std::move(creatureToMorphInto);
    // Otherwise the template waits, and FinishReaction or ReturnControl begins the change later.
    if (!reaction && !isTaken) BeginMorph();
}

void Creature::BeginMorph() {
    // React keeps and counts the action but holds nothing itself, hence HoldIn. Stopped is also a
    // state in which SetAnimation accepts the morph.
    React(0, [this] {
        for (int track : {0, 1, 2}) skeletonAnimation->Clear(track);
        HoldIn(BehaviorState::Stopped);
        SetAnimation(animTrack_Regular, morphFromAnimation, false);
    });
}

void Creature::PerformMorph() {
    // The animation may end with no template waiting; then the creature stays what it is.
    if (!creatureToMorphTo) return;
    auto made = creatureToMorphTo->Instantiate(transform.Position(), transform.Rotation(), object.Parent());
    object.Destroy();
    auto heir = made->GetComponent<Creature>();
    if (!heir) return;
    heir->React(0, [heir] {
        heir->HoldIn(BehaviorState::Stopped);
        heir->SetAnimation(heir->animTrack_Regular, heir->morphToAnimation, false);
    });
    heir->ChangeAwarenessState(awarenessState);

    // The drawing that changed this one is still there.
    auto setAnswering = [heir](bool answers) {
        if (heir->creatureFSM) heir->creatureFSM->SetEnabled(answers);
        if (heir->interactableData) heir->interactableData->SetEnabled(answers);
    };
    setAnswering(false);
    // Subscribed for the heir, as this creature is being destroyed; the delay is still this one's
    // recentMorphTime, 0.1 seconds by default.
    After(recentMorphTime).Subscribe(heir, [setAnswering] { setAnswering(true); });
}

void Creature::FinishMorph() {
    if (!reaction) return;  // something else holds it by now
    // This has to come first: while a reaction lasts, ChangeBehaviorFromPlayMaker turns down a
    // request that does not override.
    FinishReaction();
    ChangeBehaviorFromPlayMaker(BehaviorState::Patrol, false);
    SetAnimation(0, idleAnimation, true);
}
