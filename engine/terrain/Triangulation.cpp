#include "engine/terrain/Triangulation.h"

#include <gts.h>

#include <algorithm>
#include <bit>
#include <limits>
#include <memory>
#include <span>
#include <unordered_map>
#include <utility>

#include "engine/core/Error.h"

namespace {
gint Collect(gpointer item, gpointer list) {
    static_cast<std::vector<gpointer>*>(list)->push_back(item);
    return 0;
}

// By its vertices: the library now and then leaves an edge that belongs to no face, which would keep both.
struct DestroySurface {
    void operator()(GtsSurface* surface) const {
        std::vector<gpointer> vertices;
        gts_surface_foreach_vertex(surface, &Collect, &vertices);
        gts_allow_floating_vertices = true;
        gts_object_destroy(GTS_OBJECT(surface));
        for (gpointer vertex : vertices) gts_object_destroy(GTS_OBJECT(vertex));
        gts_allow_floating_vertices = false;
    }
};
using Surface = std::unique_ptr<GtsSurface, DestroySurface>;

struct Side {
    Vector2 from, to;
};

// The sides of all outlines. Its static functions are the library's questions while it refines.
struct Shape {
    Shape(const std::vector<Outline>& outlines, Fineness fineness);
    bool Encloses(Vector2 point) const;
    bool CrossesItself() const;
    static gboolean Crowds(GtsVertex* vertex, GtsEdge* edge, GtsSurface*, gpointer shape);
    static gdouble Quality(gpointer face, gpointer shape);

