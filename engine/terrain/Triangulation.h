#pragma once

#include <array>
#include <vector>

#include "engine/core/Maths.h"

using Outline = std::vector<Vector2>;     // closed
using Triangle = std::array<Vector2, 3>;  // anticlockwise

// Delaunay triangles over what the outlines enclose; one within another is a hole. Points are added until no
// angle is below 25 degrees, except near the shape's own sharp corners and shortest sides. With a tolerance,
// the triangles may miss the outlines by that much, and are fewer for it.
// Outlines may run either way round; crossing ones raise an Error. For the main thread only.
std::vector<Triangle> Triangulate(const std::vector<Outline>& outlines, float tolerance = 0);
