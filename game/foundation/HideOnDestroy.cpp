/*
 * Switches off the renderers and colliders of a whole hierarchy at once, inactive ones included,
 * and leaves the object itself alive for another 0.2 before it is destroyed.
 */
#include "game/foundation/HideOnDestroy.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"

REFLECT(HideOnDestroy) { OPERATION(HideAndDestroy); }

void HideOnDestroy::HideAndDestroy() {
    for (auto& renderer : object.GetComponentsInChildren<Renderer>(true)) renderer->SetEnabled(false);
    for (auto& collider : object.GetComponentsInChildren<Collider>(true)) collider->SetEnabled(false);
    object.DestroyAfter(0.2f);
}
