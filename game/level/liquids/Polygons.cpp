#include "game/level/liquids/Polygons.h"

#include <limits>
#include <map>
#include <optional>

namespace {
using Polygons::Corners;

bool Encloses(const Corners& outline, Vector2 point) {
    bool inside = false;
    for (size_t i = 0; i < outline.size(); i++) {
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        if ((a.y > point.y) == (b.y > point.y)) continue;
        if (point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
    }
    return inside;
}

// Ruppert's refinement. An edge of an outline is split for as long as a point lies in the circle over it,
// which makes it an edge of the Delaunay triangles; a thin triangle gets a point at the middle of its own
// circle.
class Refinement {
public:
    Refinement(const WallData::Polygon& polygon, float leastDegrees)
        : polygon(polygon), leastSine(std::sin(leastDegrees * DEGREES_TO_RADIANS)) {
        Bounds bounds{polygon.outline.front(), {}};
        for (Vector2 point : polygon.outline) bounds.Encapsulate(point);
        for (Vector2 way : {Vector2{-1, -1}, {1, -1}, {0, 1}})
            points.push_back(bounds.center.XY() + way * 20 * (bounds.extents.Length() + 1));
        AddFace(0, 1, 2);
        AddOutline(polygon.outline);
        for (const Corners& hole : polygon.holes) AddOutline(hole);
        givenPoints = int(points.size());
    }

    Polygons::Triangles Run() {
        constexpr size_t MOST_POINTS = 5000;  // outlines that cross would go on for ever
        while (points.size() < MOST_POINTS && (SplitCrowdedEdge() || MendThinFace())) continue;
        Polygons::Triangles triangles;
        for (const Face& face : faces)
            if (face.inside) triangles.push_back({points[face.a], points[face.b], points[face.c]});
        return triangles;
    }

private:
    using Edge = std::pair<int, int>;
    struct Face {
        int a, b, c;
        double x, y, squaredRadius;  // of the circle through its corners
        bool inside;
    };

    void AddOutline(const Corners& outline) {
        std::vector<int> corners;
        for (Vector2 point : outline) corners.push_back(Insert(point));
        for (size_t i = 0; i < corners.size(); i++) {
            Edge edge{corners[i], corners[(i + 1) % corners.size()]};
            if (edge.first == edge.second) continue;
            edges.push_back(edge);
            finest = std::min(finest, Distance(points[edge.first], points[edge.second]) / 4);
        }
    }

    void AddFace(int a, int b, int c) {
        double ax = points[a].x, ay = points[a].y;
        double bx = points[b].x - ax, by = points[b].y - ay, cx = points[c].x - ax, cy = points[c].y - ay;
        double area = 2 * (bx * cy - by * cx), toB = bx * bx + by * by, toC = cx * cx + cy * cy;
        double x = (cy * toB - by * toC) / area, y = (bx * toC - cx * toB) / area;
        Vector2 middle = (points[a] + points[b] + points[c]) / 3;
        bool inHole = std::ranges::any_of(polygon.holes, [&](auto& hole) { return Encloses(hole, middle); });
        faces.push_back(
            {a, b, c, ax + x, ay + y, x * x + y * y, Encloses(polygon.outline, middle) && !inHole});
    }

    // The faces whose circles hold it give way to a fan around it.
    int Insert(Vector2 point) {
        if (auto known = std::ranges::find(points, point); known != points.end())
            return int(known - points.begin());
        int added = int(points.size());
        points.push_back(point);
        std::map<Edge, int> rim;
        std::erase_if(faces, [&](const Face& face) {
            double x = point.x - face.x, y = point.y - face.y;
            if (x * x + y * y >= face.squaredRadius * (1 - 1e-12)) return false;
            for (auto [from, to] : {Edge{face.a, face.b}, {face.b, face.c}, {face.c, face.a}})
                rim[std::minmax(from, to)]++;
            return true;
        });
        for (auto [edge, uses] : rim)
            if (uses == 1) AddFace(edge.first, edge.second, added);
        return added;
    }

    bool Crowds(Vector2 point, Edge edge) const {
        Vector2 a = points[edge.first], b = points[edge.second];
        return point != a && point != b && Dot(a - point, b - point) <= 0;
    }

    // At a power of two from a given corner, so that the two sides of a sharp one leave each other alone.
    bool Split(Edge& edge) {
        auto [from, to] = Edge(std::minmax(edge.first, edge.second));
        float length = Distance(points[from], points[to]);
        bool atCorner = from < givenPoints && to >= givenPoints;
        float share = atCorner ? std::exp2(std::round(std::log2(length / 2))) / length : 0.5f;
        int middle = Insert(Lerp(points[from], points[to], share));
        if (middle == from || middle == to) return false;
        edge = {from, middle};
        edges.push_back({middle, to});
        return true;
    }

    bool SplitCrowdedEdge() {
        for (Edge& edge : edges)
            if (std::ranges::any_of(points, [&](Vector2 point) { return Crowds(point, edge); }))
                return Split(edge);
        return false;
    }

    bool IsThin(const Face& face) const {
        Vector2 a = points[face.a], b = points[face.b], c = points[face.c];
        float shortest = std::min({Distance(a, b), Distance(b, c), Distance(c, a)});
        return face.inside && shortest > finest && shortest < 2 * std::sqrt(face.squaredRadius) * leastSine;
    }

    bool MendThinFace() {
        auto thin = std::ranges::find_if(faces, [this](auto& face) { return IsThin(face); });
        if (thin == faces.end()) return false;
        Vector2 middle{float(thin->x), float(thin->y)};
        for (Edge& edge : edges)
            if (Crowds(middle, edge)) return Split(edge);
        int next = int(points.size());
        return Insert(middle) == next;
    }

    const WallData::Polygon& polygon;
    const float leastSine;
    float finest = std::numeric_limits<float>::max();  // smaller faces stay as thin as they are
    std::vector<Vector2> points;                       // the first three lie far around all others
    int givenPoints = 0;
    std::vector<Edge> edges;  // of the outlines
    std::vector<Face> faces;
};

// How far along a ray an edge is met.
std::optional<float> MeetsEdge(Vector2 from, Vector2 way, Vector2 a, Vector2 b) {
    float across = Cross(way, b - a);
    if (across == 0) return {};
    float distance = Cross(a - from, b - a) / across, share = Cross(a - from, way) / across;
    return distance > 0 && share >= 0 && share <= 1 ? std::optional(distance) : std::nullopt;
}

// The first edge that a ray from the outline's first corner meets, and how far away; one corner's are left
// out.
std::pair<size_t, float> FirstEdgeMet(const Corners& outline, Vector2 way, size_t except = 0) {
    std::pair<size_t, float> first{0, std::numeric_limits<float>::max()};
    for (size_t i = 1; i + 1 < outline.size(); i++) {
        auto distance = MeetsEdge(outline[0], way, outline[i], outline[i + 1]);
        if (i != except && i + 1 != except && distance && *distance < first.second) first = {i, *distance};
    }
    return first;
}

// Bayazit's cut from a notch, the first corner: to the nearest corner in sight that leaves no notch on either
// side, or else to a new one straight across. Gives that corner, or 0 for a broken outline.
size_t CutFromNotch(Corners& outline) {
    Vector2 notch = outline[0], ahead = notch - outline.back(), behind = notch - outline[1];
    size_t best = 0;
    for (size_t i = 2; i + 1 < outline.size(); i++) {
        Vector2 way = outline[i] - notch;
        if (Cross(ahead, way) < 0 || Cross(way, behind) < 0 || FirstEdgeMet(outline, way, i).second < 1)
            continue;
        if (best == 0 || way.Length() < Distance(notch, outline[best])) best = i;
    }
    if (best != 0) return best;
    Vector2 across = ahead.Normalized() + behind.Normalized();
    auto [edge, distance] = FirstEdgeMet(outline, across);
    if (edge == 0) return 0;
    outline.insert(outline.begin() + edge + 1, notch + across * distance);
    return edge + 1;
}

// The outline runs anticlockwise.
void AddConvexPieces(Corners outline, std::vector<Corners>& pieces) {
    for (size_t turns = outline.size(); turns > 0; turns--) {
        std::ranges::rotate(outline, outline.begin() + 1);
        float bend =
            Cross((outline[0] - outline.back()).Normalized(), (outline[1] - outline[0]).Normalized());
        size_t cut = bend < -1e-4f ? CutFromNotch(outline) : 0;
        if (cut == 0) continue;
        AddConvexPieces({outline.begin(), outline.begin() + cut + 1}, pieces);
        outline.erase(outline.begin() + 1, outline.begin() + cut);
        return AddConvexPieces(std::move(outline), pieces);
    }
    pieces.push_back(std::move(outline));
}
}  // namespace

Polygons::Triangles Polygons::Triangulate(const WallData::Polygon& polygon, float leastDegrees) {
    return polygon.outline.size() < 3 ? Triangles() : Refinement(polygon, leastDegrees).Run();
}

std::vector<Corners> Polygons::ConvexPieces(Corners outline) {
    if (outline.size() < 3) return {};
    float area = 0;
    for (size_t i = 0; i < outline.size(); i++) area += Cross(outline[i], outline[(i + 1) % outline.size()]);
    if (area < 0) std::ranges::reverse(outline);
    std::vector<Corners> pieces;
    AddConvexPieces(std::move(outline), pieces);
    return pieces;
}