    std::vector<Side> sides;
    std::unordered_map<int, std::vector<Side>> bands;  // those that reach into each strip of y
    float finest = std::numeric_limits<float>::max();  // nothing shorter is split: a sharp corner has no end
    float leastSine = 0;
};

constexpr float FARTHEST = 1e5f;

bool IsInReach(Vector2 point) { return std::abs(point.x) < FARTHEST && std::abs(point.y) < FARTHEST; }

int BandOf(float y) { return int(std::floor(y / 4)); }

Vector2 PlaceOf(const GtsPoint& point) { return {float(point.x), float(point.y)}; }

Triangle CornersOf(gpointer face) {
    GtsVertex *a, *b, *c;
    gts_triangle_vertices(GTS_TRIANGLE(face), &a, &b, &c);
    return {PlaceOf(a->p), PlaceOf(b->p), PlaceOf(c->p)};
}

Vector2 MiddleOf(const Triangle& corners) { return (corners[0] + corners[1] + corners[2]) / 3; }

float DistanceToSide(Vector2 point, Side side) {
    Vector2 along = side.to - side.from;
    return Distance(
        point, side.from + along * Clamp01(Dot(point - side.from, along) / (along.SquaredLength() + 1e-12f)));
}

// Douglas and Peucker's: the point farthest from the line between the two ends stays. The last is not added.
void AddSimplified(std::span<const Vector2> line, float tolerance, Outline& kept) {
    auto offLine = [&](Vector2 point) { return DistanceToSide(point, {line.front(), line.back()}); };
    size_t farthest = std::ranges::max_element(line, {}, offLine) - line.begin();
    if (offLine(line[farthest]) <= tolerance) return kept.push_back(line.front());
    AddSimplified(line.first(farthest + 1), tolerance, kept);
    AddSimplified(line.subspan(farthest), tolerance, kept);
}

Outline Simplified(Outline ring, float tolerance) {
    if (tolerance == 0 || ring.empty()) return ring;
    ring.push_back(ring.front());
    Outline kept;
    AddSimplified(std::span(ring).first(ring.size() / 2 + 1), tolerance, kept);
    AddSimplified(std::span(ring).subspan(ring.size() / 2), tolerance, kept);
    return kept;
}

// Other than end to end.
bool Meet(Side a, Side b) {
    auto parts = [](Side line, Side other) {
        Vector2 along = line.to - line.from;
        return Cross(along, other.from - line.from) * Cross(along, other.to - line.from) < 0;
    };
    auto endsOn = [](Side side, Side other) {
        return side.to != other.from && DistanceToSide(side.to, other) < 1e-4f;
    };
    return (parts(a, b) && parts(b, a)) || endsOn(a, b) || endsOn(b, a);
}

Shape::Shape(const std::vector<Outline>& outlines, Fineness fineness)
    : leastSine(std::sin(fineness.leastAngle * DEGREES_TO_RADIANS)) {
    for (const Outline& exact : outlines) {
        if (!std::ranges::all_of(exact, IsInReach)) throw Error("an outline has a point that is nowhere");
        Outline outline = Simplified(exact, fineness.tolerance);
        if (outline.size() < 3) continue;
        for (size_t i = 0; i < outline.size(); i++) {
            Side side{outline[i], outline[(i + 1) % outline.size()]};
            if (side.from == side.to) continue;
            sides.push_back(side);
            finest = std::min(finest, Distance(side.from, side.to) / 4);
        }
    }
    for (Side side : sides) {
        auto [low, high] = std::minmax(side.from.y, side.to.y);
        for (int band = BandOf(low); band <= BandOf(high); band++) bands[band].push_back(side);
    }
}

bool Shape::Encloses(Vector2 point) const {
    if (!IsInReach(point)) return false;  // the center of a flat triangle's circle
    auto band = bands.find(BandOf(point.y));
    if (band == bands.end()) return false;
    bool inside = false;
    for (auto [a, b] : band->second) {
        if ((a.y > point.y) == (b.y > point.y)) continue;
        if (point.x < a.x + (point.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
    }
    return inside;
}

// From left to right, so that a side is compared only with those above and below it.
bool Shape::CrossesItself() const {
    auto left = [](Side side) { return std::min(side.from.x, side.to.x); };
    std::vector<Side> sorted = sides;
    std::ranges::sort(sorted, {}, left);
    for (auto side = sorted.begin(); side != sorted.end(); ++side) {
        float right = std::max(side->from.x, side->to.x);
        for (auto other = side + 1; other != sorted.end() && left(*other) <= right; ++other)
            if (Meet(*side, *other)) return true;
    }
    return false;
}

gboolean Shape::Crowds(GtsVertex* vertex, GtsEdge* edge, GtsSurface*, gpointer shape) {
    return gts_vertex_encroaches_edge(vertex, edge) &&
           gts_point_distance(&edge->segment.v1->p, &edge->segment.v2->p) >
               static_cast<Shape*>(shape)->finest;
}

// The lowest is mended first, by a point in the center of its circle; 0 stays as it is.
gdouble Shape::Quality(gpointer face, gpointer data) {
    const Shape& shape = *static_cast<Shape*>(data);
    auto [a, b, c] = CornersOf(face);
    Vector2 ab = b - a, ac = c - a;
    Vector2 turned = (ab * ac.SquaredLength() - ac * ab.SquaredLength()) / (2 * Cross(ab, ac));
    Vector2 toCenter{-turned.y, turned.x};
    float shortest = std::min({ab.Length(), ac.Length(), Distance(b, c)});
    float sine = shortest / (2 * toCenter.Length());  // of its sharpest angle
    bool isThin = sine < shape.leastSine && shortest > shape.finest;
    if (!isThin || !shape.Encloses(MiddleOf({a, b, c})) || !shape.Encloses(a + toCenter)) return 0;
    return gts_triangle_quality(GTS_TRIANGLE(face));
}

// An edge that happens to be there already has to be exchanged: the library would leave it free to flip.
void Constrain(GtsSurface& surface, GtsVertex* from, GtsVertex* to) {
    GtsSegment* known = gts_vertices_are_connected(from, to);
    GtsEdge* side = gts_edge_new(GTS_EDGE_CLASS(gts_constraint_class()), from, to);
    if (known) {
        gts_edge_replace(GTS_EDGE(known), side);
        gts_object_destroy(GTS_OBJECT(known));
    } else {
        gts_delaunay_add_constraint(&surface, GTS_CONSTRAINT(side));
    }
}

// The library works in the order of its table of faces. By their addresses, no two runs would be alike.
guint HashOfPlace(gconstpointer face) {
    guint hash = 0;
    for (auto [x, y] : CornersOf(const_cast<gpointer>(face)))
        hash += std::bit_cast<guint>(x) * 31 + std::bit_cast<guint>(y);
    return hash;
}

// One triangle far around the shape, cut up by its corners and sides.
Surface SurfaceAround(const Shape& shape) {
    Bounds bounds{shape.sides.front().from, {}};
    for (Side side : shape.sides) bounds.Encapsulate(side.from);
    auto newVertex = [](Vector2 place) { return gts_vertex_new(gts_vertex_class(), place.x, place.y, 0); };
    auto far = [&](Vector2 way) {
        return newVertex(bounds.center.XY() + way * 20 * bounds.extents.Length());
    };
    auto newEdge = [](GtsVertex* from, GtsVertex* to) { return gts_edge_new(gts_edge_class(), from, to); };

    Surface surface(
        gts_surface_new(gts_surface_class(), gts_face_class(), gts_edge_class(), gts_vertex_class()));
    g_hash_table_destroy(std::exchange(surface->faces, g_hash_table_new(HashOfPlace, nullptr)));
    GtsVertex *a = far({-1, -1}), *b = far({1, -1}), *c = far({0, 1});
    gts_surface_add_face(surface.get(),
                         gts_face_new(gts_face_class(), newEdge(a, b), newEdge(b, c), newEdge(c, a)));

    GtsVertex* latest = a;  // the search for a place begins there
    auto insert = [&](Vector2 place) {
        if (place.x == latest->p.x && place.y == latest->p.y) return latest;
        GtsFace* near = GTS_FACE(GTS_EDGE(latest->segments->data)->triangles->data);
        GtsVertex* vertex = newVertex(place);
        GtsVertex* known = gts_delaunay_add_vertex(surface.get(), vertex, near);
        if (known) gts_object_destroy(GTS_OBJECT(vertex));
        latest = known ? known : vertex;
        return latest;
    };
    // From coarse to fine: one after the other, each corner would turn over a whole fan of triangles.
    for (size_t stride : {64, 8})
        for (size_t i = 0; i < shape.sides.size(); i += stride) insert(shape.sides[i].from);
    std::vector<std::pair<GtsVertex*, GtsVertex*>> ends;
    for (Side side : shape.sides) ends.push_back({insert(side.from), insert(side.to)});
    for (auto [from, to] : ends) Constrain(*surface, from, to);
    return surface;
}

// So that neighbours tend to follow each other.
void SortByPlace(std::vector<Triangle>& triangles) {
    auto place = [](Vector2 point) { return std::pair{point.x, point.y}; };
    for (Triangle& corners : triangles)
        std::ranges::rotate(corners, std::ranges::min_element(corners, {}, place));
    std::ranges::sort(triangles, {}, [&](const Triangle& one) {
        return std::pair{place(one[0]), place(one[1])};
    });
}
}  // namespace

std::vector<Triangle> Triangulate(const std::vector<Outline>& outlines, Fineness fineness) {
    constexpr int MOST_NEW_POINTS = 20000;
    constexpr float LEAST_TOLERANCE = 0.01f;
    Shape shape(outlines, fineness);
    if (shape.sides.size() < 3) return {};
    if (shape.CrossesItself()) {  // the library would end the program
        if (fineness.tolerance == 0) throw Error("outlines must not cross");
        fineness.tolerance = fineness.tolerance > LEAST_TOLERANCE ? fineness.tolerance / 2 : 0;
        return Triangulate(outlines, fineness);
    }

    Surface surface = SurfaceAround(shape);
    if (gts_delaunay_conform(surface.get(), MOST_NEW_POINTS, &Shape::Crowds, &shape) == 0)
        gts_delaunay_refine(surface.get(), MOST_NEW_POINTS, &Shape::Crowds, &shape, &Shape::Quality, &shape);

    std::vector<gpointer> faces;
    gts_surface_foreach_face(surface.get(), &Collect, &faces);
    std::vector<Triangle> triangles;
    for (gpointer face : faces)
        if (Triangle corners = CornersOf(face); shape.Encloses(MiddleOf(corners)))
            triangles.push_back(corners);
    SortByPlace(triangles);
    return triangles;
}
