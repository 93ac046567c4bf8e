// How far the player has come. All of it lives in the player's own values, as texts by key.

#include <algorithm>
#include <ctime>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/backend/TitleData.h"
#include "game/backend/TitleNews.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/InventoryItem.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PageInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SeenTutorialData.h"
#include "game/progress/PlayerStat.h"
#include "game/progress/QuestProgress.h"
#include "game/services/VersionManager.h"

using Keys = PlayerTitleData;

// No value means that the key is missing. Callers that need plain text use value_or(""), which
// makes a missing key and an empty text look the same.
static std::optional<std::string> Read(std::string_view key) {
    return Keys::Instance().TryGetPlayerTitleData(key);
}
// With immediate the title data is asked to save at once; by default the caller accepts a later
// save.
static void Store(const std::string& key, const std::string& value, bool immediate = false) {
    Keys::Instance().AddOrUpdatePlayerTitleData(key, value, immediate);
}

// An empty record when there is none, or none that can be read.
template <class T>
static T ReadRecordAt(const char* key) {
    T record;
    auto text = Read(key);
    // A failed read may leave the record half filled, so a fresh one is returned instead of what
    // was parsed so far.
    return text && !text->empty() && ReadRecord(*text, record) ? record : T();
}

template <class T>
static void StoreRecord(const char* key, const T& record, bool immediate = false) {
    Store(key, WriteRecord(record), immediate);
}

// Stages.

std::string PlayerData::CurrentStage() {
    // The stage set in this session wins over the stored one and is returned unchecked. Only
    // stored text is tested: without the level prefix, or with 0 as its last character, it gives
    // way to Scene_Level_1x1. That fallback is not remembered, so the next call reads the key
    // again.
    if (!currentStage.empty()) return currentStage;
    std::string stage = Read(Keys::PlayerTitleData_Key_CurrentStage).value_or("");
    bool valid = stage.starts_with(Constants::Scene_Level_Prefix) && !stage.ends_with('0');
    return valid ? stage : Constants::Scene_Level_1x1;
}

// Going back to an earlier stage changes the current stage but not the furthest one, because the
// last call stores only a stage that lies further on.
void PlayerData::SaveCurrentStage(const std::string& stage) {
    currentStage = stage;
    Store(Keys::PlayerTitleData_Key_CurrentStage, stage);
    SaveFurthestStageReached(stage);
}

static std::optional<LevelAndStage> StageAt(std::string_view key) {
    return Constants::FindStage(Read(key).value_or(""));
}

// Never moves backwards.
static void SaveFurthest(const char* key, const std::string& stage) {
    // An empty optional compares below any stage. So the first stage is stored when there is
    // nothing to compare with, and a name for which FindStage gives nothing is never stored. An
    // equal stage causes no write either.
    if (Constants::FindStage(stage) > StageAt(key)) Store(key, stage);
}

void PlayerData::SaveFurthestStageReached(const std::string& stage) {
    SaveFurthest(Keys::PlayerTitleData_Key_FurthestStageReached, stage);
}
void PlayerData::SaveFurthestStagePlayed(const std::string& stage) {
    SaveFurthest(Keys::PlayerTitleData_Key_FurthestStagePlayed, stage);
}

void PlayerData::SaveCurrentScene() {
    Store(Keys::PlayerTitleData_Key_CurrentScene, Constants::GetActiveSceneName());
}

// Keeps the continue stage in two places: in the title data, saved at once, and in the local
// settings, together with a copy of the furthest stage reached.
void PlayerData::SaveContinueStage(const std::string& stage) {
    const char *continueKey = Keys::PlayerTitleData_Key_ContinueStage,
               *furthestKey = Keys::PlayerTitleData_Key_FurthestStageReached;
    Store(continueKey, stage, true);
    std::string furthest = Read(furthestKey).value_or("");
    Settings::SetText(continueKey, stage);
    Settings::SetText(furthestKey, furthest);
    // Comes after both texts are set, so that one save covers the pair.
    Settings::SaveInBackground();
    LOG_INFO("[***] PlayerPrefs Save {0}:{1}, {2}:{3}", continueKey, stage, furthestKey, furthest);
}

// Both outputs are set in either case: on failure they become 1 and 1, whatever the attempt left
// in them, and the result false tells that they are a default.
bool PlayerData::TryGetStage(std::string_view key, int& level, int& stage) const {
    if (Constants::TryGetLevelAndStage(Read(key).value_or(""), level, stage)) return true;
    level = stage = 1;
    return false;
}

