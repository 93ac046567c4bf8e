/*
 * Keeps the record of one stage's objects, paid rewards and spawn point, in a local file or in the
 * player's title data. LoadFor reads it, drops it if IsTooOld finds that the game has changed the
 * stage since, and otherwise gathers the wire files that belong to it. The setters change the
 * record in memory and call Save, which stamps it with the running version and the active scene.
 * The getters compare that stamp with the scene, so they do not answer with another stage's data.
 */
#include "game/progress/LevelStateManager.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/AppVersion.h"
#include "game/foundation/Constants.h"
#include "game/services/VersionManager.h"

REFLECT(ObjectData) {
    FIELD(name);
    FIELD(data);
}

REFLECT(ObjectStateData) {
    FIELD(objects);
    FIELD(rewarded);
}

REFLECT(PlayerStateData) { FIELD(spawnIndex); }

REFLECT(LevelStateData) {
    FIELD(version);
    FIELD(stage);
    FIELD(levelObjectData);
    FIELD(playerStateData);
}

static constexpr const char* LEVEL_STATE_FILE = "LevelState.json";

static std::string WirePath(std::string_view name) {
    return Format("{0}/{1}", Constants::LevelState_WireFolderName, name);
}

void LevelStateManager::Load() { LoadFor(AppVersion::CurrentVersion()); }

void LevelStateManager::LoadFor(const AppVersion& current) {
    if (!Enabled || isLoaded) return;
    // Without a stored value the record in memory stays as it is. A blank text gives a default
    // record, with spawn index 0 rather than the -1 of Clear, and an empty version that IsTooOld
    // lets pass.
    if (auto stored = ReadStored()) {
        levelStateData = {};
        if (!Trim(*stored).empty()) ReadRecord(*stored, levelStateData);
    }
    if (IsTooOld(current)) {
        LOG_INFO("LevelStateManager data version is too old. ver: {0}", levelStateData.version);
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(
            PlayerTitleData::PlayerTitleData_Key_ContinueStage, Constants::Scene_PlayerHub);
        // Clearing comes before Save, so that an empty record under the running version replaces
        // the old one. isLoaded stays false on this path, so a later Load reads the store again.
        Delete();
        Save();
        DeleteAllWireMesh();
        return;
    }
    LoadWireMesh();
    isLoaded = true;
}

std::optional<std::string> LevelStateManager::ReadStored() const {
    if (useLocalData) return Files::ReadOrSetAside(LEVEL_STATE_FILE);
    return PlayerTitleData::Instance().TryGetPlayerTitleData(PlayerTitleData::PlayerTitleData_Key_LevelState);
}

// The remote table says, for each version of the game, which stages it changed; its first entry is the oldest
// version whose records still fit at all.
bool LevelStateManager::IsTooOld(const AppVersion& current) const {
    if (levelStateData.version.empty() || current.Patch <= 0) return false;
    const VersionManager& settings = VersionManager::Instance();
    if (!settings.RemoteSettingsDevConfig.CheckLevelStatesVersions) return false;

    AppVersion saved(levelStateData.version);
    bool first = true;
    // Say the record is from 1.2.0, the game is 1.4.0 and the table holds 1.0.0 and 1.3.0. The
    // first entry is not above 1.2.0 and passes; 1.3.0 is, so the record is too old if that entry
    // names its stage. Had the table begun with 1.3.0, the stage would not matter.
    for (auto& [name, stages] : settings.RemoteSettingsLevelStatesVersions.AsMembers()) {
        AppVersion version(name);
        bool changedStage =
            version <= current && stages.Write().find(levelStateData.stage) != std::string::npos;
        if (version > saved && (first || changedStage)) return true;
        first = false;
    }
    return false;
}

void LevelStateManager::Save() {
    if (!Enabled) return;
    // Whatever is in memory becomes the record of the active scene here, so data of another stage
    // has to be cleared before this call.
    levelStateData.version = AppVersion::CurrentVersion().Primary();
    levelStateData.stage = Constants::GetActiveSceneName();
    std::string text = WriteRecord(levelStateData);
    if (!useLocalData)
        PlayerTitleData::Instance().UpdateLevelStateTitleData(text);
    else if (!Files::WriteQuickly(LEVEL_STATE_FILE, text))
        LOG_ERROR("The state of {0} could not be saved", levelStateData.stage);
}

