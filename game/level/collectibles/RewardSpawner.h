#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Template;

// Throws pickups out of a chest, a rock or a beaten creature, once. The drop table says which, by the
// object's name or by what it counts as in the statistics; what has no entry there rolls the chances below.
class RewardSpawner : public Component {
public:
    static constexpr const char* subChestName = "Chest_Sub";

    std::vector<std::shared_ptr<Template>> creaturePickups;
    bool isTrap = false;  // one of those creatures may come out
    float inkSpawnChance = 0.25f, heartSpawnChance = 0.25f, trapSpawnChance = 0.25f;
    int minInkSpawnAmount = 0, maxInkSpawnAmount = 0;
    int numberToSpawn = 3;  // rolls
    float spawnItemForceMin = 200, spawnItemForceMax = 250;
    bool useObjectForward = false;  // else they fly towards the hero
    bool isSubReward = false;       // of a chest whose treasure was found on an earlier visit

    void SpawnItems();  // unless it has in this stage, before the game was closed
    void SpawnItemsOnceWeHavePlayer();
    bool IsSpawned() const { return isSpawned; }
    bool HasPaid() const;  // also before the game was closed

private:
    using Loot = std::vector<std::shared_ptr<Template>>;

    std::string ObjectId() const;
    Loot RollLoot();
    bool SpawnItemBasedOnDataDriven(const std::string& objectId, Loot& loot);
    void SpawnItemBasedOnParameters(Loot& loot);
    bool SpringTrap(float roll, Loot& loot);
    float BelowTrap() const { return isTrap ? 1 - trapSpawnChance : 1; }  // rolls above it spring the trap
    void Launch(const std::shared_ptr<Template>& source) const;
    Vector3 RollForce() const;

    bool isSpawned = false;
};
