/*
 * Registers the loader for .mesh resources and fills, copies and measures the lists of a mesh.
 * GetBounds walks the vertices anew at each call, while KnownBounds keeps its answer until Changed
 * drops it, which Clear does by itself.
 */
#include "engine/render/Mesh.h"

#include "engine/data/RecordResource.h"

REFLECT(Mesh) {
    FIELD(vertices);
    FIELD(uvs);
    FIELD(triangles);
}

static const ResourceLoader<Mesh> MESHES(".mesh", &ReadResource<Mesh>);

void Mesh::Clear() {
    vertices.clear();
    uvs.clear();
    colors.clear();
    triangles.clear();
    Changed();
}

std::shared_ptr<Mesh> Mesh::Copy() const {
    auto copy = std::make_shared<Mesh>();
    copy->vertices = vertices;
    copy->uvs = uvs;
    copy->colors = colors;
    copy->triangles = triangles;
    return copy;
}

Bounds Mesh::GetBounds() const {
    if (vertices.empty()) return {};
    Vector3 min = vertices[0], max = min;
    for (Vector3 v : vertices) {
        min = {std::min(min.x, v.x), std::min(min.y, v.y), std::min(min.z, v.z)};
        max = {std::max(max.x, v.x), std::max(max.y, v.y), std::max(max.z, v.z)};
    }
    return Bounds::FromCorners(min, max);
}

const Bounds& Mesh::KnownBounds() const {
    if (!bounds) bounds = GetBounds();
    return *bounds;
}

std::shared_ptr<Mesh> Mesh::Quad(Vector2 size) {
    auto quad = std::make_shared<Mesh>();
    float x = size.x / 2, y = size.y / 2;
    // With x to the right and y up they run clockwise, the way round that Painter takes for the
    // front. A size of 1 by 1 puts the corners at -0.5 and 0.5.
    quad->vertices = {{-x, -y}, {-x, y}, {x, y}, {x, -y}};
    quad->uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    quad->triangles = {0, 1, 2, 0, 2, 3};
    return quad;
}
