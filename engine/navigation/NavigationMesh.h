#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/core/Object.h"
#include "engine/navigation/NavigationTile.h"

class NavigationShape;
class dtNavMesh;
class dtNavMeshQuery;

// The polygons behind Navigation's answers. They lie in square tiles, so that a boulder that goes costs only
// the tiles under it, and those are baked anew when somebody next asks.
class NavigationMesh {
public:
    NavigationMesh();
    ~NavigationMesh();
    static NavigationMesh& Get();

    void Add(NavigationShape& shape);
    void Remove(NavigationShape& shape);
    void Update(const Bounds& asked = {});
    // Up to date, but for a floor that is moving far from what is asked about.
    const dtNavMeshQuery& Query(Vector3 from, Vector3 to);

private:
    struct Entry {
        Ref<NavigationShape> shape;
        unsigned version = 0;  // of its transform
        Matrix place;          // as it was baked
        std::vector<TileIndex> tiles;
    };

    void Place(Entry& entry);
    void BakeStaleTiles();

    std::vector<Entry> entries;
    std::set<TileIndex> stale;
    std::unique_ptr<dtNavMesh> mesh;
    std::unique_ptr<dtNavMeshQuery> query;
};
