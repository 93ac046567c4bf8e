#pragma once

#include <memory>
#include <vector>

#include "engine/core/Maths.h"
#include "game/drawing/LineData.h"

class Line;
class Mesh;

struct LineSegment {
    std::shared_ptr<Line> parentLine;  // may be none
    Vector3 point1, point2;
};

// Flat geometry of strokes, in the plane of x and y, or of x and z where a flag asks for it.
class DrawingUtilities {
public:
    using Lines = std::vector<std::shared_ptr<Line>>;

    static float AngleBetweenPoints(Vector2 point1, Vector2 point2);  // radians
    static float AngleBetweenPoints(Vector3 point1, Vector3 point2) {
        return AngleBetweenPoints(point1.XY(), point2.XY());
    }
    // Whether a stroke runs on so straight that its middle point can go; the tolerance is in degrees.
    static bool ShouldMergeOnLine(Vector3 pointMin, Vector3 pointMid, Vector3 pointMax, float tolerance);
    static std::vector<Vector3> Simplify(const std::vector<Vector3>& points);
    static LineData SimplifyLineData(LineData lineData);

    static float DistanceSquared(Vector3 point1, Vector3 point2) { return (point1 - point2).SquaredLength(); }
    static Vector3 RotateAround(Vector3 point, Vector3 pivot, Quaternion turn) {
        return pivot + turn * (point - pivot);
    }

    static Rect MergeRectangle(const Rect& rectangle1, const Rect& rectangle2);
    // Until no two overlap; touching is not overlapping, and equal ones stay apart.
    static std::vector<Rect> MergeRectangles(std::vector<Rect> rectangles);
    static bool RectangleOverlapLineSegment(const Rect& rectangle, Vector2 point1, Vector2 point2);

    // Parallel segments never cross; touching at an end counts.
    static bool SegmentIntersect2D(const LineSegment& segment1, const LineSegment& segment2,
                                   Vector3& intersection, bool useZ);
    static bool SegmentIntersect2D(const LineSegment& segment1, const LineSegment& segment2, bool useZ);
    // A line may cross itself.
    static std::vector<Vector3> FindIntersectionPoints2D(const Lines& lines, bool useZ);
    static std::vector<Vector3> FindIntersectionPoints2D(const Line& line1, const Line& line2, bool useZ);
    static bool Intesects2d(const Line& line1, const Line& line2, bool useZ);
    static bool Near(const Line& a, const Line& b, float distance);  // any two of their points, in space

    static int SortVector3(Vector3 a, Vector3 b);  // by x, then from the top down
    // Begins and ends with the leftmost point. Up to three points only get sorted.
    static std::vector<Vector3> ConvexHull2d(std::vector<Vector3> hullNodes, bool useY);
    static std::shared_ptr<Mesh> MeshFromPoints(Vector3 center, const std::vector<Vector3>& points,
                                                Vector3 offset);
};
