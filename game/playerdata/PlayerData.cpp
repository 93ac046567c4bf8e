/*
 * Makes the one PlayerData with its managers, and starts the rest of the game's progress once the
 * player's values and the title's data are both loaded. Loading and saving go through one loader,
 * which reads from the disk or from the service depending on the login at the moment it is first
 * needed. When a device changes hands, the files of one account are moved into a folder and the
 * memory is emptied, so that the next player starts with a new loader. Endpoints that failed are
 * kept in a list until they succeed or the game restarts, and the recovery is then reported.
 */
#include "game/playerdata/PlayerData.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "game/backend/CloudScriptManager.h"
#include "game/backend/DropsManager.h"
#include "game/backend/FriendManager.h"
#include "game/backend/LastExchange.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/backend/TitleData.h"
#include "game/backend/TitleNews.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/LoadPlayerFromDisk.h"
#include "game/playerdata/LoadPlayerFromPlayFab.h"
#include "game/playerdata/LocalizationData.h"
#include "game/playerdata/NotSavedYet.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/LevelStateManager.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/QuestProgress.h"
#include "game/progress/StatManager.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/prizes/VersusChallengeController.h"

static PlayerData* existing = nullptr;
// True while the constructor runs. A request from inside it then ends in an error instead of in
// endless recursion.
static bool building = false;

PlayerData& PlayerData::Instance() {
    if (existing) return *existing;
    if (building) throw Error("the player data is asked for while it is being made");
    building = true;
    // The destructor clears the flag on an exception as well, so a failed construction does not
    // block later calls.
    struct Built {
        ~Built() { building = false; }
    } built;
    existing = &Loop::Get().Part<PlayerData>();
    return *existing;
}

bool PlayerData::Exists() { return existing != nullptr; }

void PlayerData::WaitForInstance(std::function<void()> action) {
    if (!action)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "PlayerData WaitForInstance has no action");
    if (Exists()) return action();
    // The action is captured by copy because it runs after this call has returned.
    EveryFrameEnd().First([](float) { return Exists(); }).Subscribe([action](float) { action(); });
}

// This can be the call that makes the loader, and so settles the choice between disk and service.
IPlayerDataLoader* PlayerData::Loader() { return existing ? &existing->GetDataLoader() : nullptr; }

PlayerData::PlayerData() : playerName(Localization::Find("Drawing/DefaultName").value_or("[RARARADI]")) {
    playerLogin = std::make_unique<PlayerLogin>(*this);
    // The bare index expression is what inserts the empty list for a type.
    for (auto type : EnumValues<SketchbookDrawingType>()) sketchbookDrawings[type];
    for (auto type : EnumValues<PencilType>()) pencils[type] = LoadoutState::None;
    for (auto type : EnumValues<ToolType>()) tools[type] = LoadoutState::None;
    CatalogData::Instance().WaitForLogin();
    purchaseManager = std::make_unique<PurchaseManager>(*this);
    currencyManager = std::make_unique<CurrencyManager>(*this);
    TitleData::Instance().WaitForLogin();
    PlayerTitleData::Instance().WaitForLogin();
    TitleNews::Instance().WaitForLogin();
    cloudScriptManager = std::make_unique<CloudScriptManager>(*this);
    friendManager = std::make_unique<FriendManager>(*this);
    WatchLoadedFlags();
    Loop::Get().Part<NotSavedYet>();
}

PlayerData::~PlayerData() {
    // The handlers capture this, so they are dropped before anything else of the object goes.
    subscriptions.Dispose();
    existing = nullptr;
}

static void ReadGoals() {
    NPCQuestController::Instance().InitializeQuest();
    AchievementManager::Instance().InitializeQuest();
}

void PlayerData::WatchLoadedFlags() {
    // Used in two ways. After Combine the pair holds two different flags, both loaded. After
    // Pairwise it holds the former and the present value of one flag, so true after true means
    // that the values were loaded again without having been away.
    auto both = [](const std::pair<bool, bool>& loaded) { return loaded.first && loaded.second; };
    auto isTrue = [](bool loaded) { return loaded; };
    auto valuesLoaded = PlayerTitleData::Instance().dataLoaded.AsStream();

    subscriptions += valuesLoaded.Where(isTrue).Subscribe([this](bool) { SetupSelected(); });
    // Distinct drops repeats of the same result, so another true from one flag while both are
    // loaded does not run the handler again.
    subscriptions += valuesLoaded.Combine(TitleNews::Instance().dataLoaded.AsStream())
                         .Select(both)
                         .Distinct()
                         .Where(isTrue)
                         .Subscribe([this](bool) { UpdateAvailableTitleNews(); });
    subscriptions += valuesLoaded.Combine(TitleData::Instance().dataLoaded.AsStream())
                         .Select(both)
                         .Distinct()
                         .Where(isTrue)
                         .Subscribe([this](bool) { StartManagers(); });
    // A login in the middle of play may bring what was achieved on another device. It is read before the
    // villagers hear of it, who look at their quests and so store them.
    subscriptions += valuesLoaded.Pairwise().Where(both).Subscribe([](auto&) {
        StatManager::Instance().OnPlayerDataLoaded();
        ReadGoals();
    });
}

