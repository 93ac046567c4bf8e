/*
 * Bakes what lies on one square of the world into a Detour tile and puts it into a mesh. Recast
 * turns the floor triangles into columns of cells, obstacles and a margin along the edges are
 * taken off the walkable ones, and the rest becomes regions, outlines and polygons, which Bake
 * packs for Detour. Without polygons there is no data, and PutInto then just clears the place. The
 * grid reaches past its square by a border, and RangeOf widens shapes by the same border, so that
 * a tile receives what it needs from next door.
 */
#include "engine/navigation/NavigationTile.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

#include <memory>

#include "engine/core/Error.h"
#include "engine/navigation/Navigation.h"

namespace {
constexpr int TILE_CELLS = 96;
constexpr float CELL_SIDE = NavigationTile::SIDE / TILE_CELLS, CELL_HEIGHT = 0.1f;
constexpr float STEP_UP = 1, HEADROOM = 6, STEEPEST = 45;
// 2 units at two thirds of a unit a cell are 3 cells; the added half keeps a quotient just under 3
// from becoming 2.
constexpr int CLEARANCE_CELLS = int(Navigation::CLEARANCE / CELL_SIDE + 0.5f);
constexpr int STEP_UP_CELLS = int(STEP_UP / CELL_HEIGHT + 0.5f), HEADROOM_CELLS = int(HEADROOM / CELL_HEIGHT);

// A tile looks this far into its neighbours, so that their edges meet.
constexpr int BORDER_CELLS = CLEARANCE_CELLS + 3;
constexpr float BORDER = BORDER_CELLS * CELL_SIDE;

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

void Require(bool succeeded) {
    if (!succeeded) throw Error("a tile of the navigation mesh cannot be baked");
}

Bounds Around(std::span<const Vector3> corners) {
    // Needs at least one corner.
    Vector3 low = corners[0], high = low;
    for (Vector3 corner : corners) {
        rcVmin(&low.x, &corner.x);
        rcVmax(&high.x, &corner.x);
    }
    return Bounds::FromCorners(low, high);
}

Owned<rcHeightfield> Rasterize(rcContext& context, const std::vector<Vector3>& floor, TileIndex index) {
    constexpr int CELLS = TILE_CELLS + 2 * BORDER_CELLS;
    Bounds heights = Around(floor);
    // On whole units, so that all tiles round a height alike.
    Vector3 low{index.x * NavigationTile::SIDE - BORDER, std::floor(heights.Min().y) - 1,
                index.z * NavigationTile::SIDE - BORDER};
    Vector3 high{low.x + CELLS * CELL_SIDE, heights.Max().y + 1, low.z + CELLS * CELL_SIDE};
    Owned<rcHeightfield> solid(rcAllocHeightfield(), rcFreeHeightField);
    Require(rcCreateHeightfield(&context, *solid, CELLS, CELLS, &low.x, &high.x, CELL_SIDE, CELL_HEIGHT));
    for (size_t i = 0; i < floor.size(); i += 3) {
        Vector3 a = floor[i], b = floor[i + 1], c = floor[i + 2], normal = Cross(b - a, c - a);
        // Either winding will do. A slope that rises 1 in 2 has a normal like (0, 2, 1), and 2 is
        // more than 1.58, so it is walkable. A steeper triangle is still drawn, but as ground
        // nobody can stand on.
        bool isFlat = std::abs(normal.y) >= normal.Length() * std::cos(STEEPEST * DEGREES_TO_RADIANS);
        Require(rcRasterizeTriangle(&context, &a.x, &b.x, &c.x, isFlat ? RC_WALKABLE_AREA : RC_NULL_AREA,
                                    *solid, STEP_UP_CELLS));
    }
    // Takes away ground with less than 6 units free above it, as under a low bridge.
    rcFilterWalkableLowHeightSpans(&context, HEADROOM_CELLS, *solid);
    return solid;
}

Owned<rcPolyMesh> MakePolygons(rcContext& context, const NavigationTile& tile, TileIndex index) {
    constexpr int SMALLEST_ISLAND = 8, MERGED_BELOW = 400;  // cells
    constexpr float OUTLINE_ERROR = 1.1f;                   // cells
    Owned<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    Require(rcBuildCompactHeightfield(&context, HEADROOM_CELLS, STEP_UP_CELLS,
                                      *Rasterize(context, tile.floor, index), *open));
    // The box begins a unit below its foot, so that slightly lower ground is blocked as well. This
    // must come before the erosion, which then keeps ways clear of obstacles just as of edges.
    for (auto& [foot, top] : tile.obstacles)
        rcMarkConvexPolyArea(&context, &foot[0].x, 4, foot[0].y - STEP_UP, top, RC_NULL_AREA, *open);
    // The rim of the grid loses 3 cells too, which the 6 cells of border absorb.
    Require(rcErodeWalkableArea(&context, CLEARANCE_CELLS, *open));
    Require(rcBuildDistanceField(&context, *open));
    // The border takes part in the distances but gets no polygons, so these end at the tile's
    // edge.
    Require(rcBuildRegions(&context, *open, BORDER_CELLS, SMALLEST_ISLAND, MERGED_BELOW));

    Owned<rcContourSet> outlines(rcAllocContourSet(), rcFreeContourSet);
    Require(rcBuildContours(&context, *open, OUTLINE_ERROR, 0, *outlines));
    Owned<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
    // Without outlines npolys stays 0, which Bake looks for.
    if (outlines->nconts > 0) Require(rcBuildPolyMesh(&context, *outlines, DT_VERTS_PER_POLYGON, *polygons));
    return polygons;
}
}  // namespace