void LevelStateManager::Delete() {
    isLoaded = false;
    levelStateData.Clear();
    drawnMeshes.clear();
}

void LevelStateManager::CheckContinuedStage(std::string_view stage) {
    if (EqualsIgnoringCase(levelStateData.stage, stage)) return;
    levelStateData.Clear();
    Save();
    DeleteAllWireMesh();
}

bool LevelStateManager::IsOfActiveStage() const {
    return !levelStateData.stage.empty() && levelStateData.stage == Constants::GetActiveSceneName();
}

std::optional<ObjectData> LevelStateManager::GetObjectState(std::string_view name) {
    if (!IsOfActiveStage()) Delete();
    auto& objects = levelStateData.levelObjectData.objects;
    auto found = std::ranges::find(objects, name, &ObjectData::name);
    return found == objects.end() ? std::nullopt : std::optional(*found);
}

void LevelStateManager::SetObjectState(const ObjectData& state) {
    auto& objects = levelStateData.levelObjectData.objects;
    auto found = std::ranges::find(objects, state.name, &ObjectData::name);
    if (found == objects.end())
        objects.push_back(state);
    else
        *found = state;
    Save();
}

int LevelStateManager::GetPlayerSpawnPoint() {
    if (!IsOfActiveStage()) Delete();
    return levelStateData.playerStateData.spawnIndex;
}

void LevelStateManager::SetPlayerSpawnPoint(int index) {
    // Save sets this as well, but returns early when Enabled is false. Setting it here lets
    // GetPlayerSpawnPoint find the index even then.
    levelStateData.stage = Constants::GetActiveSceneName();
    levelStateData.playerStateData.spawnIndex = index;
    Save();
}

bool LevelStateManager::GetRewarded(std::string_view name) const {
    return IsOfActiveStage() && std::ranges::count(levelStateData.levelObjectData.rewarded, name) > 0;
}

void LevelStateManager::SetReward(const std::string& name) {
    // The stage is checked first because GetObjectState would clear a record of another stage.
    // GetRewarded keeps a name from entering the list twice.
    if (!IsOfActiveStage() || GetRewarded(name) || !GetObjectState(name)) return;
    levelStateData.levelObjectData.rewarded.push_back(name);
    Save();
}

void LevelStateManager::LoadWireMesh() {
    drawnMeshes.clear();
    const std::string& stage = levelStateData.stage;
    for (auto& name : Files::List(Constants::LevelState_WireFolderName)) {
        DrawnMesh wire;
        // InPart also stands in for files of other stages, which are thus deleted without being
        // loaded. With no stage name in the record, that applies to each file listed.
        bool isOfStage = !stage.empty() && name.starts_with(stage);
        // Half of one would lie there dead, in the way of a new one.
        auto loaded = isOfStage ? wire.Load(WirePath(name)) : DrawnMesh::Loaded::InPart;
        if (loaded == DrawnMesh::Loaded::Whole) drawnMeshes.push_back(std::move(wire));
        if (loaded == DrawnMesh::Loaded::InPart) DeleteWireMesh(name);
    }
}

void LevelStateManager::CreateDrawnWires() {
    if (wiresCreated) return;
    wiresCreated = SceneObject::Create("Stored wires");
    LoadWireMesh();  // anew: wires may have come and gone before a restart
    // The list is emptied before the first wire is published, so a subscriber that changes
    // drawnMeshes cannot disturb this loop.
    for (const DrawnMesh& wire : std::exchange(drawnMeshes, {})) wireStored.Publish(wire);
}

void LevelStateManager::DeleteWireMesh(std::string_view fileName) {
    // Without a separator find_last_of gives npos, and adding 1 wraps to 0, which keeps the whole
    // name.
    std::string_view name = fileName.substr(fileName.find_last_of("/\\") + 1);
    if (Files::IsPlainName(name)) Files::DeleteInBackground(WirePath(name));
}

void LevelStateManager::DeleteAllWireMesh() {
    drawnMeshes.clear();
    Files::DeleteInBackground(Constants::LevelState_WireFolderName);
}
