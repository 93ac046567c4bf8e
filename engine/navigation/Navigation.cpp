/*
 * Finds ways and ground on the navigation mesh with Detour. Each question fetches a query for its
 * points from NavigationMesh and, as a rule, first brings them down to a Spot, a polygon with a
 * point on it. A path then goes from polygons to corners, and needless corners are dropped.
 * Polygon 0 means throughout that nothing was found.
 */
#include "engine/navigation/Navigation.h"

#include <recastnavigation/DetourNavMeshQuery.h>

#include <cfloat>

#include "engine/navigation/NavigationMesh.h"

namespace {
const dtQueryFilter EVERY_POLYGON;
// These size arrays on the stack. A way through more polygons or corners is cut short, and
// FindPath then does not call it complete.
constexpr int MOST_POLYGONS = 1024, MOST_CORNERS = 256;

// How far from a point its ground is looked for.
constexpr float BESIDE = Navigation::CLEARANCE + 2, ABOVE = 2, BELOW = 12;
constexpr float FARTHEST_EDGE = 200;

struct Spot {
    dtPolyRef polygon = 0;  // none: nothing was found
    Vector3 point;
};

// Leaves out the height, which is y.
float DistanceAside(Vector3 a, Vector3 b) { return Vector2{a.x - b.x, a.z - b.z}.Length(); }

// Detour's own search measures in space, and would lift a floating body onto the ledge beside it. This one
// takes what is least aside, and only among equals what is nearest in height.
class ColumnSearch : public dtPolyQuery {
public:
    ColumnSearch(const dtNavMeshQuery& query, Vector3 from) : query(query), from(from) {}

    Spot best;

    void process(const dtMeshTile*, dtPoly**, dtPolyRef* polygons, int count) override {
        for (int i = 0; i < count; i++) {
            Vector3 point;
            // Detour writes three floats from &point.x on, so Vector3 must hold x, y and z in a
            // row and nothing between them.
            query.closestPointOnPoly(polygons[i], &from.x, &point.x, nullptr);
            // Height weighs a hundredth: ground 3 below costs 0.03 and wins over ground 0.5 aside
            // at the same height, which costs 0.5.
            float cost = DistanceAside(point, from) + 0.01f * std::abs(point.y - from.y);
            if (cost >= leastCost) continue;
            leastCost = cost;
            best = {polygons[i], point};
        }
    }

private:
    const dtNavMeshQuery& query;
    Vector3 from;
    float leastCost = FLT_MAX;
};

Spot GroundAt(const dtNavMeshQuery& query, Vector3 point, float beside = BESIDE) {
    // The box is given by its middle and half its size. For a point at height 10 the middle is at
    // 5 and the half height 7, so it spans from -2 to 12: 12 below the point and 2 above.
    Vector3 middle = point + Vector3{0, (ABOVE - BELOW) / 2, 0}, reach{beside, (ABOVE + BELOW) / 2, beside};
    ColumnSearch search(query, point);
    query.queryPolygons(&middle.x, &reach.x, &EVERY_POLYGON, &search);
    // The box also touches polygons whose nearest point lies farther off, so the distance is
    // checked again. If nothing was found, best still has polygon 0 and both branches mean none.
    return DistanceAside(search.best.point, point) <= beside ? search.best : Spot();
}

// Detour's ray knows no heights: it would pass under a ledge.
bool LeadsStraight(const dtNavMeshQuery& query, const Spot& from, Vector3 to) {
    dtRaycastHit hit{};
    query.raycast(from.polygon, &from.point.x, &to.x, &EVERY_POLYGON, 0, &hit);
    // Detour gives a t below 1 when a wall stops the ray, and a huge one when it gets to the end.
    return hit.t >= 1 && std::abs(from.point.y - to.y) < ABOVE;
}

// Detour may bend a path around the point where four tiles meet, in the middle of a meadow.
bool IsTileCorner(Vector3 point) {
    auto isOnBorder = [](float place) {
        // The remainder is the signed distance to the nearest multiple of the side: with a side of
        // 32, 63.995 gives -0.005, hence the abs.
        return std::abs(std::remainder(place, NavigationTile::SIDE)) < 0.01f;
    };
    return isOnBorder(point.x) && isOnBorder(point.z);
}

std::vector<Vector3> CornersAlong(const dtNavMeshQuery& query, std::span<const dtPolyRef> polygons,
                                  Vector3 from, Vector3 to) {
    float numbers[MOST_CORNERS * 3];
    // The polygon entered at each corner, from which LeadsStraight can start its ray.
    dtPolyRef entered[MOST_CORNERS];
    int count = 0;
    query.findStraightPath(&from.x, &to.x, polygons.data(), int(polygons.size()), numbers, nullptr, entered,
                           &count, MOST_CORNERS);
    auto corner = [&](int i) { return Vector3{numbers[3 * i], numbers[3 * i + 1], numbers[3 * i + 2]}; };

    std::vector<Vector3> corners;
    corners.reserve(count);
    Spot last;
    for (int i = 0; i < count; i++) {
        bool isBend = i > 0 && i + 1 < count;
        // The test starts from the last corner kept, not the last one seen, so several in a row
        // can go. The first and last points are never bends, so they stay, and "last" is set
        // before it is first used.
        if (isBend && IsTileCorner(corner(i)) && LeadsStraight(query, last, corner(i + 1))) continue;
        last = {entered[i], corner(i)};
        corners.push_back(last.point);
    }
    return corners;
}
}  // namespace

