#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "engine/core/Object.h"
#include "engine/core/Subscription.h"
#include "engine/core/Workers.h"
#include "engine/navigation/NavigationTile.h"

class NavigationShape;
class dtNavMesh;
class dtNavMeshQuery;

// The polygons behind Navigation's answers. They lie in square tiles, so that a boulder that goes costs only
// the tiles under it, and those are replaced when somebody next asks. Workers bake ahead what will probably
// be needed then; the answers are the same however far they have got.
class NavigationMesh {
public:
    NavigationMesh();
    ~NavigationMesh();
    static NavigationMesh& Get();

    void Add(NavigationShape& shape);
    void Remove(NavigationShape& shape);
    // A shape has started. A whole level is baked while the rest starts, and is in place after that frame.
    void Settle();
    // Up to date, but for a floor that is moving far from what is asked about.
    const dtNavMeshQuery& Query(Vector3 from, Vector3 to);

private:
    using TileContents = std::map<TileIndex, NavigationTile>;
    struct Entry {
        Ref<NavigationShape> shape;
        unsigned version = 0;  // of its transform
        unsigned versionLastFrame = 0;
        bool moves = false;
        Matrix place;                               // as it was baked
        std::shared_ptr<const TileContents> parts;  // what it adds to each tile there; none while it is new

        bool IsOutOfPlace() const;
        void Place(std::set<TileIndex>& touched);
    };
    struct Baking {
        NavigationTile contents;
        std::shared_future<std::shared_ptr<NavigationTile::Baked>> result;
    };

    void FollowShapes(const Bounds& asked);
    void BakeAhead();
    void BeginBaking(const std::set<TileIndex>& tiles, const std::vector<Entry>& from);
    void ReplaceStaleTiles();

    std::vector<Entry> entries;
    std::set<TileIndex> stale;
    bool changed = false;  // since the last baking ahead
    std::map<TileIndex, Baking> baking;
    std::unique_ptr<dtNavMesh> mesh;
    std::unique_ptr<dtNavMeshQuery> query;
    Subscription everyFrame;
    Workers workers;
};
