#pragma once

#include "engine/core/Layers.h"
#include "engine/input/DrawingFinger.h"

class Camera;
class SceneObject;

// The finger that draws on a sheet, a quad that a camera looks at. Places are shares of the sheet from its
// lower left. They go on beyond its edges: a stroke may leave the sheet and come back. None begins while
// something covers the sheet, nor with the tap that closes it.
class SheetFinger {
public:
    void Follow(const SceneObject& sheet, const Camera& camera, LayerMask layers);  // once a frame

    bool IsDown() const { return finger.IsDown(); }
    bool BeginsStroke() const { return finger.BeginsStroke(); }
    const std::vector<Vector2>& Places() const { return places; }  // since the frame before
    Vector2 Position() const { return position; }

private:
    DrawingFinger finger;
    std::vector<Vector2> places;
    Vector2 position;
    bool wasCovered = false;
};