std::optional<LevelAndStage> PlayerData::FurthestStage() {
    return StageAt(Keys::PlayerTitleData_Key_FurthestStageReached);
}

// Strictly greater: with 2x3 as the furthest stage reached, 2x2 is passed but 2x3 is not. While no
// furthest stage is known, nothing counts as passed.
bool PlayerData::IsPlayerPassedLevel(int level, int stage) const {
    return FurthestStage() > LevelAndStage{level, stage};
}

// A stage that was passed counts as played even if the played key lags behind. Otherwise the
// furthest stage played must be this one or a later one, so here an equal stage is enough.
bool PlayerData::HasPlayerPlayedLevel(int level, int stage) const {
    return IsPlayerPassedLevel(level, stage) ||
           StageAt(Keys::PlayerTitleData_Key_FurthestStagePlayed) >= LevelAndStage{level, stage};
}

// "Level_2x3", or anything else of three parts.
static std::optional<LevelAndStage> SplitStage(std::string_view name) {
    // Turning x into an underscore leaves one separator: "Level_2x3" becomes "Level_2_3", splits
    // into "Level", "2" and "3", and gives level 2, stage 3. The first part is not checked and
    // parts after the third are ignored. Fewer than three parts, or a second or third part that is
    // no number, give no stage.
    auto parts = Split(Replace(std::string(name), "x", "_"), '_');
    if (parts.size() < 3) return {};
    auto level = ParseInteger(parts[1]), stage = ParseInteger(parts[2]);
    if (!level || !stage) return {};
    return LevelAndStage{int(*level), int(*stage)};
}

// A name that can't be split counts as not passed, so false does not prove that the name was
// valid.
bool PlayerData::IsPlayerPassedLevel(std::string_view stageName) const {
    auto stage = SplitStage(stageName);
    return stage && IsPlayerPassedLevel(stage->level, stage->stage);
}
bool PlayerData::HasPlayerPlayedLevel(std::string_view stageName) const {
    auto stage = SplitStage(stageName);
    return stage && HasPlayerPlayedLevel(stage->level, stage->stage);
}

// True only between reaching a stage and playing it: for 2x3 the furthest stage reached must be
// 2x3 and the furthest played 2x2. Once 2x3 is stored as played, the second comparison fails.
bool PlayerData::IndicateNextStage(int level, int stage) const {
    return FurthestStage() == LevelAndStage{level, stage} &&
           StageAt(Keys::PlayerTitleData_Key_FurthestStagePlayed) == LevelAndStage{level, stage - 1};
}

bool PlayerData::IsRararadiSaved() const { return IsPlayerPassedLevel(Constants::Level_Rararadi_Saved); }
// Derived from the furthest stage, with no flag of its own. It holds once the player is beyond the
// beginning stage, and still holds while the furthest stage is the ending one, since passing means
// being strictly beyond.
bool PlayerData::IsRararadiCorrupt() const {
    return IsPlayerPassedLevel(Constants::Level_Rararadi_CorruptBegins) &&
           !IsPlayerPassedLevel(Constants::Level_Rararadi_CorruptEnds);
}

// What was found.

bool PlayerData::FoundIn(std::string_view levelFound, const LevelProgress& progress) {
    auto found = Constants::MatchLevelPattern(levelFound);
    if (!found || found->level != progress.level) return false;
    // A stage below 1 in the progress stands for the whole level: an item found in 2x3 counts for
    // level 2 with stage 0 and for level 2 with stage 3, but not for level 2 with stage 1.
    return progress.stage < 1 || found->stage == progress.stage;
}

