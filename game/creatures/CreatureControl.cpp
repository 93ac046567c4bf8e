#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "game/creatures/Creature.h"
#include "game/foundation/Constants.h"

// Who moves a creature. By itself it patrols, chases and attacks. Over that stand, from the weakest:
//
//   whoever took hold of it last (playMakerOverride): its machine, or for a while a reaction
//   the ice around it, until the thaw
//   the level, from TakeControl to ReturnControl: while the hero is down or collects, and in cutscenes
//   its death
//
// A reaction that something else replaces is over, with its time and all that it showed. Nobody else ends one
// early: a machine gives back only what it still holds. A change of shape that was interrupted begins anew.

void Creature::ChangeBehaviorState(BehaviorState newState, bool forceChange) {
    if (creatureFSM) creatureFSM->SendEvent(Format(Constants::CreatureBehaviorChangeEvent, newState));
    if (newState == BehaviorState::Dying || newState == BehaviorState::Dead) {
        if (rigidbody) rigidbody->SetKinematic(true);
        playMakerOverride = false;
    }
    if (!forceChange && Refuses(newState)) return;
    ExitState();
    behaviorState = newState;
    EnterState();  // of whatever a listener has made of it
}

bool Creature::Refuses(BehaviorState newState) const {
    BehaviorState state = behaviorState;
    if (newState == state || state == BehaviorState::Dead) return true;
    if (state == BehaviorState::Dying) return newState != BehaviorState::Dead;
    return playMakerOverride && state < BehaviorState::Dying;
}

void Creature::HoldIn(BehaviorState state) {
    ChangeBehaviorState(state, true);
    playMakerOverride = true;
}

// Its machine, and the level's.

void Creature::ChangeBehaviorFromPlayMaker(BehaviorState newState, bool overrideControl) {
    bool isForTheLiving = newState < BehaviorState::Dying;
    if (isForTheLiving && (frozen || (reaction && !overrideControl))) return;
    StopReaction();
    if (isForTheLiving && isTaken) {
        afterwards = {newState, overrideControl};
        return;
    }
    if (overrideControl || newState != behaviorState.Get()) ChangeBehaviorState(newState, overrideControl);
    playMakerOverride = overrideControl;
}

void Creature::TakePlayMakerControl() { playMakerOverride = true; }

void Creature::ReleasePlayMakerControl() {
    if (reaction) return;
    afterwards = {};
    if (isTaken) return;
    playMakerOverride = false;
    ChangeBehaviorState(BehaviorState::Stopped);
}

// Reactions.

bool Creature::React(float seconds, std::function<void()> act) {
    if (frozen || IsDyingOrDead()) return false;
    StopReaction();
    reaction = Reaction{std::move(act)};
    timesReacted++;
    if (!isTaken) reaction->act();
    if (seconds > 0) reactionTime = After(seconds).Subscribe(this, [this] { FinishReaction(); });
    return true;
}

void Creature::StopReaction() {
    reactionTime.Dispose();
    auto over = std::exchange(reaction, {});
    if (!over) return;
    if (over->shown) over->shown->Destroy();
    if (frozen) SetFrozen(false);
}

void Creature::FinishReaction() {
    StopReaction();
    if (behaviorState.Get() != BehaviorState::Flee) ReleasePlayMakerControl();  // else it walks back first
    if (isTaken || IsDyingOrDead()) return;
    playMakerOverride = false;
    currentTarget = nullptr;
    SetAnimation(animTrack_Regular, idleAnimation, true);
    if (creatureToMorphTo) BeginMorph();
}

// The level.

void Creature::TakeControl() {
    if (isTaken || IsDyingOrDead()) return;
    afterwards = {behaviorState, playMakerOverride};
    isTaken = true;
    HoldIn(BehaviorState::Stopped);
}

void Creature::ReturnControl() {
    if (IsDyingOrDead()) return;
    bool wasTaken = std::exchange(isTaken, false);
    if (reaction) {
        if (wasTaken) reaction->act();
        return;
    }
    if (creatureToMorphTo) return BeginMorph();
    auto [state, isHeld] = afterwards;
    if (isHeld) return HoldIn(state);
    ReleasePlayMakerControl();
    ChangeBehaviorFromPlayMaker(state, false);
}

void Creature::PlayerInCollecting(bool isCollecting) {
    skeletonAnimation->timeScale = isCollecting ? 0 : 1;
    if (isCollecting) {
        previousVelocity = rigidbody->Velocity();
        rigidbody->SetKinematic(true);
        return TakeControl();
    }
    rigidbody->SetKinematic(IsDyingOrDead());  // without its collider it would sink into the ground
    rigidbody->SetVelocity(previousVelocity);
    ReturnControl();
}

void Creature::ChangeAwarenessState(AwarenessState newState) {
    if (!playMakerOverride) awarenessState = newState;
}
