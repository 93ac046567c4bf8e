#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/core/Maths.h"

// Which finger draws on a surface. A stroke belongs to the finger that began it there until that one lifts;
// the others draw nothing, neither now nor later. A palm may touch the surface before the finger does, or
// just after: so of several that lie there the first to move gets the stroke, and until then the last one.
class DrawingFinger {
public:
    using Surface = std::function<bool(Vector2 screenPoint)>;
    void Follow(const Surface& isOnSurface);  // once a frame, before anything is asked

    int Finger() const { return finger; }   // the latest
    bool IsDown() const { return isDown; }  // false in the frame in which it lifts
    // In this frame. What was drawn of a stroke that has not ended was a palm's, and goes.
    bool BeginsStroke() const { return beginsStroke; }
    const std::vector<Vector2>& Places() const { return places; }  // of the stroke, since the frame before
    Vector2 Position() const { return position; }

private:
    bool HasLifted() const;
    void Choose();
    void Begin(int who, Vector2 place);

    int finger = 0;
    std::map<int, Vector2> landed;   // just now, and may begin
    std::map<int, Vector2> resting;  // where they landed; none once one of them has moved
    std::vector<Vector2> places;
    Vector2 position;
    bool isDown = false, beginsStroke = false;
};
