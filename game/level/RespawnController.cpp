/*
 * Keeps the scene's checkpoints in a sorted list and remembers the active one by its index. That
 * index is what gets stored, in Settings for boss levels and in LevelStateManager for stages, so
 * it means the same place later only if the sorting gives the same order again. OnStart must
 * gather the list before BossLevelCheck can test a stored index against it. RespawnLoader brings
 * in a controller where the scene has none.
 */
#include "game/level/RespawnController.h"

#include <algorithm>
#include <climits>

#include "engine/core/Template.h"
#include "engine/data/Settings.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/level/Checkpoint.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/LevelStateManager.h"

REFLECT(RespawnController) {
    OPERATION(SetActiveCheckpoint);
    OPERATION(GetActiveSpawnLocation);
    OPERATION(ClearAllBossCheckpoints);
}

REFLECT(RespawnLoader) { FIELD(respawnController); }

static constexpr Vector3 SPAWN_OFFSET{0, 7, 0};

static bool StageRemembersCheckpoints() {
    return LevelStateManager::Enabled && Constants::IsStage(Constants::GetActiveSceneType());
}

void RespawnController::OnStart() {
    LOG_DEBUG("RespawnController: Start");
    isBossLevel = Constants::GetActiveSceneType() == SceneType::PlayableBoss;
    GatherCheckpoints();
    BossLevelCheck();
    ready = true;
    LOG_DEBUG("RespawnController: READY!");
}

void RespawnController::GatherCheckpoints() {
    for (auto& tagged : Find::AllByTag("Checkpoint"))
        if (auto checkpoint = tagged->GetComponent<Checkpoint>()) checkpoints.push_back(checkpoint);
    // Checkpoints with a negative index go last: 2, -1, 0 becomes 0, 2, -1. Equal ones keep the
    // order in which they were found.
    std::ranges::stable_sort(checkpoints, {},
                             [](auto& one) { return one->orderedIndex < 0 ? INT_MAX : one->orderedIndex; });
    for (int index = 0; index < std::ssize(checkpoints); index++) {
        LOG_DEBUG("RespawnController: Found checkpoint {0}", index);
        // If several are spawn points, the last in the sorted order wins.
        if (checkpoints[index]->IsSpawnPoint()) spawnIndex = activeIndex = index;
    }
}

Ref<Checkpoint> RespawnController::At(int index) const {
    // Indexes from storage and the -1 for "none" pass through here, so a number outside the list
    // gives null instead of a bad access.
    return index >= 0 && index < std::ssize(checkpoints) ? checkpoints[index] : nullptr;
}

void RespawnController::BossLevelCheck() {
    if (!isBossLevel) return ClearAllBossCheckpoints();
    int stored = Settings::GetInteger(Constants::GetActiveSceneName(), -1);
    // A stored index that does not fit the list, or none at all, falls back to the spawn point.
    activeIndex = At(stored) ? stored : spawnIndex;
}

void RespawnController::ClearAllBossCheckpoints() {
    constexpr int HIGHEST_LEVEL = 9;  // its number is one digit
    for (int level = 1; level <= HIGHEST_LEVEL; level++)
        Settings::Remove(Format(Constants::Scene_Level, level, LevelDetails::MAX_STAGES));
}

void RespawnController::SetActiveCheckpoint(Ref<Checkpoint> checkpoint) {
    auto found = std::ranges::find(checkpoints, checkpoint);
    int index = found == checkpoints.end() ? -1 : int(found - checkpoints.begin());
    // Returning here also avoids storing the same index again.
    if (index == activeIndex)
        return ChannelLogger::LogChannel("info", LogSeverity::Message, "This checkpoint is already active.");

    if (auto previous = At(activeIndex)) previous->Deactivate();
    activeIndex = index;
    if (index < 0) {
        LOG_WARNING("Checkpoint not found. Setting active checkpoint to PlayerSpawn");
        if (auto spawn = At(spawnIndex)) spawn->Activate();
    }
    if (isBossLevel) Settings::SetInteger(Constants::GetActiveSceneName(), activeIndex);
    if (StageRemembersCheckpoints()) LevelStateManager::Instance().SetPlayerSpawnPoint(activeIndex);
}

Vector3 RespawnController::GetActiveSpawnLocation() {
    if (StageRemembersCheckpoints()) {
        int stored = LevelStateManager::Instance().GetPlayerSpawnPoint();
        // The stage's stored index takes precedence over the active one, but only if it fits the
        // list.
        if (At(stored)) activeIndex = stored;
    }
    auto active = At(activeIndex);
    // A checkpoint at (10, 2, 5) gives (10, 9, 5). Without an active one the result is (0, 7, 0).
    return active ? active->transform.Position() + SPAWN_OFFSET : SPAWN_OFFSET;
}

void RespawnLoader::OnStart() {
    if (respawnController && !Find::ByTag("RespawnController")) respawnController->Instantiate();
}
