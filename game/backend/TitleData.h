#pragma once

#include <any>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Stream.h"
#include "game/backend/PlayFabEvents.h"
#include "game/backend/TitleDataRecords.h"
#include "game/progress/QuestTypes.h"

struct AchData;
struct NPCQuestData;

// The settings that hold for all players, as JSON texts by key: first those that ship with the game, after a
// login those of the service. Records are read on first use and shared.
class TitleData {
public:
    static TitleData& Instance();

    static constexpr const char* TitleData_Key_Tree_Data = "Tree_Data";
    static constexpr const char* TitleData_Key_NPC_Dialog = "NPCDialog";
    static constexpr const char* TitleData_Key_NPC_Quest = "NPCQuest";
    static constexpr const char* TitleData_Key_Achievements = "Achievements";
    static constexpr const char* TitleData_Key_DropData = "DropData";
    static constexpr const char* TitleData_Key_RewardDropData = "RewardDropData";
    static constexpr const char* TitleData_Key_NPCRebuild = "NPCRebuild";
    static constexpr const char* TitleData_Key_GameConfig = "GameConfig";
    static constexpr const char* TitleData_Key_VS_Challenge = "VSChallenge";

    template <class T>
    using List = std::shared_ptr<const std::vector<T>>;

    Value<bool> dataLoaded{true};  // so that nobody waits for the service

    void WaitForLogin();  // once, when the player data object is made
    void OfflineFillTitleData();

    std::optional<std::string> TryGetTitleData(std::string_view key) const;
    std::string GetTitleData(std::string_view key, std::string_view otherwise) const;
    bool VerifyDataLoaded() const { return titleData.has_value(); }

    std::shared_ptr<const GameConfig> GetGameConfig();
    std::optional<TreeData> GetTreeData(TreeType type, int level);
    std::string GetNPCDialog(NPCType type);  // in the player's language
    List<NPCQuestData> GetNPCQuestData();
    List<NPCQuestData> GetVSChallengeDataData();
    List<AchData> GetAchData();
    std::shared_ptr<const AchData> GetAchDataByID(std::string_view id);
    List<DropsData> GetDropsData();
    List<RewardDropsData> GetRewardDropData();
    List<NPCRebuildData> GetNPCRebuildDatas();

private:
    void ReadFromService();
    void OnRead(const TitleDataEvent& event);
    void Install(TextMap data);
    // The record of a key, read once; an empty one when the text is missing or cannot be read.
    template <class T>
    std::shared_ptr<const T> Cached(const char* key, T (*read)(std::string_view));

    std::optional<TextMap> titleData;
    std::map<std::string, std::any, std::less<>> cache;
    Subscriptions subscriptions;
    std::map<TitleDataType, Subscription> retries;  // of reads that have failed
};
