#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"

// Triangles in the space of a rectangle, in runs that share a texture.
class Sketch {
public:
    struct Corner {
        Vector2 place, uv;
        Color32 color;
    };
    struct Run {
        std::shared_ptr<Texture> texture;
        std::shared_ptr<Material> material;  // none: the usual one
        std::vector<Corner> corners;
        std::vector<uint32_t> triangles;
    };

    std::optional<Vector2> sharpFrom;  // on a whole pixel, everything is sharp: letters

    void Clear() { runs.clear(), sharpFrom.reset(); }
    void Quad(Rect place, Rect uv, Color32 color, const std::shared_ptr<Texture>& texture,
              const std::shared_ptr<Material>& material = {});
    const std::vector<Run>& Runs() const { return runs; }

private:
    std::vector<Run> runs;
};
