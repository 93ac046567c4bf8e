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
    bool alwaysDrawn = false;  // also when its bounds are out of sight: for a shader that places the vertices

    // Told after a frame's drawing when it has come into the sight of any camera, or left that of all.
    Stream<bool> VisibilityChanged();

    // While it lies below the renderer that it was handed to, cameras leave it alone: a canvas draws it in
    // its turn.
    void HandOverTo(Renderer& above) { drawnBy = &above; }
    bool IsDrawnByAnother() const { return drawnBy && IsBelow(*drawnBy); }
    bool IsBelow(const Renderer& other) const;

    virtual void Draw(const Camera& camera) = 0;  // calls Graphics::DrawNow
    virtual Bounds GetBounds() const = 0;         // in the world; without extent: not known, so always drawn
    virtual int Queue() const { return 3000; }
    // Drawn after all cameras, in screen pixels from the lower left.
    virtual bool IsOverlay() const { return false; }

private:
    friend class Stage;
    void SetVisible(bool visible);

    Ref<Renderer> drawnBy;
    std::unique_ptr<Subject<bool>> visibility;  // once somebody asks
    bool visible = false;
};

// Sorts the renderers below it as one thing at its own place, and among themselves as usual: no tree comes
// between a creature and its legs. Of several above each other, the topmost counts.
class SortingGroup : public Component, public Listed<SortingGroup> {
public:
    int order = 0;
    // Sorted as if so much farther away: a large figure does not hide what is close behind it.
    float setBack = 0;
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
    std::shared_ptr<Material> own;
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
    int Queue() const override;

private:
    Matrix Place() const;
};

// Lets masked things show inside or outside the painted part of a sprite. It is not seen itself.
class SpriteMask : public Component, public Listed<SpriteMask> {
public:
    std::shared_ptr<Sprite> sprite;
};
