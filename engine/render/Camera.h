#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/render/Listed.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

// Draws what lies before it, onto the screen or into a texture.
class Camera : public Component, public Listed<Camera> {
public:
    Camera();

    bool orthographic = true;
    float size = 5;          // orthographic: half the height it sees
    float fieldOfView = 60;  // perspective: degrees from bottom to top
    float nearest = 0.3f, farthest = 1000;
    int order = 0;          // lower draws earlier
    uint32_t layers = ~0u;  // a bit a layer
    bool clears = true;
    Color background{0, 0, 0, 0};
    std::shared_ptr<RenderTexture> target;  // none: the screen

    static Ref<Camera> Main();  // the first active one tagged "MainCamera"

    Vector2 PixelSize() const;                   // of what it draws on
    Ray ScreenToRay(Vector2 point) const;        // pixels from the lower left
    Vector3 ScreenToWorld(Vector3 point) const;  // z: distance from the camera
    Vector3 WorldToScreen(Vector3 point) const;  // z as above
    Matrix View() const;
    Matrix Projection() const;
    void Render();  // now, besides the once a frame that it does by itself
};

// Draws something at its object's place. Cameras draw lower queues first, then lower orders, then what is
// farther away.
class Renderer : public Component, public Listed<Renderer> {
public:
    int order = 0;
    bool drawnByAnother = false;  // cameras leave it alone: a canvas, say, draws it in its own turn

    virtual void Draw(const Camera& camera) = 0;  // calls Graphics::DrawNow
    virtual Bounds GetBounds() const = 0;         // in the world
    virtual int Queue() const { return 3000; }
    virtual bool IsOverlay() const {
        return false;
    }  // drawn after all cameras, in screen pixels from the lower left
};

namespace Graphics {
// For this frame, by every camera that sees the layer.
void Draw(std::shared_ptr<Mesh> mesh, const Matrix& place, std::shared_ptr<Material> material, int layer = 0);

// At once, over what is there already. Only inside Renderer::Draw.
void DrawNow(const Mesh& mesh, const Matrix& place, const Material& material);

Vector2 ScreenSize();                   // 1280 by 720 until a window says otherwise
std::shared_ptr<Texture> Screenshot();  // the last whole frame
}  // namespace Graphics

class MeshRenderer : public Renderer {
public:
    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;  // shared with others until OwnMaterial is asked for

    std::shared_ptr<Material> OwnMaterial();
    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override;
    int Queue() const override;

private:
    bool ownsMaterial = false;
};

class SpriteRenderer : public Renderer {
public:
    std::shared_ptr<Sprite> sprite;
    std::shared_ptr<Material> material;  // none: the plain one
    Color color = Color::White;
    bool flipX = false, flipY = false;
    Masking masking = Masking::None;

    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override;
};

// Lets masked things show inside or outside the painted part of a sprite. It is not seen itself.
class SpriteMask : public Component, public Listed<SpriteMask> {
public:
    std::shared_ptr<Sprite> sprite;
};
