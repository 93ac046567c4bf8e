/*
 * Plane geometry for strokes: simplifying them, merging rectangles, finding where lines cross, and
 * building hulls and fan meshes. Points have three coordinates, but the crossing and hull tests
 * use x and either y or z, which Flat() picks. Crossing() tests two segments and ForEachCrossing()
 * runs it over two lines, while the public functions on lines decide through their visitor what to
 * collect and when to stop. ConvexHull2d() sorts and splits the points, then lets HullChain() trim
 * each side. Nothing is kept between calls.
 */
#include "game/drawing/DrawingUtilities.h"

#include "engine/render/Mesh.h"
#include "game/drawing/Line.h"

static constexpr float SIMPLIFY_DEGREES = 2;

namespace {
// A point in the plane that a test works in.
Vector2 Flat(Vector3 point, bool useZ) { return {point.x, useZ ? point.z : point.y}; }

bool IntervalsTouch(float a1, float a2, float b1, float b2) {
    // Intervals that merely touch count, so segments meeting end to end can still be found to
    // cross.
    return std::max(a1, a2) >= std::min(b1, b2) && std::max(b1, b2) >= std::min(a1, a2);
}

// How far along the first segment the two cross, or nothing.
std::optional<float> Crossing(const LineSegment& segment1, const LineSegment& segment2, bool useZ) {
    Vector2 p1 = Flat(segment1.point1, useZ), p2 = Flat(segment1.point2, useZ);
    Vector2 p3 = Flat(segment2.point1, useZ), p4 = Flat(segment2.point2, useZ);
    // Rules out segments whose boxes lie apart before the division is needed.
    if (!IntervalsTouch(p1.x, p2.x, p3.x, p4.x) || !IntervalsTouch(p1.y, p2.y, p3.y, p4.y)) return {};
    Vector2 a = p2 - p1, b = p3 - p4, c = p1 - p3;
    float f = a.y * b.x - a.x * b.y;
    // Zero for parallel segments and for those without length, so two that lie on top of each
    // other give no crossing.
    if (f == 0) return {};
    // Shares along each segment, both from 0 to 1 if they cross. For (0,0)-(4,0) and (1,-1)-(1,1),
    // f is 8, first is 2 / 8 = 0.25 and second is 4 / 8 = 0.5, which is the point (1, 0).
    float first = (b.y * c.x - b.x * c.y) / f, second = (a.x * c.y - a.y * c.x) / f;
    if (first < 0 || first > 1 || second < 0 || second > 1) return {};
    return first;
}

// Only the two tested coordinates are interpolated; the third stays that of the segment's first
// point.
Vector3 CrossingPoint(const LineSegment& segment, float share, bool useZ) {
    Vector3 along = (segment.point2 - segment.point1) * share, point = segment.point1;
    point.x += along.x;
    (useZ ? point.z : point.y) += useZ ? along.z : along.y;
    return point;
}

bool ShareAnEnd(const LineSegment& a, const LineSegment& b) {
    return a.point1 == b.point1 || a.point1 == b.point2 || a.point2 == b.point1 || a.point2 == b.point2;
}

// Calls visit(segment of a, segment of b, share along the first) at every crossing until it gives false.
template <class F>
bool ForEachCrossing(const Line& a, const Line& b, bool useZ, const F& visit) {
    auto &first = a.abstractPoints, &second = b.abstractPoints;
    for (size_t k = 0; k + 1 < first.size(); k++) {
        LineSegment one{{}, first[k], first[k + 1]};
        // For a line against itself, starting after k tests each pair once and no segment with
        // itself.
        for (size_t m = &a == &b ? k + 1 : 0; m + 1 < second.size(); m++) {
            LineSegment other{{}, second[m], second[m + 1]};
            if (auto share = Crossing(one, other, useZ))
                if (!visit(one, other, *share)) return false;
        }
    }
    return true;
}

// The points of one side of the hull from left to right; the sign says which side.
std::vector<Vector3> HullChain(Vector3 left, const std::vector<Vector3>& group, bool useZ, float sign) {
    // Expects the group sorted from left to right and ending with the rightmost point.
    std::vector<Vector3> chain{left};
    for (Vector3 point : group) {
        chain.push_back(point);
        while (chain.size() > 2) {
            Vector2 p = Flat(chain[chain.size() - 3], useZ), q = Flat(chain[chain.size() - 2], useZ),
                    s = Flat(point, useZ);
            // The middle one of the last three points stays only if the chain bends outwards
            // there: downwards for sign 1, upwards for -1. Points on a straight line are dropped
            // too. After a removal the loop looks again, since the point before may now be inside.
            if (sign * ((s.y - q.y) * (p.x - q.x) - (s.x - q.x) * (p.y - q.y)) < 0) break;
            chain.erase(chain.end() - 2);
        }
    }
    return chain;
}
}  // namespace

