#include "game/hero/WalkTarget.h"

#include "engine/core/Reflection.h"

REFLECT(WalkTarget) {}

void WalkTarget::OnCreate() {
    instance = this;
    object.SetActive(false);
}

void WalkTarget::Show(bool shown) {
    if (instance) instance->object.SetActive(shown);
}

void WalkTarget::MoveTo(Vector3 point) {
    if (instance) instance->transform.SetPosition(point);
}
