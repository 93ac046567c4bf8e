#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Mesh;

// Something that shapes the ways for as long as it is active and enabled. It follows its object; after
// changing a field in play, switch it off and on.
class NavigationShape : public Component {
public:
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

    virtual Bounds LocalBounds() const = 0;
};

// Ground to walk on: a bridge that is let down, a raft, or a terrain's mesh. It joins other floors where it
// overlaps them and is at most a unit higher or lower.
//   "NavigationFloor": { "size": [24, 10] }
class NavigationFloor : public NavigationShape {
public:
    Vector2 size{8, 8};          // along X and Z, around the object
    std::shared_ptr<Mesh> mesh;  // in place of that rectangle

    Bounds LocalBounds() const override;
};

// A box that paths go around: a boulder, a gate. It stops no body; that takes a collider.
//   "NavigationObstacle": { "size": [10, 8, 10] }
class NavigationObstacle : public NavigationShape {
public:
    Vector3 size{8, 8, 8};
    Vector3 center;

    Bounds LocalBounds() const override { return {center, size / 2}; }
};