// In this order: each may ask the ones before it. After a change of account they start anew.
void PlayerData::StartManagers() {
    // The stored values are corrected before a manager starts from them.
    MigratePlayerTitleData();
    LevelStateManager::Instance().Delete();
    LevelStateManager::Instance().Load();
    StatManager::Instance().OnPlayerDataLoaded();
    ReadGoals();
    VersusChallengeController::Instance().InitializeQuest();
    DropsManager::Instance().Init();
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::localization_loaded);
    LocalizationData::IsLocalized = true;
}

// Players of an old version met the farmer before the tutorial that now introduces him.
void PlayerData::MigratePlayerTitleData() {
    auto stage = PlayerTitleData::Instance().TryGetPlayerTitleData(
        PlayerTitleData::PlayerTitleData_Key_FurthestStageReached);
    // A missing value is unequal to the stage, so a player without a furthest stage is left as he
    // is.
    if (stage == Constants::Scene_Level_1x1) Migrate1x1Ftue();
}

// Takes away the marks of cutscenes 2 and 4 of level 1x1, and the farmer's rescue if one of those
// marks was there. The result tells whether a mark was removed, even when the farmer was not in
// the list.
bool PlayerData::Migrate1x1Ftue() {
    auto& values = PlayerTitleData::Instance();
    bool changed = false;
    for (int scene : {2, 4}) {
        auto key = Format(Constants::TitleDataKey_SeenCutSceneFlyThrough, 1, 1, scene);
        if (values.TryGetPlayerTitleData(key) != Constants::True) continue;
        RemoveSeenCutscene(1, 1, scene);
        changed = true;
    }
    if (!changed) return false;
    const char* key = PlayerTitleData::PlayerTitleData_Key_NPCRescueStatus;
    NPCRescueStatusContainer rescued;
    auto text = values.TryGetPlayerTitleData(key);
    // The erase returns how many entries went. With no text, an unreadable one or no farmer in it,
    // nothing is written back.
    if (!text || !ReadRecord(*text, rescued) || !std::erase(rescued.rescuedNPCList, NPCType::Farmer))
        return true;
    values.AddOrUpdatePlayerTitleData(key, WriteRecord(rescued), true);
    LOG_INFO("***** [TutorialFix] NPC Removed: {0}", NPCType::Farmer);
    return true;
}

// A login that comes after the first call does not change the loader. ForgetPlayer drops it, and
// the next call then chooses anew.
IPlayerDataLoader& PlayerData::GetDataLoader() {
    if (loader) return *loader;
    // Without the result of a login there would be nothing to load from the service.
    if (playerLogin->loggedIn.Get() && playerLogin->lastLoginResult)
        loader = std::make_unique<LoadPlayerFromPlayFab>(*this);
    else
        loader = std::make_unique<LoadPlayerFromDisk>(*this);
    return *loader;
}

void PlayerData::LoadPlayerData() {
    auto& from = GetDataLoader();
    // An inventory that is already there may hold unsaved changes, which the load below would
    // replace.
    if (from.playerInventory()) from.SavePlayer();  // a further start in the same run
    from.LoadPlayerData();
    if (!dynamic_cast<LoadPlayerFromDisk*>(&from)) return;
    AddCurrencyIfOldSteamSavesLoad();
    if (!playerDataLoaded.Get()) playerDataLoaded = true;
}

void PlayerData::SavePlayerData() {
    // The player's files are written as one group before an exchange of the possessions is asked
    // for.
    Files::Together([this] { GetDataLoader().SavePlayer(); });
    playerLogin->possessions.ExchangeSoon();
}

void PlayerData::SaveTogether(const std::function<void()>& deal) {
    Files::Together([&] {
        deal();
        // Saved inside the same group as the deal. In a group of its own, a kill between the two
        // could leave new items beside old values.
        PlayerTitleData::Instance().SavePlayerTitleData(false);
    });
}

void PlayerData::StartDefaultLogin() { playerLogin->StartDefaultLogin(); }
void PlayerData::StartLogin(LoginIdentityProvider type, const LoginRequest& request) {
    playerLogin->StartLogin(type, request);
}
const LoginResult* PlayerData::LastLoginResult() const { return playerLogin->lastLoginResult.get(); }
void PlayerData::Destroy() { playerLogin->Destroy(); }

// One device, several players. The files of those who are away lie in a folder each. They are only renamed,
// which needs no room on the disk.

static constexpr const char* PLAYERS_FOLDER = "Players/";

