#pragma once

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"

class Troll;

// Leads a troll through a level: whenever that comes too near, it flies on. Its machine does the flying, at
// "TrollFollowButterfly", and calls FinishedFleeMovement.
class Butterfly : public Component {
public:
    CLASS_ENUM(ButterflyState, Idle, Flee, TrollApproaching)

    Value<ButterflyState> state{ButterflyState::Idle};
    Ref<Troll> trollRef;
    float fleeDistance = 0;

    void SetTrollApproaching() { state = ButterflyState::TrollApproaching; }
    void FreeTroll();
    void FinishedFleeMovement();

    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;

private:
    bool HasTroll() const;
    void CallTroll();
    void TrollApproachingUpdate();
};
