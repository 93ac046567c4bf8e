/*
 * Draws a random place and heading for a new particle. Sphere, circle and cone use one outward
 * direction for both, so that place and heading agree; the other kinds draw them apart. Places
 * along a mesh's edges or on its triangles come from pieces with running sums of their sizes,
 * which Measure builds when the mesh or the kind is not the one last measured. Scale stretches the
 * places but leaves the directions alone.
 */
#include "engine/particles/EmissionShape.h"

#include <array>
#include <map>

#include "engine/core/Reflection.h"
#include "engine/particles/Scatter.h"
#include "engine/render/Mesh.h"

REFLECT(EmissionShape) {
    FIELD(kind);
    FIELD(radius);
    FIELD(size);
    FIELD(mesh);
    FIELD(scale);
    FIELD(direction);
    FIELD(spread);
}

// Any direction at a right angle to the axis.
static Vector3 Across(Vector3 axis, Scatter& scatter) {
    // Next to a vertical axis the cross product with Up would shrink to almost nothing, so Right
    // takes its place.
    Vector3 side = Cross(axis, std::abs(axis.y) < 0.9f ? Vector3::Up : Vector3::Right).Normalized();
    float angle = scatter.Value() * 2 * PI;
    return side * std::cos(angle) + Cross(axis, side) * std::sin(angle);
}

// Each direction within so many degrees of the axis is as likely as any other.
static Vector3 Around(Vector3 axis, float degrees, Scatter& scatter) {
    if (degrees <= 0) return axis;
    // Bands of equal height on a sphere have equal area, so an even cosine spreads evenly: 60
    // degrees draws from 0.5 to 1, and 180 from -1 to 1.
    float along = scatter.Pick({std::cos(degrees * DEGREES_TO_RADIANS), 1});
    return axis * along + Across(axis, scatter) * std::sqrt(std::max(1 - along * along, 0.0f));
}

Ray EmissionShape::Pick(Scatter& scatter) {
    Vector3 axis = direction.Normalized();
    if (kind == Kind::Sphere) {
        Vector3 outwards = Around(Vector3::Up, 180, scatter);
        // Half the radius holds an eighth of the volume, and the cube root of 0.125 is 0.5.
        return {outwards * (radius * std::cbrt(scatter.Value())) * scale, outwards};
    }
    if (kind != Kind::Circle && kind != Kind::Cone)
        return {PickPlace(scatter) * scale, Around(axis, spread, scatter)};

    Vector3 outwards = Across(axis, scatter);
    // The root evens out the area: 0.25 gives half the radius. In a cone with a spread of 20 that
    // place also tilts by 10 degrees.
    float share = std::sqrt(scatter.Value());
    float tilt = kind == Kind::Cone ? spread * share * DEGREES_TO_RADIANS : PI / 2;
    return {outwards * (radius * share) * scale, axis * std::cos(tilt) + outwards * std::sin(tilt)};
}

Vector3 EmissionShape::PickPlace(Scatter& scatter) {
    const Between half{-0.5f, 0.5f};
    switch (kind) {
        case Kind::Point: return {};
        case Kind::Box: return Vector3{scatter.Pick(half), scatter.Pick(half), scatter.Pick(half)} * size;
        case Kind::Edge: return {scatter.Pick({-radius, radius}), 0, 0};
        default: return PickOnMesh(scatter);
    }
}

Vector3 EmissionShape::PickOnMesh(Scatter& scatter) {
    if (!mesh || mesh->vertices.empty()) return {};
    if (mesh != measuredMesh || kind != measuredKind) Measure();
    // MeshVertices never gets pieces, and the other mesh kinds end here when the mesh yields none.
    if (pieces.empty()) return mesh->vertices[scatter.Index(mesh->vertices.size())];

    // Sizes 1 and 3 have the sums 1 and 4, so a draw of 2 finds the second piece, which is hit
    // three times as often.
    const Piece& piece =
        *std::ranges::lower_bound(pieces, scatter.Evenly() * pieces.back().sum, {}, &Piece::sum);
    Vector3 onEdge = Lerp(piece.a, piece.b, scatter.Value());
    // The triangle widens evenly from c, so the root keeps places from crowding there.
    return kind == Kind::MeshEdges ? onEdge : Lerp(piece.c, onEdge, std::sqrt(scatter.Value()));
}

using MeshTriangle = std::array<Vector3, 3>;

static std::vector<MeshTriangle> TrianglesOf(const Mesh& mesh) {
    std::vector<MeshTriangle> triangles;
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        size_t a = mesh.triangles[i], b = mesh.triangles[i + 1], c = mesh.triangles[i + 2];
        if (std::max({a, b, c}) >= mesh.vertices.size()) continue;
        MeshTriangle triangle{mesh.vertices[a], mesh.vertices[b], mesh.vertices[c]};
        if (Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]).SquaredLength() > 0)
            triangles.push_back(triangle);
    }
    return triangles;
}

// The edges that only one triangle has; of a closed mesh, all. They go by place, for vertices may be doubled.
static std::vector<std::pair<Vector3, Vector3>> OutlineOf(const Mesh& mesh) {
    using Corner = std::array<float, 3>;
    std::map<std::pair<Corner, Corner>, int> uses;
    for (const MeshTriangle& triangle : TrianglesOf(mesh))
        for (int i = 0; i < 3; i++) {
            Vector3 a = triangle[i], b = triangle[(i + 1) % 3];
            // The smaller corner comes first, so two triangles that run along an edge in opposite
            // ways count the same one.
            uses[std::minmax(Corner{a.x, a.y, a.z}, Corner{b.x, b.y, b.z})]++;
        }
    bool closed = std::ranges::none_of(uses, [](auto& edge) { return edge.second == 1; });

    std::vector<std::pair<Vector3, Vector3>> outline;
    for (auto& [edge, count] : uses) {
        auto& [a, b] = edge;
        if (closed || count == 1) outline.push_back({{a[0], a[1], a[2]}, {b[0], b[1], b[2]}});
    }
    for (size_t i = 1; uses.empty() && i < mesh.vertices.size(); i++)
        outline.push_back({mesh.vertices[i - 1], mesh.vertices[i]});
    return outline;
}

void EmissionShape::Measure() {
    measuredMesh = mesh;
    measuredKind = kind;
    pieces.clear();
    float sum = 0;
    auto add = [&](Vector3 a, Vector3 b, Vector3 c, float size) {
        sum += size;
        pieces.push_back({a, b, c, sum});
    };
    if (kind == Kind::MeshEdges)
        for (auto [a, b] : OutlineOf(*mesh)) add(a, b, {}, Distance(a * scale, b * scale));
    // This is twice the area, which serves as well, since only proportions count.
    if (kind == Kind::MeshSurface)
        for (auto [a, b, c] : TrianglesOf(*mesh)) add(a, b, c, Cross(b - a, c - a).Length());
}