// Computed from the inventory at each call and not stored, so it follows items that are added or
// taken away. No progress, or the type None, gives 0.
int PlayerData::GetPlayerLevelProgress(const LevelProgress* progress) const {
    if (!progress || progress->type == ProgressType::None) return 0;
    auto counts = [type = progress->type](const ItemInstance& item) {
        auto isOf = [&](const std::string& itemClass) { return item.ItemClass == itemClass; };
        switch (type) {
            case ProgressType::HeartCrystal:
                // The id must equal the class here, so other items filed under the same class are
                // left out of the count.
                return isOf(CatalogInfo::Catalog_Item_HeartCrystal) && item.ItemId == item.ItemClass;
            case ProgressType::Treasure: return isOf(CatalogInfo::Catalog_Item_Treasure);
            case ProgressType::ColorBuddy:
                return isOf(CatalogInfo::Catalog_Item_ColorBuddy) ||
                       isOf(CatalogInfo::Catalog_Item_PremiumColorBuddy);
            default: return false;
        }
    };
    auto items = GetInventoryItems("");
    return int(std::ranges::count_if(items, [&](auto& item) {
        std::string levelFound;
        // The class is tested first, so custom data is looked up only for items of the right kind.
        // An item that does not record where it was found is not counted.
        return counts(*item) &&
               InventoryUtils::TryGetCustomData(item.get(), Constants::CustomData_Key_LevelFound,
                                                levelFound) &&
               FoundIn(levelFound, *progress);
    }));
}

PlayerPageInfo PlayerData::HubInfo() const {
    PlayerPageInfo page;
    page.playerName = "[Player]";
    page.avatar = CatalogData::Instance().GetPlayerAvatar();
    page.background = CatalogData::Instance().GetHubBackground();
    return page;
}

// Tutorials and cut-scenes.

SeenTutorialData PlayerData::GetSeenTutorials() const {
    return ReadRecordAt<SeenTutorialData>(Keys::PlayerTitleData_Key_SeenTutorial);
}

// Asking also marks: the first call for a key stores it and returns false, and later calls return
// true. Ask only when the tutorial will really be shown, or it will count as seen without having
// been.
bool PlayerData::IsTutorialAlreadySeen(const std::string& key) {
    auto seen = GetSeenTutorials();
    if (std::ranges::find(seen.OnceTutorials, key) != seen.OnceTutorials.end()) return true;
    seen.OnceTutorials.push_back(key);
    StoreRecord(Keys::PlayerTitleData_Key_SeenTutorial, seen);
    return false;
}

void PlayerData::AddSeenCutscene(int level, int stage, int index) {
    Store(Format(Constants::TitleDataKey_SeenCutSceneFlyThrough, level, stage, index), Constants::True, true);
    LOG_INFO("***** [TutorialFix] AddSeenCutscene() {0}x{1}_{2}", level, stage, index);
}

void PlayerData::RemoveSeenCutscene(int level, int stage, int index) {
    auto key = Format(Constants::TitleDataKey_SeenCutSceneFlyThrough, level, stage, index);
    // A missing key also differs from True, so removing a cut-scene that was never seen writes
    // nothing. One that was seen is set to False, and its key stays.
    if (Read(key) != Constants::True) return;
    Store(key, Constants::False, true);
    LOG_INFO("***** [TutorialFix] RemoveSeenCutscene() {0}x{1}_{2}", level, stage, index);
}

// The village, its people and their quests.

static TextMap ReadDecorations() {
    // Maps each place to the instance id of the item that decorates it. The whole map is stored
    // under one key, so a change to one place rewrites all of them.
    return GameJson::DeserializeCustomData(Read(Keys::PlayerTitleData_Key_HubDecorations).value_or(""));
}

std::string PlayerData::GetDecoration(const std::string& place) const {
    auto decorations = ReadDecorations();
    auto decoration = decorations.find(place);
    return decoration == decorations.end() ? "" : decoration->second;
}

void PlayerData::SetDecoration(const std::string& place, const std::string& instanceId) {
    auto decorations = ReadDecorations();
    decorations[place] = instanceId;
    // An empty instance id clears the place: the entry just written is erased again, so a cleared
    // place reads the same as one that was never decorated.
    if (instanceId.empty()) decorations.erase(place);
    Store(Keys::PlayerTitleData_Key_HubDecorations, GameJson::SerializeObject(decorations), true);
}

static bool Holds(const std::vector<NPCType>& list, NPCType type) {
    return std::ranges::find(list, type) != list.end();
}

// Keeps the list free of duplicates: adding a type twice leaves one entry. Removing a type that is
// not in the list changes nothing.
static void Update(std::vector<NPCType>& list, NPCType type, bool remove) {
    if (remove)
        std::erase(list, type);
    else if (!Holds(list, type))
        list.push_back(type);
}