NavigationPath Navigation::FindPath(Vector3 from, Vector3 to) {
    const dtNavMeshQuery& query = NavigationMesh::Get().Query(from, to);
    Spot start = GroundAt(query, from), goal = GroundAt(query, to);
    if (!start.polygon || !goal.polygon) return {};

    dtPolyRef polygons[MOST_POLYGONS];
    int count = 0;
    query.findPath(start.polygon, goal.polygon, &start.point.x, &goal.point.x, &EVERY_POLYGON, polygons,
                   &count, MOST_POLYGONS);
    if (count == 0) return {};
    Vector3 end = goal.point;
    // If the goal can't be reached, Detour gives the way to the polygon nearest to it. The path
    // then ends at that polygon's closest point to the goal.
    bool arrives = polygons[count - 1] == goal.polygon;
    if (!arrives) query.closestPointOnPoly(polygons[count - 1], &goal.point.x, &end.x, nullptr);

    NavigationPath path{CornersAlong(query, {polygons, size_t(count)}, start.point, end)};
    // Reaching the goal's polygon is not enough: the ground found may lie well aside of "to", and
    // the corners may have been cut short. So the last corner must be within 0.5 of it, height
    // aside.
    path.complete = arrives && path.Found() && DistanceAside(path.corners.back(), to) < 0.5f;
    return path;
}

bool Navigation::IsOnMesh(Vector3 point) {
    // Ground up to BESIDE aside still counts, so the point need not be exactly over the mesh.
    return GroundAt(NavigationMesh::Get().Query(point, point), point).polygon;
}

std::optional<Vector3> Navigation::NearestPoint(Vector3 point, float within) {
    Vector3 reach = Vector3::One * within;
    Spot nearest;
    NavigationMesh::Get()
        .Query(point, point)
        .findNearestPoly(&point.x, &reach.x, &EVERY_POLYGON, &nearest.polygon, &nearest.point.x);
    // The search covers a box, whose corners are farther away than "within": for 1 they are about
    // 1.73 off.
    if (!nearest.polygon || Distance(nearest.point, point) > within) return {};
    return nearest.point;
}

std::optional<Vector3> Navigation::ClosestEdge(Vector3 point) {
    const dtNavMeshQuery& query = NavigationMesh::Get().Query(point, point);
    // With almost no reach aside, this finds ground only if the point is over the mesh. From
    // outside, the nearest point of the mesh is the edge.
    Spot inside = GroundAt(query, point, 0.01f);
    if (!inside.polygon) return NearestPoint(point, FARTHEST_EDGE);

    float distance = FARTHEST_EDGE;
    Vector3 edge, normal;
    query.findDistanceToWall(inside.polygon, &inside.point.x, FARTHEST_EDGE, &EVERY_POLYGON, &distance,
                             &edge.x, &normal.x);
    // With no wall in reach Detour gives back the full radius, and then "edge" means nothing.
    if (distance >= FARTHEST_EDGE) return {};
    return edge;
}
