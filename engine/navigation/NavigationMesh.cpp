/*
 * Keeps the walkable tiles in step with the shapes of the level. An entry remembers where its
 * shape was last placed and what it adds to the tiles there; placing, moving or removing it marks
 * those tiles as stale. At the end of a frame BakeAhead hands likely tiles to the workers, and
 * Query follows the shapes and swaps in what is stale before it answers. Both go through
 * BeginBaking, which keeps an earlier result while its contents still match, so a wrong forecast
 * costs time but changes no answer.
 */
#include "engine/navigation/NavigationMesh.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include <algorithm>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Loop.h"
#include "engine/core/Transform.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/render/Mesh.h"

// More than these change only when a level comes or goes.
static constexpr size_t MOST_TILES_AHEAD = 12;

NavigationMesh::NavigationMesh()
    : mesh(std::make_unique<dtNavMesh>()),
      query(std::make_unique<dtNavMeshQuery>()),
      workers(std::max(std::thread::hardware_concurrency(), 2u) - 1) {
    constexpr int SEARCHED_POLYGONS = 8192;
    // The origin stays zero, as RangeOf counts tiles from there. The tiles take 11 bits and the
    // polygons 10 of Detour's usual 32-bit references; it wants at least 10 more for its salt, so
    // doubling both makes init fail.
    dtNavMeshParams layout{.tileWidth = NavigationTile::SIDE,
                           .tileHeight = NavigationTile::SIDE,
                           .maxTiles = 2048,
                           .maxPolys = 1024};
    if (dtStatusFailed(mesh->init(&layout)) || dtStatusFailed(query->init(mesh.get(), SEARCHED_POLYGONS)))
        throw Error("the navigation mesh cannot be made");
    everyFrame = EveryFrameEnd().Subscribe([this] { BakeAhead(); });
}
NavigationMesh::~NavigationMesh() { everyFrame.Dispose(); }
NavigationMesh& NavigationMesh::Get() { return Loop::Get().Part<NavigationMesh>(); }

void NavigationMesh::Add(NavigationShape& shape) {
    entries.push_back({&shape});
    changed = true;
}

void NavigationMesh::Remove(NavigationShape& shape) {
    auto entry = std::ranges::find(entries, shape.Id(), [](const Entry& one) { return one.shape.Id(); });
    if (entry == entries.end()) return;
    if (entry->parts)
        for (auto& [index, part] : *entry->parts) stale.insert(index);
    entries.erase(entry);
    changed = true;
}

void NavigationMesh::Settle() {
    FollowShapes({});
    changed = true;
    // Results stay in baking until ReplaceStaleTiles takes them, so its size serves as a mark:
    // with 30 tiles there, the next round waits for 43 stale ones and does not begin with each
    // shape that starts.
    if (stale.size() > MOST_TILES_AHEAD + baking.size()) BeginBaking(stale, entries);
}

const dtNavMeshQuery& NavigationMesh::Query(Vector3 from, Vector3 to) {
    Bounds asked{from, {}};
    asked.Encapsulate(to);
    FollowShapes(asked);
    if (!stale.empty()) ReplaceStaleTiles();
    return *query;
}

// What only trembles or bobs is not baked again.
static bool IsElsewhere(const Bounds& shape, const Matrix& before, const Matrix& now) {
    constexpr float TOLERANCE = 0.5f;
    return Distance(before.Point(shape.Min()), now.Point(shape.Min())) > TOLERANCE ||
           Distance(before.Point(shape.Max()), now.Point(shape.Max())) > TOLERANCE;
}

// A raft would cost its tiles again and again, for every creature that looks for a way anywhere. Under way it
// joins no banks, and matters only to who is on it or wants to be.
static bool IsFloorFarFrom(const Bounds& asked, const NavigationShape& shape, const Matrix& baked,
                           bool moves) {
    constexpr float A_FEW_STEPS = 8;
    // A floor of 24 by 10 has extents 13 long: it counts as near within 21 units while it moves
    // and within 77 at rest.
    float reach = (moves ? A_FEW_STEPS : NavigationTile::SIDE) + shape.LocalBounds().extents.Length();
    auto isFar = [&](Vector3 place) {
        Vector3 away = place - asked.center;
        return std::max(std::abs(away.x) - asked.extents.x, std::abs(away.z) - asked.extents.z) > reach;
    };
    // It must be far from both places, for a floor changes the ways where it left as well as where
    // it arrived.
    return dynamic_cast<const NavigationFloor*>(&shape) && isFar(baked.Position()) &&
           isFar(shape.transform.Position());
}

bool NavigationMesh::Entry::IsOutOfPlace() const {
    if (!parts) return true;
    const Transform& transform = shape->transform;
    return transform.Version() != version && IsElsewhere(shape->LocalBounds(), place, transform.ToWorld());
}