bool PlayerData::GetCurrentRescueStatusFromPlayerTitleData(NPCType type) const {
    return Holds(
        ReadRecordAt<NPCRescueStatusContainer>(Keys::PlayerTitleData_Key_NPCRescueStatus).rescuedNPCList,
        type);
}
bool PlayerData::GetCurrentBuildingStatusFromPlayerTitleData(NPCType type) const {
    return Holds(GetRebuiltBuildings(), type);
}
std::vector<NPCType> PlayerData::GetRebuiltBuildings() const {
    return ReadRecordAt<NPCBuildingStatusContainer>(Keys::PlayerTitleData_Key_NPCBuildingStatus)
        .repairedNPCBuildingList;
}

void PlayerData::UpdateNPCRescueStatus(NPCType type, bool remove, bool) {
    auto status = ReadRecordAt<NPCRescueStatusContainer>(Keys::PlayerTitleData_Key_NPCRescueStatus);
    Update(status.rescuedNPCList, type, remove);
    StoreRecord(Keys::PlayerTitleData_Key_NPCRescueStatus, status);
    PlayFabWrapper::Instance().NPCRescuedEvent(ToText(type));
}
void PlayerData::UpdateNPCBuildingRebuildStatus(NPCType type, bool remove, bool forceSave) {
    auto status = ReadRecordAt<NPCBuildingStatusContainer>(Keys::PlayerTitleData_Key_NPCBuildingStatus);
    Update(status.repairedNPCBuildingList, type, remove);
    // Must come before the forced save, or that save would go out without the change.
    StoreRecord(Keys::PlayerTitleData_Key_NPCBuildingStatus, status);
    if (forceSave) Keys::Instance().SavePlayerTitleData(false);  // now: the ink has been paid
    PlayFabWrapper::Instance().NPCBuildingRebuildEvent(ToText(type));
}

// The first with the same goal gives way, else it comes to the end.
template <class T>
static void PutProgress(std::vector<std::shared_ptr<T>>& list, const T& progress) {
    // The search reads questID through each pointer, so the list must hold no null; the getters of
    // both containers erase nulls before the list gets here. A match is overwritten in place and
    // keeps its position: with quests A and B, progress for B replaces the second entry, while
    // progress for C becomes the third.
    auto same = std::ranges::find(list, progress.questID, &T::questID);
    if (same != list.end())
        **same = progress;
    else
        list.push_back(std::make_shared<T>(progress));
}

NPCQuestProgressContainer PlayerData::GetCurrentNPCQuest() const {
    auto container = ReadRecordAt<NPCQuestProgressContainer>(Keys::PlayerTitleData_Key_NPCQuestStatus);
    std::erase(container.questList, nullptr);
    return container;
}
void PlayerData::UpdateNPCQuestProgress(const NPCQuestProgressContainer& container, bool forceSave) {
    // Two conditions must hold for saving at once: the caller asks for it and the remote setting
    // allows it. With the setting off, forceSave has no effect on quests.
    bool immediate = forceSave && VersionManager::Instance().RemoteSettingsDevConfig.QuestCollectNoDelay;
    StoreRecord(Keys::PlayerTitleData_Key_NPCQuestStatus, container, immediate);
}
// Reads the stored container, changes one quest and writes everything back, so the other quests
// keep their progress.
void PlayerData::UpdateNPCQuestProgress(const NPCQuestProgress& progress, bool forceSave) {
    auto container = GetCurrentNPCQuest();
    PutProgress(container.questList, progress);
    UpdateNPCQuestProgress(container, forceSave);
}

std::vector<std::string> PlayerData::GetCompletedNPCQuests() const {
    auto text = Read(Keys::PlayerTitleData_Key_CompletedNPCQuest);
    // Empty text is caught before the split, so the result is a list without entries and not
    // whatever Split makes of an empty text.
    return text && !text->empty() ? Split(*text, ',') : std::vector<std::string>();
}
void PlayerData::UpdateCompletedNPCQuests(const std::string& questId) {
    auto completed = GetCompletedNPCQuests();
    // A quest completed again is left as it is, without a write. The ids are joined by commas, so
    // an id must not contain one, or it would be read back as two.
    if (std::ranges::find(completed, questId) != completed.end()) return;
    completed.push_back(questId);
    Store(Keys::PlayerTitleData_Key_CompletedNPCQuest, Join(completed, ","));
}

// Statistics and achievements.

PlayerStat PlayerData::GetPlayerStats() const {
    return ReadRecordAt<PlayerStat>(Keys::PlayerTitleData_Key_PlayerStats);
}
void PlayerData::UpdatePlayerStat(const PlayerStat& stat, bool immediateSave) {
    StoreRecord(Keys::PlayerTitleData_Key_PlayerStats, stat, immediateSave);
}

