/*
 * Keeps the title settings as one map of texts and turns them into records when they are asked
 * for. WaitForLogin fills the map from the local data at once; a successful login then requests
 * both title types, and their answers come back as events to OnRead. Both sources go through
 * Install, which also empties the record cache. The typed getters read through Cached, so they
 * share one record per key until the next Install.
 */
#include "game/backend/TitleData.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/GameJson.h"
#include "game/foundation/LoadingProgress.h"
#include "game/playerdata/DataMocks.h"
#include "game/progress/QuestData.h"

static constexpr float TITLE_RETRY_INTERVAL = 60;

TitleData& TitleData::Instance() { return Loop::Get().Part<TitleData>(); }

void TitleData::WaitForLogin() {
    subscriptions += PlayFabWrapper::EventStream<TitleDataEvent>().Subscribe([this](auto& event) {
        // The stream also carries types that are not title data; those are ignored here.
        if (event->type == TitleDataType::Title || event->type == TitleDataType::TitleInternal)
            OnRead(*event);
    });
    subscriptions += PlayFabWrapper::EventStream<LoginEvent>().Subscribe([this](auto& event) {
        if (event->Success()) ReadFromService();
    });
    OfflineFillTitleData();
}

void TitleData::OfflineFillTitleData() { Install(DataMocks::Instance().GetTitleData()); }

void TitleData::ReadFromService() {
    for (auto type : {TitleDataType::Title, TitleDataType::TitleInternal}) {
        LoadingProgress::Instance().AddInternalProgress(Format("GetTitleData {0}", type));
        PlayFabWrapper::Instance().GetTitleData(type);
    }
}

void TitleData::OnRead(const TitleDataEvent& event) {
    LoadingProgress::Instance().AddInternalProgress(
        Format("GetTitleData {0} {1}", event.type, event.Success() ? "Success" : "Failed"));
    auto& retry = retries[event.type];
    if (event.Success()) {
        retry.Dispose();
        // An answer without entries leaves the present texts in place.
        if (event.titleData && !event.titleData->empty()) Install(*event.titleData);
        return;
    }
    // One timer per type is enough: while it runs, further failures must not start another. It
    // repeats until a read of that type succeeds.
    if (retry) return;
    retry = Interval(TITLE_RETRY_INTERVAL, ClockKind::Real).Subscribe([type = event.type](int) {
        PlayFabWrapper::Instance().GetTitleData(type, false);
    });
    subscriptions += retry;
}

void TitleData::Install(TextMap data) {
    titleData = std::move(data);
    // Records made from the old texts must go, or the getters would keep returning them. Callers
    // that still hold one keep it alive through their own pointer.
    cache.clear();
    dataLoaded = true;
}

std::optional<std::string> TitleData::TryGetTitleData(std::string_view key) const {
    if (!dataLoaded.Get() || !titleData) return {};
    auto found = titleData->find(std::string(key));
    return found == titleData->end() ? std::nullopt : std::optional(found->second);
}

// The fallback serves only a missing key; a text that is present but empty is returned as it is.
std::string TitleData::GetTitleData(std::string_view key, std::string_view otherwise) const {
    return TryGetTitleData(key).value_or(std::string(otherwise));
}

template <class T>
std::shared_ptr<const T> TitleData::Cached(const char* key, T (*read)(std::string_view)) {
    auto& slot = cache[key];
    // The cast gives null for a slot that was just created, so only then is the text parsed.
    if (auto* known = std::any_cast<std::shared_ptr<const T>>(&slot)) return *known;
    auto record = std::make_shared<T>();
    try {
        auto text = TryGetTitleData(key);
        if (text && !text->empty()) *record = read(*text);
    } catch (const std::exception& error) {
        LOG_ERROR("The title data \"{0}\" cannot be read: {1}", key, error.what());
    }
    // An empty record after a missing or unreadable text is stored too, so a bad text is parsed
    // and logged once per Install, not on every call.
    slot = std::shared_ptr<const T>(record);
    return record;
}

static GameConfig ReadGameConfig(std::string_view text) {
    GameConfig config;
    ReadRecord(text, config);
    return config;
}

std::shared_ptr<const GameConfig> TitleData::GetGameConfig() {
    return Cached(TitleData_Key_GameConfig, ReadGameConfig);
}

// Trees are grouped by the type's name, but each entry must still match both type and level; the
// first match is copied out.
std::optional<TreeData> TitleData::GetTreeData(TreeType type, int level) {
    auto trees = Cached(TitleData_Key_Tree_Data, GameJson::DeserializeTreeData);
    auto found = trees->find(ToText(type));
    if (found != trees->end())
        for (auto& tree : found->second)
            if (tree.type == type && tree.level == level) return tree;
    ChannelLogger::LogChannel("playfab", LogSeverity::Error,
                              "GetTreeData failed to retrieve tree data for {0} {1}", type, level);
    return {};
}

// Empty when the character has no texts or none in the current language; no other language is
// tried.
std::string TitleData::GetNPCDialog(NPCType type) {
    auto dialogs = Cached(TitleData_Key_NPC_Dialog, GameJson::DeserializeNPCDialog);
    auto texts = dialogs->find(type);
    if (texts == dialogs->end()) return {};
    auto text = texts->second.find(Localization::Current().code);
    return text == texts->second.end() ? "" : text->second;
}

TitleData::List<NPCQuestData> TitleData::GetNPCQuestData() {
    return Cached(TitleData_Key_NPC_Quest, GameJson::DeserializeNPCQuest);
}
TitleData::List<NPCQuestData> TitleData::GetVSChallengeDataData() {
    return Cached(TitleData_Key_VS_Challenge, GameJson::DeserializeNPCQuest);
}
TitleData::List<AchData> TitleData::GetAchData() {
    return Cached(TitleData_Key_Achievements, GameJson::DeserializeAchievements);
}
TitleData::List<DropsData> TitleData::GetDropsData() {
    return Cached(TitleData_Key_DropData, GameJson::DeserializeDropsData);
}
TitleData::List<RewardDropsData> TitleData::GetRewardDropData() {
    return Cached(TitleData_Key_RewardDropData, GameJson::DeserializeRewardDropsData);
}
TitleData::List<NPCRebuildData> TitleData::GetNPCRebuildDatas() {
    return Cached(TitleData_Key_NPCRebuild, GameJson::DeserializeNPCRebuildData);
}

std::shared_ptr<const AchData> TitleData::GetAchDataByID(std::string_view id) {
    auto achievements = GetAchData();
    // The result points at one entry but shares ownership of the whole list, so it stays valid
    // after the cache is cleared. An unknown id gives a null pointer.
    for (auto& one : *achievements)
        if (one.ID == id) return {achievements, &one};
    return {};
}
