#pragma once

#include "engine/core/Component.h"
#include "engine/core/Layers.h"
#include "engine/core/Maths.h"

class Camera;

// On a camera: where no part of the interface is in the way, the pointer reaches the colliders that it sees.
// Their components hear it as those on a canvas do (PointerClick …); colliders that nobody listens to are not
// in the way.
class WorldTaps : public Component {
public:
    LayerMask layers = ~0u;

    Ref<Camera> GetCamera() const;
    Ref<SceneObject> Under(Vector2 screenPoint) const;  // the nearest collider's object

    void OnEnable() override;
    void OnDisable() override;
};
