#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Layers.h"
#include "engine/core/Maths.h"
#include "engine/render/Listed.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

// Draws what lies before it, onto the screen or into a texture.
class Camera : public Component, public Listed<Camera> {
public:
    Camera();

    bool orthographic = true;
    float size = 5;          // orthographic: half the height it sees
    float fieldOfView = 60;  // perspective: degrees from bottom to top
    float nearest = 0.3f, farthest = 1000;
    int order = 0;  // lower draws earlier
    LayerMask layers = ~0u;
    bool clears = true;
    Color background{0, 0, 0, 0};
    std::shared_ptr<RenderTexture> target;  // none: the screen

    static Ref<Camera> Main();  // the first active one tagged "MainCamera"

    Vector2 PixelSize() const;                   // of what it draws on
    Ray ScreenToRay(Vector2 point) const;        // pixels from the lower left
    Vector3 ScreenToWorld(Vector3 point) const;  // z: distance from the camera
    Vector3 WorldToScreen(Vector3 point) const;  // z as above
    // As on the screen, but from 0 to 1 each way.
    Vector3 ViewportToWorld(Vector3 point) const {
        return ScreenToWorld({point.XY() * PixelSize(), point.z});
    }
    Vector3 WorldToViewport(Vector3 point) const;

    Matrix View() const;
    Matrix Projection() const;
    void Render();  // now, besides the once a frame that it does by itself
};
