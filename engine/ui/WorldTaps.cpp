/*
 * Finds the object in the scene that the pointer would reach at a screen point, and keeps itself
 * in the interface's list while enabled.
 */
#include "engine/ui/WorldTaps.h"

#include "engine/core/Reflection.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/ui/Interface.h"

static bool HearsPointer(const SceneObject& object) {
    return object.GetComponentInParent<PointerClick>() || object.GetComponentInParent<PointerPress>() ||
           object.GetComponentInParent<PointerDrag>() || object.GetComponentInParent<PointerHover>() ||
           object.GetComponentInParent<PointerScroll>();
}

Ref<Camera> WorldTaps::GetCamera() const { return GetComponent<Camera>(); }

Ref<SceneObject> WorldTaps::Under(Vector2 screenPoint) const {
    auto camera = GetCamera();
    if (!camera || !camera->IsEnabled()) return {};
    // A collider counts only on a layer that both masks contain. One without a listener is passed
    // over, so a hit after it can answer.
    for (auto& hit :
         Physics::RaycastAll(camera->ScreenToRay(screenPoint), camera->farthest, layers & camera->layers))
        if (HearsPointer(*hit.object)) return hit.object;
    return {};
}

void WorldTaps::OnEnable() { Interface::Get().worldTaps.push_back(this); }

void WorldTaps::OnDisable() { std::erase(Interface::Get().worldTaps, this); }

REFLECT(WorldTaps) { FIELD(layers); }
