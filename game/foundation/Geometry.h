#pragma once

#include <optional>
#include <span>

#include "engine/core/SceneObject.h"

// Distances, angles and crossings that behaviours ask about. Angles are in degrees.
namespace Quenlo::Maths {
struct FloatRange {
    float MinVal = 0, MaxVal = 0;
    float Random() const;  // both ends included
};
struct LineSegment {
    Vector2 start, end;
};

// How far its active colliders reach from its own place, at most.
float GetRadiusOfHierarchy(const SceneObject& root);
float MaxComponent(Vector3 vector);                 // the one farthest from 0, with its sign
Vector3 Sign(Vector3 vector);                       // 0 counts as positive
float RoundToNearest(float value, float rounding);  // a multiple of it; halves go away from 0

Vector3 RandomVector(float min, float max);
Vector3 RandomDirection(float minLength, float maxLength);

// Positive for a turn to the right, seen from above.
float GetAngleSignBetween(Vector3 from, Vector3 to, Vector3 up = {0, 1, 0});
float SignedAngle(Vector3 from, Vector3 to, Vector3 up = {0, 1, 0});

// Of two objects or components; the first when they are equally near.
template <class T>
Ref<T> Nearest(Ref<T> first, Ref<T> second, Vector3 point) {
    auto away = [point](const T& one) { return (one.transform.Position() - point).SquaredLength(); };
    return away(*second) < away(*first) ? second : first;
}

// Touching at an end counts; parallel ones never cross.
std::optional<Vector2> CalcLineSegmentIntersection(const LineSegment& segment, const LineSegment& other);
// With the first of the others that it crosses.
std::optional<Vector2> CalcLineSegmentIntersection(const LineSegment& segment,
                                                   std::span<const LineSegment> others);
}  // namespace Quenlo::Maths

namespace Quenlo::Utils {
// A point, or where something is in the world.
struct Place {
    Place(Vector3 point) : point(point) {}
    Place(const Transform& transform) : point(transform.Position()) {}
    Place(const SceneObject& object) : Place(object.transform) {}
    Vector3 point;
};
bool IsWithinRange(Place a, Place b, float distance);     // nearer than that
bool IsWithinRangeNoY(Place a, Place b, float distance);  // whatever their heights
}  // namespace Quenlo::Utils
