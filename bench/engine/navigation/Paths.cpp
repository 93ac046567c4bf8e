/*
 * Times paths through the Meadow scene, once by Navigation::FindPath and once by the Detour calls
 * made directly on the query of the navigation mesh. Both sides choose their places in the same
 * way, and one iteration finds the 199 paths between successive places.
 */
#include <recastnavigation/DetourNavMeshQuery.h>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/terrain/Noise.h"
#include "engine/terrain/TerrainMap.h"

static const Ratio PATHS("A path through the meadow", "Paths", "PathsBare", 1.2);

static std::vector<Vector3> PlacesInTheMeadow() {
    Scenes::Load("Meadow");
    std::vector<Vector3> places;
    // Counts places found and not attempts, since a point with nothing walkable near it is passed
    // over. The scene must therefore offer enough walkable ground, or the loop does not end.
    for (int i = 0; places.size() < 200; i++) {
        Vector3 place = TerrainMap::ToWorld({480 * ChanceAt(i, 0, 0), 320 * ChanceAt(i, 1, 0)});
        if (auto onTheWay = Navigation::NearestPoint(place, 1)) places.push_back(*onTheWay);
    }
    return places;
}

static void Paths(benchmark::State& state) {
    Loop loop;
    auto places = PlacesInTheMeadow();
    for (auto _ : state)
        for (size_t i = 1; i < places.size(); i++)
            benchmark::DoNotOptimize(Navigation::FindPath(places[i - 1], places[i]));
}
BENCHMARK(Paths)->Unit(benchmark::kMicrosecond);

static void PathsBare(benchmark::State& state) {
    Loop loop;
    auto places = PlacesInTheMeadow();
    const dtNavMeshQuery& query = NavigationMesh::Get().Query({}, {});
    const dtQueryFilter filter;
    // Half the size of the search box: 4 to each side and 7 up and down.
    const float reach[] = {4, 7, 4};
    for (auto _ : state)
        for (size_t i = 1; i < places.size(); i++) {
            dtPolyRef start, goal, polygons[1024];
            float from[3], to[3], corners[3 * 256];
            int count = 0;
            query.findNearestPoly(&places[i - 1].x, reach, &filter, &start, from);
            query.findNearestPoly(&places[i].x, reach, &filter, &goal, to);
            query.findPath(start, goal, from, to, &filter, polygons, &count, 1024);
            // The count goes in by value as the number of polygons, and comes back through the
            // pointer as the number of corners.
            query.findStraightPath(from, to, polygons, count, corners, nullptr, nullptr, &count, 256);
        }
}
BENCHMARK(PathsBare)->Unit(benchmark::kMicrosecond);
