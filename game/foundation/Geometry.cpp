/*
 * Works out distances, angles, crossings and random vectors from its arguments alone, keeping no
 * state of its own. The signs of vectors and angles rest on one helper that gives 0 a positive
 * sign, and both range checks end in the same squared comparison.
 */
#include "game/foundation/Geometry.h"

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/physics/Collider.h"

REFLECT(Quenlo::Maths::FloatRange) {
    FIELD(MinVal);
    FIELD(MaxVal);
}

namespace Quenlo::Maths {

// The leading :: is needed, because inside this method plain Random means the method itself.
float FloatRange::Random() const { return ::Random::Range(MinVal, MaxVal); }

float GetRadiusOfHierarchy(const SceneObject& root) {
    float radius = 0;
    for (auto& collider : root.GetComponentsInChildren<Collider>()) {
        // Half the diagonal of the bounds is added to the distance: extents of (3, 4, 0) at a
        // distance of 10 give 15.
        float away = Distance(collider->transform.Position(), root.transform.Position());
        radius = std::max(radius, away + collider->GetBounds().extents.Length());
    }
    return radius;
}

float MaxComponent(Vector3 vector) {
    // Compares sizes but returns the value itself, so (1, -5, 3) gives -5.
    return std::ranges::max({vector.x, vector.y, vector.z}, {}, [](float value) { return std::abs(value); });
}

static float SignOf(float value) { return value < 0 ? -1.0f : 1.0f; }

Vector3 Sign(Vector3 vector) { return {SignOf(vector.x), SignOf(vector.y), SignOf(vector.z)}; }

// 7.4 with a rounding of 5 goes through 1.48 and 1 to 5. The rounding must not be 0, or the result
// is not a number.
float RoundToNearest(float value, float rounding) { return std::round(value / rounding) * rounding; }

Vector3 RandomVector(float min, float max) {
    return {Random::Range(min, max), Random::Range(min, max), Random::Range(min, max)};
}

Vector3 RandomDirection(float minLength, float maxLength) {
    Vector3 direction = RandomVector(-1, 1).Normalized();
    return direction * Random::Range(minLength, maxLength);
}

float GetAngleSignBetween(Vector3 from, Vector3 to, Vector3 up) { return SignOf(Dot(Cross(from, to), up)); }

float SignedAngle(Vector3 from, Vector3 to, Vector3 up) {
    return Angle(from, to) * GetAngleSignBetween(from, to, up);
}

std::optional<Vector2> CalcLineSegmentIntersection(const LineSegment& segment, const LineSegment& other) {
    Vector2 along = segment.end - segment.start, alongOther = other.end - other.start;
    // Zero for parallel directions or a segment without length, so leaving here also avoids
    // dividing by zero. For (0,0)-(4,0) and (1,-1)-(1,1), turn is 8 and the shares are 0.25 and
    // 0.5, which gives the point (1, 0).
    float turn = Cross(along, alongOther);
    if (turn == 0) return {};
    Vector2 apart = segment.start - other.start;
    float share = Cross(alongOther, apart) / turn, shareOfOther = Cross(along, apart) / turn;
    if (share < 0 || share > 1 || shareOfOther < 0 || shareOfOther > 1) return {};
    return segment.start + along * share;
}

std::optional<Vector2> CalcLineSegmentIntersection(const LineSegment& segment,
                                                   std::span<const LineSegment> others) {
    // Order in the list decides, not nearness to the start of the segment.
    for (auto& other : others)
        if (auto crossing = CalcLineSegmentIntersection(segment, other)) return crossing;
    return {};
}

}  // namespace Quenlo::Maths

namespace Quenlo::Utils {

bool IsWithinRange(Place a, Place b, float distance) {
    return (a.point - b.point).SquaredLength() < distance * distance;
}

bool IsWithinRangeNoY(Place a, Place b, float distance) {
    a.point.y = b.point.y;
    return IsWithinRange(a, b, distance);
}

}  // namespace Quenlo::Utils
