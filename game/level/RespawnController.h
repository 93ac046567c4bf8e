#pragma once

#include <memory>
#include <vector>

#include "game/appflow/IReadyElement.h"
#include "game/foundation/Singleton.h"

class Checkpoint;
class Template;

// Knows the checkpoints of a scene, and at which of them the hero appears.
class RespawnController : public WaitForSingleton<RespawnController>, public IReadyElement {
public:
    Property<bool>& Ready() override { return ready; }
    void SetActiveCheckpoint(Ref<Checkpoint> checkpoint);
    Vector3 GetActiveSpawnLocation();  // in the air above it

    void BossLevelCheck();  // a boss stage keeps its checkpoint when a death loads it again
    static void ClearAllBossCheckpoints();

    void OnStart() override;

private:
    void GatherCheckpoints();
    Ref<Checkpoint> At(int index) const;  // none outside the list

    std::vector<Ref<Checkpoint>> checkpoints;
    int spawnIndex = -1, activeIndex = -1;
    bool isBossLevel = false;
    Property<bool> ready{false};
};

// Gives a scene its respawn controller, unless it has one.
class RespawnLoader : public Component {
public:
    std::shared_ptr<Template> respawnController;

    void OnStart() override;
};
