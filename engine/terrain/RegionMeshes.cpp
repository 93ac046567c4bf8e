/*
 * Appends triangles to a mesh from the areas and outlines of regions, and leaves what lies across
 * an outline to the caller's function. AddCorner grows vertices, uvs and colours together, so that
 * one index fits all three.
 */
#include "engine/terrain/RegionMeshes.h"

#include "engine/render/Mesh.h"
#include "engine/terrain/TerrainMap.h"

void AddCorner(Mesh& mesh, const MeshCorner& corner) {
    mesh.triangles.push_back(uint32_t(mesh.vertices.size()));
    mesh.vertices.push_back(corner.vertex);
    mesh.uvs.push_back(corner.uv);
    mesh.colors.push_back(corner.color);
}

void AddSharedCorner(Mesh& mesh, const MeshCorner& corner) {
    constexpr size_t LATEST = 8;
    const Color32 color = corner.color;
    // Looks back over a few vertices only, to stay quick in large meshes; the min keeps the
    // unsigned start from dropping below 0.
    for (size_t i = mesh.vertices.size() - std::min(mesh.vertices.size(), LATEST); i < mesh.vertices.size();
         i++)
        if (mesh.vertices[i] == corner.vertex && mesh.uvs[i] == corner.uv && mesh.colors[i] == color)
            return mesh.triangles.push_back(uint32_t(i));
    AddCorner(mesh, corner);
}

void AddFloor(Mesh& mesh, const Region& region, float height) {
    for (Vector2 place : region.Triangles()) AddCorner(mesh, {TerrainMap::ToWorld(place, height), place});
}

void AddWall(Mesh& mesh, const Region& region, float bottom, float top) {
    AddRibbon(mesh, region, [&](Vector2 place, Vector2, float) {
        return Rung{{{TerrainMap::ToWorld(place, top)}, {TerrainMap::ToWorld(place, bottom)}}};
    });
}

void AddRibbon(Mesh& mesh, const Region& region, const RungAt& rungAt) {
    for (const Outline& outline : region.Outlines()) {
        auto point = [&](size_t i) { return outline[i % outline.size()]; };
        auto rung = [&](size_t i, float fromMiddle) {
            // From the point before to the one after, which evens out the bend. Its left is
            // outwards: walking {0, 1} gives {-1, 0}.
            Vector2 along = (point(i + 1) - point(i + outline.size() - 1)).Normalized();
            return rungAt(point(i), {-along.y, along.x}, fromMiddle);
        };
        float walked = 0, half = 0;
        for (size_t i = 0; i < outline.size(); i++) half += Distance(point(i), point(i + 1)) / 2;
        Rung last = rung(0, half);
        // One step more than there are points, to close the ring. On an outline 40 long the
        // measure falls from 20 to 0 and climbs back to 20.
        for (size_t i = 1; i <= outline.size(); i++) {
            walked += Distance(point(i - 1), point(i));
            Rung next = rung(i, std::abs(walked - half));
            for (auto& corner :
                 {last.ends[0], last.ends[1], next.ends[0], next.ends[0], last.ends[1], next.ends[1]})
                AddCorner(mesh, corner);
            last = next;
        }
    }
}