float DrawingUtilities::AngleBetweenPoints(Vector2 point1, Vector2 point2) {
    return std::atan2(point2.y - point1.y, point2.x - point1.x);
}

bool DrawingUtilities::ShouldMergeOnLine(Vector3 pointMin, Vector3 pointMid, Vector3 pointMax,
                                         float tolerance) {
    // Compares the direction of the last piece with that of the whole. From (0,0) over (10,0) to
    // (20,0.1) they differ by about 0.3 degrees, which merges at a tolerance of 2; ending at
    // (20,2) gives about 5.6, which does not.
    float turn = AngleBetweenPoints(pointMid, pointMax) - AngleBetweenPoints(pointMin, pointMax);
    return std::abs(turn) < tolerance * DEGREES_TO_RADIANS;
}

// Each point is checked against the points kept so far, not its neighbours in the input. A merge
// moves the last kept point onward, so the stroke's first and last points survive.
std::vector<Vector3> DrawingUtilities::Simplify(const std::vector<Vector3>& points) {
    std::vector<Vector3> kept;
    for (Vector3 point : points) {
        size_t count = kept.size();
        if (count >= 2 && ShouldMergeOnLine(kept[count - 2], kept[count - 1], point, SIMPLIFY_DEGREES))
            kept.back() = point;
        else
            kept.push_back(point);
    }
    return kept;
}

LineData DrawingUtilities::SimplifyLineData(LineData lineData) {
    std::vector<Vector3> points;
    for (auto& point : lineData.points) points.push_back({point.x, point.y, point.z});
    lineData.points.clear();
    for (Vector3 point : Simplify(points)) lineData.points.push_back(Vector3Data(point));
    lineData.simplified = true;
    return lineData;
}

Rect DrawingUtilities::MergeRectangle(const Rect& a, const Rect& b) {
    Vector2 min{std::min(a.x, b.x), std::min(a.y, b.y)};
    Vector2 max{std::max(a.x + a.width, b.x + b.width), std::max(a.y + a.height, b.y + b.height)};
    return Rect::FromCorners(min, max);
}

std::vector<Rect> DrawingUtilities::MergeRectangles(std::vector<Rect> rectangles) {
    // Repeated until a pass merges nothing, because a rectangle that has grown may now reach one
    // it missed before.
    bool merged = true;
    while (merged) {
        merged = false;
        for (size_t i = 0; i < rectangles.size(); i++) {
            for (size_t j = 0; j < rectangles.size();) {
                Rect other = rectangles[j];
                // The rectangle recognises itself by value, so exact copies are not merged with
                // one another either.
                if (other == rectangles[i] || !other.Overlaps(rectangles[i])) {
                    j++;
                    continue;
                }
                rectangles[i] = MergeRectangle(rectangles[i], other);
                rectangles.erase(rectangles.begin() + j);
                // Erasing an earlier entry moves the grown rectangle down one place, so i follows
                // it. j stays, as the next candidate has slid into its place.
                if (j < i) i--;
                merged = true;
            }
        }
    }
    return rectangles;
}

bool DrawingUtilities::RectangleOverlapLineSegment(const Rect& rectangle, Vector2 p1, Vector2 p2) {
    Vector2 min = rectangle.Min(), max = rectangle.Max();
    if ((p1.x > max.x && p2.x > max.x) || (p1.x < min.x && p2.x < min.x)) return false;
    if ((p1.y > max.y && p2.y > max.y) || (p1.y < min.y && p2.y < min.y)) return false;
    // Zero on the segment's line, with opposite signs on its two sides. For a rectangle from (0,0)
    // to (2,2) and the segment (0,5)-(5,0) the corners give 25, 15, 15 and 5: all on one side, so
    // no overlap, although the boxes do overlap.
    auto side = [&](float x, float y) {
        return (p2.y - p1.y) * x + (p1.x - p2.x) * y + (p1.y * p2.x - p1.x * p2.y);
    };
    float sides[] = {side(min.x, min.y), side(max.x, min.y), side(min.x, max.y), side(max.x, max.y)};
    auto all = [&](auto test) { return std::all_of(std::begin(sides), std::end(sides), test); };
    return !all([](float s) { return s > 0; }) && !all([](float s) { return s < 0; });
}

bool DrawingUtilities::SegmentIntersect2D(const LineSegment& segment1, const LineSegment& segment2,
                                          Vector3& intersection, bool useZ) {
    auto share = Crossing(segment1, segment2, useZ);
    // Without a crossing the caller's intersection keeps its value.
    if (share) intersection = CrossingPoint(segment1, *share, useZ);
    return share.has_value();
}

