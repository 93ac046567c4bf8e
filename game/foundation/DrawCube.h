#pragma once

#include "engine/core/Maths.h"

class Transform;

// Lines in the level that show a developer something for some seconds.
namespace DrawCube {
void DrawLine(Vector3 start, Vector3 end, Color color, float duration);
// The edges of a box that is given in the transform's space.
void DebugDrawCube(Vector3 center, Vector3 extents, const Transform& transform, Color color, float time);
}  // namespace DrawCube
