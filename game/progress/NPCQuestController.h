#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/backend/TitleData.h"
#include "game/foundation/Singleton.h"
#include "game/progress/QuestProgress.h"

// The villagers' quests of the day: one from each whose house stands again. A quest is offered, accepted,
// measured against the statistics from then on, and paid; the next day it is gone, however far it has come. A
// reward that was earned by then and not collected is paid out.
class NPCQuestController : public Quenlo::Singleton<NPCQuestController> {
public:
    using Quest = std::shared_ptr<const NPCQuestData>;
    static constexpr int numActiveQuestPerDay = 3;
    static constexpr const char* questsActiveStage = "Level_1x3";  // there are none until it is passed
    static constexpr const char* startDatePattern = "yyyy-MM-dd HH:mm:ss";

    Value<bool> dataLoaded{false};
    Value<bool> dataChanged{false};  // flips with every change
    TitleData::List<NPCQuestData> questList;
    NPCQuestProgressContainer progressContainer;

    void InitializeQuest();
    // Measures, fills free places and stores. The one who is rebuilding counts as having a house.
    void RefreshActiveQuest(bool forceChanged, NPCType rebuildingNpc = NPCType::None);
    void AcceptQuest(const std::string& questID);
    void OnRewardCollection(const std::string& questID);
    // For developers: an item as a quest would give it, if the catalog has it.
    static void OnRewardCollectionTest(const std::string& itemClass, const std::string& itemID);

    std::vector<Quest> ActiveQuest() const { return activeQuest; }  // a copy: every refresh makes it anew
    std::vector<std::string> AcceptedQuests();  // the ids of those that the player has taken on
    std::string GetActiveQuestByNPC(NPCType npc) const;
    Quest GetNPCQuestData(const std::string& questID) const;
    std::shared_ptr<NPCQuestProgress> GetNPCQuestProgress(const std::string& questID, bool refresh = false);
    void UpdateQuestProgress(const NPCQuestProgress& progress, bool hasChanged);
    static bool IsOfEarlierDay(const NPCQuestProgress& progress);

private:
    // True: it advanced.
    bool UpdateQuestConditionProgress(NPCQuestProgress& progress, const NPCQuestData& quest);
    void Complete(NPCQuestProgress& progress);
    void OnSingletonCreate() override;
    static bool AwaitsCollection(const NPCQuestProgress& progress);
    void CheckExpiredQuests();
    void PayForgottenRewards();
    void BeginDay();
    void Collect(NPCQuestProgress& record);  // gives the reward
    void GetRandomActiveQuests(const std::vector<NPCType>& availableNPCs);
    bool CanOffer(const NPCQuestData& quest, const std::vector<NPCType>& availableNPCs);
    void AddNewQuestToProgress(const NPCQuestData& quest);

    std::vector<Quest> activeQuest;
};
