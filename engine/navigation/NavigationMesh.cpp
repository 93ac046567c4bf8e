#include "engine/navigation/NavigationMesh.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include <atomic>
#include <future>
#include <map>
#include <thread>

#include "engine/core/Error.h"
#include "engine/core/Loop.h"
#include "engine/core/Transform.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/render/Mesh.h"

using TileContents = std::map<TileIndex, NavigationTile>;

NavigationMesh::NavigationMesh()
    : mesh(std::make_unique<dtNavMesh>()), query(std::make_unique<dtNavMeshQuery>()) {
    constexpr int SEARCHED_POLYGONS = 8192;
    dtNavMeshParams layout{.tileWidth = NavigationTile::SIDE,
                           .tileHeight = NavigationTile::SIDE,
                           .maxTiles = 2048,
                           .maxPolys = 1024};
    if (dtStatusFailed(mesh->init(&layout)) || dtStatusFailed(query->init(mesh.get(), SEARCHED_POLYGONS)))
        throw Error("the navigation mesh cannot be made");
}
NavigationMesh::~NavigationMesh() = default;
NavigationMesh& NavigationMesh::Get() { return Loop::Get().Part<NavigationMesh>(); }

void NavigationMesh::Add(NavigationShape& shape) { entries.push_back({&shape}); }

void NavigationMesh::Remove(NavigationShape& shape) {
    auto entry = std::ranges::find(entries, shape.Id(), [](const Entry& one) { return one.shape.Id(); });
    if (entry == entries.end()) return;
    stale.insert(entry->tiles.begin(), entry->tiles.end());
    entries.erase(entry);
}

const dtNavMeshQuery& NavigationMesh::Query(Vector3 from, Vector3 to) {
    Bounds asked{from, {}};
    asked.Encapsulate(to);
    Update(asked);
    return *query;
}

// What only trembles or bobs is not baked again.
static bool IsElsewhere(const Bounds& shape, const Matrix& before, const Matrix& now) {
    constexpr float TOLERANCE = 0.5f;
    return Distance(before.Point(shape.Min()), now.Point(shape.Min())) > TOLERANCE ||
           Distance(before.Point(shape.Max()), now.Point(shape.Max())) > TOLERANCE;
}

// A raft would cost its tiles again and again, for every creature that looks for a way anywhere.
static bool IsFloorFarFrom(const Bounds& asked, const NavigationShape& shape, const Matrix& baked) {
    auto isFar = [&](Vector3 place) {
        Vector3 away = place - asked.center;
        return std::max(std::abs(away.x) - asked.extents.x, std::abs(away.z) - asked.extents.z) >
               NavigationTile::SIDE + shape.LocalBounds().extents.Length();
    };
    return dynamic_cast<const NavigationFloor*>(&shape) && isFar(baked.Position()) &&
           isFar(shape.transform.Position());
}

void NavigationMesh::Update(const Bounds& asked) {
    for (Entry& entry : entries) {
        const Transform& transform = entry.shape->transform;
        bool isNew = entry.tiles.empty();
        if (!isNew && transform.Version() == entry.version) continue;
        if (!isNew && IsFloorFarFrom(asked, *entry.shape, entry.place)) continue;
        if (isNew || IsElsewhere(entry.shape->LocalBounds(), entry.place, transform.ToWorld())) Place(entry);
        entry.version = transform.Version();
    }
    if (!stale.empty()) BakeStaleTiles();
}

// Its outline at the bottom of its box.
static std::array<Vector3, 4> FootOf(const Bounds& box, const Matrix& place) {
    Vector3 low = box.Min(), high = box.Max();
    return {place.Point(low), place.Point({low.x, low.y, high.z}), place.Point({high.x, low.y, high.z}),
            place.Point({high.x, low.y, low.z})};
}

void NavigationMesh::Place(Entry& entry) {
    stale.insert(entry.tiles.begin(), entry.tiles.end());
    entry.place = entry.shape->transform.ToWorld();
    entry.tiles = NavigationTile::TouchedBy(FootOf(entry.shape->LocalBounds(), entry.place));
    stale.insert(entry.tiles.begin(), entry.tiles.end());
}

static void ShareOut(const std::array<Vector3, 3>& triangle, TileContents& contents) {
    auto [first, last] = NavigationTile::RangeOf(triangle);
    for (auto tile = contents.lower_bound(first); tile != contents.end() && tile->first <= last; ++tile)
        if (tile->first.z >= first.z && tile->first.z <= last.z)
            tile->second.floor.insert(tile->second.floor.end(), triangle.begin(), triangle.end());
}

static void ShareOut(const NavigationFloor& floor, const Matrix& place, TileContents& contents) {
    if (!floor.mesh) {
        auto foot = FootOf(floor.LocalBounds(), place);
        ShareOut({foot[0], foot[1], foot[2]}, contents);
        ShareOut({foot[0], foot[2], foot[3]}, contents);
        return;
    }
    auto corner = [&](size_t i) { return place.Point(floor.mesh->vertices.at(floor.mesh->triangles[i])); };
    for (size_t i = 0; i + 2 < floor.mesh->triangles.size(); i += 3)
        ShareOut({corner(i), corner(i + 1), corner(i + 2)}, contents);
}

// On all cores: even the four tiles under a boulder, one after the other, would be felt in the frame.
static void BakeInto(dtNavMesh& mesh, const TileContents& contents) {
    std::vector<std::pair<TileIndex, const NavigationTile*>> tiles;
    for (auto& [index, tile] : contents) tiles.emplace_back(index, &tile);
    std::vector<NavigationTile::Baked> baked(tiles.size());
    std::atomic<size_t> next = 0;
    auto bake = [&] {
        for (size_t i = next++; i < tiles.size(); i = next++)
            baked[i] = tiles[i].second->Bake(tiles[i].first);
    };
    size_t threads = std::min<size_t>(tiles.size(), std::thread::hardware_concurrency());
    std::vector<std::future<void>> helpers;
    while (helpers.size() + 1 < threads) helpers.push_back(std::async(std::launch::async, bake));
    bake();
    for (auto& helper : helpers) helper.get();
    for (size_t i = 0; i < tiles.size(); i++) baked[i].PutInto(mesh, tiles[i].first);
}

void NavigationMesh::BakeStaleTiles() {
    TileContents contents;
    for (TileIndex index : std::exchange(stale, {})) contents[index];
    for (const Entry& entry : entries) {
        if (auto* floor = dynamic_cast<NavigationFloor*>(entry.shape.Get())) {
            ShareOut(*floor, entry.place, contents);
            continue;
        }
        Bounds box = entry.shape->LocalBounds();
        NavigationTile::Obstacle obstacle{FootOf(box, entry.place), entry.place.Point(box.Max()).y};
        for (TileIndex index : entry.tiles)
            if (contents.contains(index)) contents[index].obstacles.push_back(obstacle);
    }
    BakeInto(*mesh, contents);
}
