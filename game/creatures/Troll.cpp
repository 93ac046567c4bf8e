/*
 * Makes a creature that can be led by a butterfly and turned to stone. Contact or a direct call
 * sets the butterfly as currentTarget, and AlertUpdate then decides between following it and the
 * usual pursuit. TurnToStone sets isStoned and plays the stone animation, whose completion hands
 * the troll to the PlayMaker state. From then on, several overrides test isStoned to keep ordinary
 * behaviour from waking it.
 */
#include "game/creatures/Troll.h"

#include <algorithm>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/creatures/Butterfly.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Health.h"
#include "game/progress/StatManager.h"

REFLECT(Troll) {
    BASE(Creature);
    FIELD(stoneAnimation);
    FIELD(butterflyRange);
    FIELD(butterfly);
    FIELD(isStoned);
    OPERATION(SetButterfly);
    OPERATION(CheckCurrentButterflyTarget);
    OPERATION(TurnToStone);
}

Stream<float> Troll::Ticks() const { return EveryPhysicsStep(); }

bool Troll::Chases(const std::string& tag) const { return std::ranges::count(tagsToChase, tag) > 0; }

void Troll::OnTriggerEnter(Collider& other) {
    auto met = other.GetComponent<Butterfly>();
    // A butterfly that is already the target is ignored, so touching it again does not restart the
    // approach.
    if (!met || !Chases("Butterfly") || CheckCurrentButterflyTarget(&met->object)) return;
    met->SetTrollApproaching();
    SetButterfly(met);
}

void Troll::SetButterfly(Ref<Butterfly> followed) {
    if (!followed || isStoned || CheckCurrentButterflyTarget(&followed->object)) return;
    butterfly = followed;
    currentTarget = &followed->object;
    ChangeBehaviorFromPlayMaker(BehaviorState::Alert, false);
}

void Troll::ButterflyFlee() {
    // Relies on the order of the states: those above Flee are not interrupted. The butterfly
    // reference stays, so AlertUpdate can take it up again.
    if (!butterfly || isStoned || behaviorState.Get() > BehaviorState::Flee) return;
    currentTarget = nullptr;
    ChangeBehaviorFromPlayMaker(BehaviorState::Stopped, false);
}

void Troll::AlertUpdate() {
    if (isStoned) {
        if (butterfly) butterfly->FreeTroll();
        // Cleared after it is freed, so later updates do not free it again.
        butterfly = nullptr;
        return;
    }
    if (currentTarget && !currentTarget->GetComponent<Player>() && Chases(currentTarget->tag))
        return CheckTrollTarget();
    // Without a butterfly, or with a target still within the chase range, the ordinary pursuit
    // goes on. Otherwise the troll gives up and returns to its butterfly.
    if (!butterfly || (currentTarget && !IsBeyondChaseRange())) return Creature::AlertUpdate();

    currentTarget = &butterfly->object;
    ChangeBehaviorFromPlayMaker(BehaviorState::Alert, false);
    butterfly->SetTrollApproaching();
}

void Troll::CheckTrollTarget() {
    if (isStoned) return;
    // Close enough to gaze: with a butterflyRange of 10 it stops at 10 or less and lets go of the
    // butterfly.
    if (DistanceTo(currentTarget->transform.Position()) <= butterflyRange) {
        butterfly = nullptr;
        return ChangeBehaviorState(BehaviorState::Stopped);
    }
    // The result is not needed, but the call may switch currentTarget, and the next line then
    // steps towards the new one.
    CheckAttackTarget();
    MoveTowards(currentTarget->transform.Position(), chaseSpeed);
}

void Troll::TurnToStone() {
    if (IsDyingOrDead() || behaviorState.Get() == BehaviorState::PlayMaker) return;
    if (health && health->health.Get() < 1) return;

    // The fire must go out now, because RainInteraction ignores a creature that IsStone().
    EnviroFireExitInteraction();
    isStoned = true;
    FallSilent();
    rigidbody->SetVelocity({});
    rigidbody->FreezePosition(Axes::All);
    // Without a skeleton no animation will ever complete, so the final state is entered at once.
    if (!skeletonAnimation) return ChangeBehaviorFromPlayMaker(BehaviorState::PlayMaker, true);

    ChangeBehaviorFromPlayMaker(BehaviorState::Stopped, true);
    // Played once; its completion brings HandleAnimationComplete to the last stage.
    SetAnimation(animTrack_Ambient, stoneAnimation, false);
    if (health) Harden();
}

void Troll::FallSilent() {
    StopAllAudio(true, false);
    // Clearing the names as well keeps later calls from finding a sound to start.
    audioName_Move = audioName_Attack = audioName_Hit = audioName_Death = audioName_OnAlert = audioName_Flee =
        audioName_Idle = AudioReference::None;
}

void Troll::Harden() {
    constexpr int HEALTH_OF_STONE = 300;
    health->health = HEALTH_OF_STONE;
    // Modifiers for Pickaxe and Axe keep their amounts; the others in the list drop to zero.
    for (auto& [attribute, modAmount] : health->modifiers)
        if (attribute != Health::AttributeType::Pickaxe && attribute != Health::AttributeType::Axe)
            modAmount = 0;
}

void Troll::HandleAnimationComplete(const Skeleton::Track& trackEntry) {
    if (isStoned && !IsDyingOrDead()) deathAnimation.clear();  // a stone crumbles
    if (isStoned && !IsDyingOrDead() && trackEntry.animation == stoneAnimation) {
        ChangeBehaviorFromPlayMaker(BehaviorState::PlayMaker, true);
        // Stops the clock at the end of the animation, so the troll keeps its stone pose.
        skeletonAnimation->timeScale = 0;
        if (interactableObj) interactableObj->SetActive(true);
    }
    Creature::HandleAnimationComplete(trackEntry);
}

void Troll::OnKilled() {
    // A troll is counted once, however often this is called. A broken stone is reported as a
    // completed action, not as a kill.
    if (Stat_Killed) return;
    Stat_Killed = true;
    if (isStoned)
        StatManager::Instance().OnCreatureActionComplete(creatureID, creatureType,
                                                         PlayerActionType::Complete);
    else
        StatManager::Instance().OnCreatureKilled(creatureID, creatureType, ToolType::None);
}

// For a stone the base search does not run at all, so currentTarget and chaseStart stay untouched.
bool Troll::CheckAttackTarget() { return !isStoned && Creature::CheckAttackTarget(); }

void Troll::ReturnHomePosition() {
    if (!isStoned) Creature::ReturnHomePosition();
}

void Troll::PlayerInCollecting(bool isCollecting) {
    if (!isStoned) Creature::PlayerInCollecting(isCollecting);
}