AchProgressContainer PlayerData::GetCurrentAchievements() const {
    auto container = ReadRecordAt<AchProgressContainer>(Keys::PlayerTitleData_Key_AchStatus);
    // PutProgress looks into each entry, so nulls have to go first.
    std::erase(container.achList, nullptr);
    return container;
}
void PlayerData::UpdateAchProgress(const AchProgressContainer& container, bool) {
    StoreRecord(Keys::PlayerTitleData_Key_AchStatus, container);
}
void PlayerData::UpdateAchProgress(const AchProgress& progress, bool forceSave) {
    auto container = GetCurrentAchievements();
    PutProgress(container.achList, progress);
    // Here forceSave alone decides whether to save at once; unlike for quests, no remote setting
    // is asked.
    StoreRecord(Keys::PlayerTitleData_Key_AchStatus, container, forceSave);
}

// News and terms.

static std::string Today() {
    std::time_t now = std::time(nullptr);
    std::tm local{};
    char text[16];
    // Gives year, month and day in local time, so the day changes at local midnight. The text
    // takes ten characters and a terminator, which fit into the sixteen.
    std::strftime(text, sizeof text, "%Y-%m-%d", localtime_r(&now, &local));
    return text;
}

MOTDStatus PlayerData::GetTitleNewsStatus() const {
    return ReadRecordAt<MOTDStatus>(Keys::PlayerTitleData_Key_TitleNewsStatus);
}
void PlayerData::UpdateTitleNewsStatus(const MOTDStatus& status) {
    StoreRecord(Keys::PlayerTitleData_Key_TitleNewsStatus, status);
    // HasNewTitleNews reads the status back from the title data, so the flag can be refreshed only
    // after the store above.
    unseenTitleNews = HasNewTitleNews();
}
void PlayerData::UpdateTitleNewsStatus(const std::string& itemId, const std::string& lastSeen) {
    auto status = GetTitleNewsStatus();
    auto known = std::ranges::find(status.items, itemId, &MOTDStatusItem::ItemID);
    // A known item only gets the new time, which keeps one entry for each news item.
    if (known != status.items.end())
        known->LastSeenTimestamp = lastSeen;
    else
        status.items.push_back({itemId, lastSeen});
    UpdateTitleNewsStatus(status);
}

// News count as unseen again on the next day.
bool PlayerData::HasNewTitleNews() const {
    // Before the title data is loaded there is nothing to compare, so no news is reported as new.
    if (!TitleData::Instance().dataLoaded.Get()) return false;
    auto status = GetTitleNewsStatus();
    std::string today = Today();
    return std::ranges::any_of(TitleNews::Instance().availableNews, [&](auto& news) {
        auto seen = std::ranges::find(status.items, news->ItemID, &MOTDStatusItem::ItemID);
        // Only the start of the timestamp is compared, so a time of day after the date does not
        // matter. The timestamp must begin with the local date in the form that Today writes, or
        // the item counts as unseen.
        return seen == status.items.end() || !seen->LastSeenTimestamp.starts_with(today);
    });
}

// Forgets the status of news that are no longer available, so that the record does not keep
// growing. The list of available news must be filled before the call: with an empty list every
// entry is dropped.
void PlayerData::UpdateAvailableTitleNews() {
    auto status = GetTitleNewsStatus();
    auto& available = TitleNews::Instance().availableNews;
    bool gone = std::erase_if(status.items, [&](auto& item) {
        return std::ranges::none_of(available, [&](auto& news) { return news->ItemID == item.ItemID; });
    });
    // The update stores the shortened list and refreshes the flag itself. If nothing was dropped,
    // only the flag is computed again and no write is needed.
    if (gone) return UpdateTitleNewsStatus(status);
    unseenTitleNews = HasNewTitleNews();
}

bool PlayerData::HasAcceptedToS() const {
    // Goes through the setting functions and not through Read and Store like the other values
    // here. A missing setting counts as not accepted.
    return Keys::LoadSettingBool(Keys::PlayerTitleData_Key_AcceptedToS).value_or(false);
}
void PlayerData::SetAcceptedToS(bool accepted) {
    Keys::SaveSetting(Keys::PlayerTitleData_Key_AcceptedToS, ToText(accepted));
}
