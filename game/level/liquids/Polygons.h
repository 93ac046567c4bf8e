#pragma once

#include <array>
#include <vector>

#include "game/foundation/SceneRecords.h"

// Cutting flat shapes into pieces. Outlines may run either way round, and must not cross.
namespace Polygons {
using Corners = std::vector<Vector2>;
using Triangles = std::vector<std::array<Vector2, 3>>;

// Delaunay triangles that keep to the outlines. Points are added until no angle is below the least, except in
// the shape's own sharp corners.
Triangles Triangulate(const WallData::Polygon& polygon, float leastDegrees = 25);

std::vector<Corners> ConvexPieces(Corners outline);
}  // namespace Polygons
