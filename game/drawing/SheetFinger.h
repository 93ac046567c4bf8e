#pragma once

#include "engine/core/Layers.h"
#include "engine/input/DrawingFinger.h"

class Camera;
class SceneObject;

// The finger that draws on a sheet, a quad that a camera looks at. Places are shares of the sheet from its
// lower left. They go on beyond its edges: a stroke may leave the sheet and come back. None begins while
// something covers the sheet. Just after the sheet has come into sight a tap is still meant for what was
// there before, and only a finger that moves draws.
class SheetFinger {
public:
    void Follow(const SceneObject& sheet, const Camera& camera, LayerMask layers);  // once a frame

    bool IsDown() const { return finger.IsDown() && !mayBeTap; }
    bool BeginsStroke() const { return beginsStroke; }
    const std::vector<Vector2>& Places() const { return places; }  // since the frame before
    Vector2 Position() const { return position; }

private:
    void FollowSight(bool isCovered);
    void HoldTapsBack();

    DrawingFinger finger;
    std::vector<Vector2> way;  // on the screen, since the frame before or since a possible tap began
    std::vector<Vector2> places;
    Vector2 position;
    float inSight = 0;  // seconds
    int lastFrame = 0;
    bool mayBeTap = false, beginsStroke = false;
};