bool DrawingUtilities::SegmentIntersect2D(const LineSegment& segment1, const LineSegment& segment2,
                                          bool useZ) {
    return Crossing(segment1, segment2, useZ).has_value();
}

std::vector<Vector3> DrawingUtilities::FindIntersectionPoints2D(const Lines& lines, bool useZ) {
    std::vector<Vector3> points;
    for (size_t i = 0; i < lines.size(); i++)
        for (size_t j = i; j < lines.size(); j++) {
            // Starting j at i tests each line against itself as well, and that case needs no look
            // at the bounds.
            if (i != j && !lines[i]->meshBounds2d.Overlaps(lines[j]->meshBounds2d)) continue;
            ForEachCrossing(*lines[i], *lines[j], useZ, [&](auto& one, auto& other, float share) {
                // Neighbouring segments of one line always meet at their joint, which is no
                // crossing. Between different lines a shared end does count.
                if (i != j || !ShareAnEnd(one, other)) points.push_back(CrossingPoint(one, share, useZ));
                return true;
            });
        }
    return points;
}

std::vector<Vector3> DrawingUtilities::FindIntersectionPoints2D(const Line& line1, const Line& line2,
                                                                bool useZ) {
    std::vector<Vector3> points;
    // Unlike the search through many lines, this one skips no bounds and no shared ends.
    ForEachCrossing(line1, line2, useZ, [&](auto& one, auto&, float share) {
        points.push_back(CrossingPoint(one, share, useZ));
        return true;
    });
    return points;
}

bool DrawingUtilities::Intesects2d(const Line& line1, const Line& line2, bool useZ) {
    return line1.meshBounds2d.Overlaps(line2.meshBounds2d) &&
           !ForEachCrossing(line1, line2, useZ, [](auto&, auto&, float) { return false; });
}

// Measures between points, not between the segments joining them. A line without points is near
// nothing.
bool DrawingUtilities::Near(const Line& a, const Line& b, float distance) {
    // From the end of one and the start of the other: that is where the lines of one stroke meet.
    for (auto p = a.abstractPoints.rbegin(); p != a.abstractPoints.rend(); ++p)
        for (Vector3 q : b.abstractPoints)
            if (DistanceSquared(*p, q) <= distance * distance) return true;
    return false;
}

int DrawingUtilities::SortVector3(Vector3 a, Vector3 b) {
    // Left to right, and at the same x the higher y first: (1, 5) comes before (1, 2).
    if (a.x != b.x) return a.x > b.x ? 1 : -1;
    if (a.y == b.y) return 0;
    return a.y < b.y ? 1 : -1;
}

std::vector<Vector3> DrawingUtilities::ConvexHull2d(std::vector<Vector3> nodes, bool useY) {
    std::stable_sort(nodes.begin(), nodes.end(), [](Vector3 a, Vector3 b) { return SortVector3(a, b) < 0; });
    // Up to three points come back merely sorted.
    if (nodes.size() <= 3) return nodes;
    Vector3 left = nodes.front(), right = nodes.back();
    Vector2 l = Flat(left, !useY), r = Flat(right, !useY);
    std::vector<Vector3> first, second;
    for (size_t i = 1; i + 1 < nodes.size(); i++) {
        Vector2 p = Flat(nodes[i], !useY);
        (Cross(l - p, r - p) < 0 ? first : second).push_back(nodes[i]);
    }
    // Both sides end at the rightmost point, so that each chain is also trimmed against it.
    first.push_back(right);
    second.push_back(right);
    std::vector<Vector3> there = HullChain(left, first, !useY, 1), back = HullChain(left, second, !useY, -1);
    // The upper side runs to the right and the lower one back, leaving out the right end that is
    // already there. The leftmost point thus stands at both ends: a unit square gives (0,1),
    // (1,1), (1,0), (0,0), (0,1).
    back.insert(back.end(), there.rbegin() + 1, there.rend());
    return back;
}

std::shared_ptr<Mesh> DrawingUtilities::MeshFromPoints(Vector3 center, const std::vector<Vector3>& points,
                                                       Vector3 offset) {
    auto mesh = std::make_shared<Mesh>();
    mesh->vertices.push_back(center + offset);
    for (Vector3 point : points) mesh->vertices.push_back(point + offset);
    uint32_t count = uint32_t(points.size());
    // Vertex 0 is the centre, so the points count from 1 and the last triangle wraps round to 1.
    // Four points give (0,1,2), (0,2,3), (0,3,4) and (0,4,1).
    for (uint32_t i = 1; i <= count; i++)
        mesh->triangles.insert(mesh->triangles.end(), {0, i, i == count ? 1 : i + 1});
    return mesh;
}
