#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/data/Resource.h"

// Triangles. The lists may be edited every frame; call Changed afterwards.
class Mesh : public Resource {
public:
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;         // none, or one a vertex
    std::vector<Color32> colors;      // none (all white), or one a vertex
    std::vector<uint32_t> triangles;  // three a triangle, either way round

    void Changed() {
        changed = true;
        bounds.reset();
    }
    void Clear();
    std::shared_ptr<Mesh> Copy() const;
    Bounds GetBounds() const;
    const Bounds& KnownBounds() const;  // the same, worked out once after each Changed

    static std::shared_ptr<Mesh> Quad(Vector2 size = {1, 1});  // centred, facing back along Z

    // The lists as they are now, for a pass to keep: the same snapshot for as long as they stay the same.
    struct Snapshot;
    std::shared_ptr<const Snapshot> TakeSnapshot() const;

private:
    mutable bool changed = true;
    mutable std::optional<Bounds> bounds;
    mutable std::shared_ptr<const Snapshot> snapshot;
};