void NavigationTile::Add(const NavigationTile& more) {
    floor.insert(floor.end(), more.floor.begin(), more.floor.end());
    obstacles.insert(obstacles.end(), more.obstacles.begin(), more.obstacles.end());
}

std::pair<TileIndex, TileIndex> NavigationTile::RangeOf(std::span<const Vector3> corners) {
    // With the border of 4 units a corner at x = 62 belongs to tiles 0 and 1, since 66 is past 64.
    // Rounding down puts -5 into tile -1, not 0.
    Bounds bounds = Around(corners);
    auto indexOf = [](float place) { return int(std::floor(place / SIDE)); };
    return {{indexOf(bounds.Min().x - BORDER), indexOf(bounds.Min().z - BORDER)},
            {indexOf(bounds.Max().x + BORDER), indexOf(bounds.Max().z + BORDER)}};
}

std::vector<TileIndex> NavigationTile::TouchedBy(std::span<const Vector3> corners) {
    auto [first, last] = RangeOf(corners);
    std::vector<TileIndex> tiles;
    for (int z = first.z; z <= last.z; z++)
        for (int x = first.x; x <= last.x; x++) tiles.push_back({x, z});
    return tiles;
}

// Floors are flat, so the polygons need no detail mesh to lie on them.
NavigationTile::Baked NavigationTile::Bake(TileIndex index) const {
    if (floor.empty()) return {};
    rcContext context(false);
    auto polygons = MakePolygons(context, *this, index);
    if (polygons->npolys == 0) return {};
    std::fill_n(polygons->flags, polygons->npolys, 1);  // Detour refuses polygons without any

    dtNavMeshCreateParams tile{.verts = polygons->verts,
                               .vertCount = polygons->nverts,
                               .polys = polygons->polys,
                               .polyFlags = polygons->flags,
                               .polyAreas = polygons->areas,
                               .polyCount = polygons->npolys,
                               .nvp = polygons->nvp,
                               .tileX = index.x,
                               .tileY = index.z,
                               .walkableHeight = HEADROOM,
                               .walkableRadius = Navigation::CLEARANCE,
                               .walkableClimb = STEP_UP,
                               .cs = CELL_SIDE,
                               .ch = CELL_HEIGHT};
    // The vertices are counted in cells from bmin, and both bounds leave out the border.
    rcVcopy(tile.bmin, polygons->bmin);
    rcVcopy(tile.bmax, polygons->bmax);
    unsigned char* data = nullptr;
    int size = 0;
    Require(dtCreateNavMeshData(&tile, &data, &size));
    // Detour allocated the data, so Detour's own function must free it.
    return {{data, dtFree}, size};
}

void NavigationTile::Baked::PutInto(dtNavMesh& mesh, TileIndex index) {
    // The old tile goes first, for addTile refuses a place that is taken.
    if (dtTileRef old = mesh.getTileRefAt(index.x, index.z, 0)) mesh.removeTile(old, nullptr, nullptr);
    if (!data) return;
    // Until this succeeds the data still belongs to this object, which frees it if Require throws.
    Require(dtStatusSucceed(mesh.addTile(data.get(), size, DT_TILE_FREE_DATA, 0, nullptr)));
    data.release();  // the mesh frees it
}
