#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/creatures/bosses/HazardGrid.h"

// Spreads what a dragon summons over its own BoxCollider.
class SummonGrid : public Component {
public:
    using Summons = std::vector<Ref<SceneObject>>;

    int widthSubdivisions = 12, depthSubdivisions = 12;
    Vector3 spawnAngles = HazardGrid::SPAWN_ANGLES;

    // A batch has a cell for each, as far as the cells go, and leaves the grid clear.
    Summons SpawnObjectOnGrid(const std::shared_ptr<Template>& objToSpawn, int numToSpawn);
    Summons SpawnObjectsOnGrid(const std::vector<std::shared_ptr<Template>>& objsToSpawn, int numToSpawn);

    Ref<SceneObject> SpawnObjectOnGrid(const std::shared_ptr<Template>& obj);  // its cell stays taken
    bool IsValidGridSpot(int x, int z) const { return hazardGrid.IsValidGridSpot(x, z); }
    void ResetGrid() { hazardGrid.ResetGrid(); }

    void OnStart() override;

private:
    HazardGrid hazardGrid{0, 0};
    HazardZone hazardZone;
};
