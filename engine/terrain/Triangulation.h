#pragma once

#include <array>
#include <vector>

#include "engine/core/Maths.h"

using Outline = std::vector<Vector2>;     // closed
using Triangle = std::array<Vector2, 3>;  // anticlockwise

struct Fineness {
    float tolerance = 0;    // the triangles may miss the outlines by so much, and are fewer for it
    float leastAngle = 25;  // reached by adding points, except near the shape's sharp corners and short sides
};

// Delaunay triangles over what the outlines enclose, the same in every run; one within another is a hole.
// Outlines may run either way round; those that cross or touch raise an Error. For the main thread only.
std::vector<Triangle> Triangulate(const std::vector<Outline>& outlines, Fineness fineness = {});
