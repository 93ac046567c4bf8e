#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/render/Graphics.h"
#include "engine/render/Listed.h"

class Camera;

// Draws something at its object's place. Cameras draw lower queues first, then lower orders, then what is
// farther away.
class Renderer : public Component, public Listed<Renderer> {
public:
    int order = 0;
    bool drawnByAnother = false;  // cameras leave it alone: a canvas, say, draws it in its own turn

    virtual void Draw(const Camera& camera) = 0;  // calls Graphics::DrawNow
    virtual Bounds GetBounds() const = 0;         // in the world
    virtual int Queue() const { return 3000; }
    // Drawn after all cameras, in screen pixels from the lower left.
    virtual bool IsOverlay() const { return false; }
};

// Shows a mesh.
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

// Shows a sprite.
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
