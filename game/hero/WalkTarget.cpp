#include "game/hero/WalkTarget.h"

#include "engine/core/Reflection.h"
#include "engine/physics/Physics.h"
#include "game/foundation/Constants.h"

REFLECT(WalkTarget) { OPERATION(IsShown); }

void WalkTarget::OnCreate() {
    instance = this;
    object.SetActive(false);
}

// It lies on top of planks, where it is dry, and sinks when a raft sails away from under it.
void WalkTarget::OnPhysicsStep() {
    constexpr float ABOVE = 1, BELOW = 2;
    Vector3 place = transform.Position();
    Ray down{place + Vector3::Up * ABOVE, Vector3::Down};
    auto ground = Physics::Raycast(down, ABOVE + BELOW, LayerMaskConstants::Terrain);
    if (ground && ground->point != place) transform.SetPosition(ground->point);
}

bool WalkTarget::IsShown() { return instance && instance->object.IsActive(); }

void WalkTarget::Show(bool shown) {
    if (instance) instance->object.SetActive(shown);
}

void WalkTarget::MoveTo(Vector3 point) {
    if (instance) instance->transform.SetPosition(point);
}