void NavigationMesh::FollowShapes(const Bounds& asked) {
    for (Entry& entry : entries) {
        unsigned version = entry.shape->transform.Version();
        if (entry.parts &&
            (version == entry.version || IsFloorFarFrom(asked, *entry.shape, entry.place, entry.moves)))
            continue;
        // The version moves on even after a small shift, but the place does not: two shifts of 0.3
        // the same way add up to 0.6 and count.
        if (entry.IsOutOfPlace()) entry.Place(stale);
        entry.version = version;
    }
}

// Its outline at the bottom of its box.
static std::array<Vector3, 4> FootOf(const Bounds& box, const Matrix& place) {
    // The corners go round the outline, as Recast's convex areas and the split into triangles 0 1
    // 2 and 0 2 3 need.
    Vector3 low = box.Min(), high = box.Max();
    return {place.Point(low), place.Point({low.x, low.y, high.z}), place.Point({high.x, low.y, high.z}),
            place.Point({high.x, low.y, low.z})};
}

static void ShareOut(const std::array<Vector3, 3>& triangle, std::map<TileIndex, NavigationTile>& contents) {
    auto [first, last] = NavigationTile::RangeOf(triangle);
    // The map is sorted by x, then z, so between (0, 0) and (1, 1) also lies (0, 5), which the
    // test of z drops.
    for (auto tile = contents.lower_bound(first); tile != contents.end() && tile->first <= last; ++tile)
        if (tile->first.z >= first.z && tile->first.z <= last.z)
            tile->second.floor.insert(tile->second.floor.end(), triangle.begin(), triangle.end());
}

static void ShareOut(const NavigationFloor& floor, const Matrix& place,
                     std::map<TileIndex, NavigationTile>& contents) {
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

void NavigationMesh::Entry::Place(std::set<TileIndex>& touched) {
    if (parts)
        for (auto& [index, part] : *parts) touched.insert(index);
    place = shape->transform.ToWorld();
    Bounds box = shape->LocalBounds();
    auto foot = FootOf(box, place);
    auto* floor = dynamic_cast<const NavigationFloor*>(shape.Get());
    TileContents shared;
    for (TileIndex index : NavigationTile::TouchedBy(foot)) {
        touched.insert(index);
        NavigationTile& part = shared[index];
        if (!floor) part.obstacles.push_back({foot, place.Point(box.Max()).y});
    }
    // This follows the loop because ShareOut fills only tiles that are already in the map.
    if (floor) ShareOut(*floor, place, shared);
    // A new map and not a change to the old one, for copies of this entry may share that.
    parts = std::make_shared<TileContents>(std::move(shared));
}

// Once something has come, gone or come to rest: the tiles as they would be if somebody asked now.
void NavigationMesh::BakeAhead() {
    for (Entry& entry : entries) {
        unsigned version = entry.shape->transform.Version();
        bool moves = version != entry.versionLastFrame;
        changed |= entry.moves && !moves && entry.IsOutOfPlace();
        entry.moves = moves;
        entry.versionLastFrame = version;
    }
    if (!changed) return;
    changed = false;
    if (stale.size() > MOST_TILES_AHEAD) {
        FollowShapes({});
        return ReplaceStaleTiles();
    }
    // Copies, so that the forecast leaves the real entries and stale tiles alone. What still moves
    // is taken as it was last baked; what is new is placed even so, since BeginBaking needs the
    // parts of each entry.
    std::vector<Entry> expected = entries;
    std::set<TileIndex> tiles = stale;
    for (Entry& entry : expected)
        if (!entry.parts || (!entry.moves && entry.IsOutOfPlace())) entry.Place(tiles);
    if (tiles.size() <= MOST_TILES_AHEAD) BeginBaking(tiles, expected);
}

void NavigationMesh::BeginBaking(const std::set<TileIndex>& tiles, const std::vector<Entry>& from) {
    TileContents wanted;
    // A tile with nothing left on it is baked too, and its empty result clears the old one.
    for (TileIndex index : tiles) wanted[index];
    for (const Entry& entry : from)
        for (auto& [index, part] : *entry.parts)
            if (auto tile = wanted.find(index); tile != wanted.end()) tile->second.Add(part);
    for (auto& [index, contents] : wanted) {
        // Equal means the same corners in the same order. The copied entries keep their order, so
        // a right forecast is recognised.
        if (auto begun = baking.find(index); begun != baking.end() && begun->second.contents == contents)
            continue;
        auto bake = [index, contents] {
            return std::make_shared<NavigationTile::Baked>(contents.Bake(index));
        };
        baking[index] = {std::move(contents), workers.Promise(std::move(bake))};
    }
}

void NavigationMesh::ReplaceStaleTiles() {
    auto tiles = std::exchange(stale, {});
    BeginBaking(tiles, entries);
    // BeginBaking has left a result for each of these, so extract finds one; get waits if it is
    // still being baked.
    for (TileIndex index : tiles) baking.extract(index).mapped().result.get()->PutInto(*mesh, index);
}
