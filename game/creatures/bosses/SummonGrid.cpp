/*
 * Puts summoned objects into the cells of a HazardGrid laid over the zone measured from its own
 * object at start. The batch methods go through the single spawn, which takes cells, and then
 * clear the grid.
 */
#include "game/creatures/bosses/SummonGrid.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "game/creatures/bosses/Hazards.h"

REFLECT(SummonGrid) {
    FIELD(widthSubdivisions);
    FIELD(depthSubdivisions);
    FIELD(spawnAngles);
}

void SummonGrid::OnStart() {
    // The subdivisions are read here once, so a change to them after the start does not reach the
    // grid.
    hazardGrid = HazardGrid(widthSubdivisions, depthSubdivisions);
    hazardZone = HazardZone::Measure(object);
}

Ref<SceneObject> SummonGrid::SpawnObjectOnGrid(const std::shared_ptr<Template>& obj) {
    if (!obj) return {};
    return hazardGrid.SpawnObjectOnGrid(*obj, hazardZone, spawnAngles);
}

SummonGrid::Summons SummonGrid::SpawnObjectOnGrid(const std::shared_ptr<Template>& objToSpawn,
                                                  int numToSpawn) {
    return SpawnObjectsOnGrid({objToSpawn}, numToSpawn);
}

SummonGrid::Summons SummonGrid::SpawnObjectsOnGrid(const std::vector<std::shared_ptr<Template>>& objsToSpawn,
                                                   int numToSpawn) {
    Summons made;
    // A template that is null or a spawn that yields nothing is skipped, so the batch may come out
    // smaller than numToSpawn.
    for (int count = 0; count < numToSpawn; count++)
        if (auto one = SpawnObjectOnGrid(Hazards::AnyOf(objsToSpawn))) made.push_back(one);
    ResetGrid();
    return made;
}
