#pragma once

#include <optional>
#include <vector>

#include "engine/core/Maths.h"

struct NavigationPath {
    std::vector<Vector3> corners;  // on the ground; the first is the start
    bool complete = false;         // it ends where it was asked to, not only as near as one can get

    bool Found() const { return !corners.empty(); }
};

// Where one can walk: on every NavigationFloor, such as a terrain's, and around every NavigationObstacle.
//
//   NavigationPath path = Navigation::FindPath(transform.Position(), tapped);
//   if (!path.Found()) edge = Navigation::ClosestEdge(tapped);
//
// Answers see what was just switched or moved. Nobody is steered: a walker follows the corners by itself.
// A point may float above its ground, as a body's middle does, and lie a little beside the way.
namespace Navigation {
constexpr float CLEARANCE = 2;  // ways keep this far from walls, water and obstacles, whoever walks them

// Not found when one of the two is off the ways. To a place that is cut off it leads as near as it can.
NavigationPath FindPath(Vector3 from, Vector3 to);

bool IsOnMesh(Vector3 point);  // a path can start there
std::optional<Vector3> NearestPoint(Vector3 point, float within);
std::optional<Vector3> ClosestEdge(Vector3 point);  // of the ways, from inside or from outside
}  // namespace Navigation
