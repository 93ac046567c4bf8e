#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

// Shows meshes that are handed over anew every frame. Below a canvas they lie where their object lies among
// its siblings; anywhere else they are drawn like all others.
class FrameMeshes : public Renderer {
public:
    static void Show(SceneObject& object, std::shared_ptr<Mesh> mesh, const Matrix& place,
                     std::shared_ptr<Material> material);

    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override { return {transform.Position(), {}}; }

private:
    struct Shown {
        std::shared_ptr<Mesh> mesh;
        Matrix place;
        std::shared_ptr<Material> material;
    };
    std::vector<Shown> shown;
    int frame = 0;  // that they are for
};
