/*
 * As it is created, it destroys the components found on its own object.
 */
#include "game/foundation/TransformOnly.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(TransformOnly) {}

void TransformOnly::OnCreate() {
    for (auto& component : object.GetComponents<Component>()) component->Destroy();
}
