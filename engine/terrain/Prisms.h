#pragma once

#include <span>

#include "engine/core/SceneObject.h"
#include "engine/terrain/Triangulation.h"

class MeshCollider;
class Terrain;

// How triangles, in x and z, are raised into a volume.
struct Prisms {
    float height = 0;
    bool isConvex = false;  // the hull around them
    bool isTrigger = false;
    Ref<Terrain> ground;  // to stand on; none: at height 0

    Vector3 FootAt(Vector2 corner) const;
    Ref<MeshCollider> AddCollider(SceneObject& object, std::span<const Triangle> triangles) const;
};

// Of a liquid: so thin that whoever stands on a plank is dry.
constexpr float PATCH_HEIGHT = 0.1f;
