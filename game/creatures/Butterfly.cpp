/*
 * Keeps a troll following: contact with a Troll calls it, each physics step measures the gap, and
 * at fleeDistance or less the butterfly flees. When the machine reports the end of the flight, the
 * troll is called again, or let go if it no longer qualifies.
 */
#include "game/creatures/Butterfly.h"

#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Collider.h"
#include "game/creatures/Troll.h"

REFLECT(Butterfly) {
    FIELD(state);
    FIELD(trollRef);
    FIELD(fleeDistance);
    OPERATION(SetTrollApproaching);
    OPERATION(FreeTroll);
    OPERATION(FinishedFleeMovement);
}

void Butterfly::OnTriggerEnter(Collider& other) {
    auto troll = other.object.GetComponentInParent<Troll>();
    if (!troll) return;
    trollRef = troll;
    CallTroll();
}

void Butterfly::OnPhysicsStep() {
    if (state.Get() == ButterflyState::TrollApproaching) TrollApproachingUpdate();
}

void Butterfly::TrollApproachingUpdate() {
    if (!HasTroll()) return FreeTroll();
    if (Distance(transform.Position(), trollRef->transform.Position()) > fleeDistance) return;
    trollRef->ButterflyFlee();
    // Set before the event, so that a machine that answers at once with FinishedFleeMovement does
    // not have its new state overwritten.
    state = ButterflyState::Flee;
    if (auto fsm = GetComponent<StateMachine>()) fsm->SendEvent("TrollFollowButterfly");
}

void Butterfly::FinishedFleeMovement() {
    if (!HasTroll()) return FreeTroll();
    CallTroll();
}

bool Butterfly::HasTroll() const { return trollRef && trollRef->object.tag == "Troll"; }

void Butterfly::CallTroll() {
    trollRef->SetButterfly(this);
    SetTrollApproaching();
}

void Butterfly::FreeTroll() {
    trollRef = nullptr;
    state = ButterflyState::Idle;
}