static std::string FolderOf(const std::string& accountId) {
    // The account id becomes part of a path, so it is first turned into a valid file name.
    return PLAYERS_FOLDER + DrawingData::GetValidFilename(accountId) + "/";
}

bool PlayerData::IsDeviceShared() { return !Files::List(PLAYERS_FOLDER).empty(); }

// The inventory last: it tells which records are the player's.
static std::vector<std::string> FilesOfPlayer(const ItemInstances& items) {
    std::vector<std::string> files;
    for (auto& item : items)
        if (auto record = DrawingItemInstance::RecordFile(*item); !record.empty()) files.push_back(record);
    files.insert(files.end(),
                 {"SketchbookDrawings", Constants::LevelState_WireFolderName, LastExchange::VALUES_FILE,
                  LastExchange::POSSESSIONS_FILE, FileService::File_JSON_PlayerTitleData,
                  FileService::File_JSON_VirtualCurrencies, FileService::File_JSON_ProfileInfo,
                  FileService::File_JSON_Friends, FileService::File_JSON_CustomData,
                  FileService::File_JSON_Inventory});
    return files;
}

// Moves the account's files from its folder to their usual places. A file that already lies in its
// place is not overwritten and counts as done. The first failed move ends the loop with false, and
// a further call goes on with what is left; an empty folder gives true.
bool PlayerData::BringFilesBack(const std::string& accountId) {
    std::string folder = FolderOf(accountId);
    return std::ranges::all_of(Files::List(folder), [&](auto& file) {
        return Files::Exists(file) || Files::Move(folder + file, file);
    });
}

bool PlayerData::PutFilesAway(const std::string& accountId) {
    if (!BringFilesBack(accountId)) return false;  // the game may have been killed in the middle of this
    auto& from = GetDataLoader();
    // Without an inventory there is nothing to save, but the list of files below is made from its
    // items, so it is set first.
    if (!from.playerInventory())
        from.SetInventory();
    else
        from.SavePlayer();
    // A save that ended after the moves would put a file of this player back in the old place,
    // where the next one would find it.
    if (!Files::WaitForSaves()) return false;

    std::string folder = FolderOf(accountId);
    for (auto& file : FilesOfPlayer(GetInventoryItems(""))) {
        // One failed move brings back those that went before it. The data in memory is still
        // complete then, so the player can go on.
        if (Files::Move(file, folder + file)) continue;
        if (!BringFilesBack(accountId)) LOG_ERROR("Some files of {0} are still in {1}", accountId, folder);
        return false;
    }
    ForgetPlayer();
    return true;
}

// Lists and states are emptied while their map entries stay, because the constructor that inserts
// them does not run again for the next player.
void PlayerData::ForgetPlayer() {
    for (auto& [type, list] : sketchbookDrawings) list.clear();
    for (auto& [type, state] : pencils) state = LoadoutState::None;
    for (auto& [type, state] : tools) state = LoadoutState::None;
    // No selection at all, rather than zeros: until SetupSelected has read the next player's
    // values, nothing is stored over them.
    selected.reset();
    currentStage.clear();
    currentTool.reset();
    CollectDrawings.clear();
    currencyManager->Forget();
    playerProfileInfo = std::nullopt;
    playerFriends = std::nullopt;
    loader.reset();
}

// Calls that failed.

void PlayerData::AddRetryOp(const std::string& endpoint) {
    // An endpoint that fails several times is listed once, so one success is enough to clear it.
    if (std::ranges::find(retryOps, endpoint) == retryOps.end()) retryOps.push_back(endpoint);
}

void PlayerData::UpdateRetryOp(const std::string& endpoint) {
    // Goes on only when this call removed the last open endpoint. After A and B failed, the
    // success of A reports nothing and that of B reports the reconnection; an endpoint that is not
    // in the list is ignored.
    if (!std::erase(retryOps, endpoint) || !retryOps.empty()) return;
    AnalyticsManager::ReconnectionRetryEvent();
    PlayFabWrapper::Instance().ReconnectionRetryEvent();
}

void PlayerData::SetRestarted(const std::string& endpoint) {
    restartedEndpoint = endpoint;
    // Calls that succeed after the restart are then not reported as retries too.
    retryOps.clear();
}

void PlayerData::UpdateRestarted() {
    if (restartedEndpoint.empty()) return;
    AnalyticsManager::ReconnectionRestartEvent(restartedEndpoint);
    PlayFabWrapper::Instance().ReconnectionRestartEvent(restartedEndpoint);
    // The empty name makes sure that a restart is reported once, however many calls succeed after
    // it.
    SetRestarted("");
}

void PlayerData::InventoryReport() const {
    // Counts the map's entries, which include pencils in state None, so this is not the number the
    // player owns.
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "  pencils: {0}", pencils.size());
    for (auto& [type, list] : sketchbookDrawings)
        ChannelLogger::LogChannel("playfab", LogSeverity::Message, "  _sketchbookDrawings: {0}:{1}", type,
                                  list.size());
}
