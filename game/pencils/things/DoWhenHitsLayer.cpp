/*
 * Waits for a collider on a chosen layer, then raises DoAction and, if asked, destroys its own
 * object.
 */
#include "game/pencils/things/DoWhenHitsLayer.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/ContactStreams.h"

REFLECT(DoWhenHitsLayer) {
    FIELD(trigger);
    FIELD(layerMask);
    FIELD(DoAction);
    FIELD(destroyObject);
    OPERATION(HitLayer);
}

void DoWhenHitsLayer::OnCreate() {
    if (!trigger) return;
    // The filter comes before Once, so other layers do not use up the single shot.
    trigger->TriggerEntered()
        .Where([this](auto& other) { return layerMask.Has(other->object.layer); })
        .Once(this, [this] { HitLayer(); });
}

void DoWhenHitsLayer::HitLayer() {
    DoAction.Raise();
    if (destroyObject) object.Destroy();
}
