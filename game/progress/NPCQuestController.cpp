/*
 * Picks the quests of the day, measures the accepted ones and pays their rewards.
 * progressContainer holds the stored records, and activeQuest the matching quest data, which
 * RefreshActiveQuest rebuilds from them. InitializeQuest has to run first, since a refresh does
 * nothing without questList; it clears old records, refreshes and, at the end of the frame, pays
 * rewards left uncollected. Later, accepting a quest or a new day in the hub leads back to
 * RefreshActiveQuest, which also fills free places and stores the result.
 */
#include "game/progress/NPCQuestController.h"

#include <algorithm>

#include "engine/core/DateTime.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/NPCRewardItem.h"
#include "game/progress/QuestData.h"
#include "game/progress/StatManager.h"
#include "game/services/AnalyticsManager.h"

void NPCQuestController::OnSingletonCreate() {
    Scenes::WhenLoaded()
        .Where([](const std::string& scene) { return scene == Constants::Scene_PlayerHub; })
        .Subscribe(this, [this] { BeginDay(); });
}

void NPCQuestController::InitializeQuest() {
    questList = TitleData::Instance().GetNPCQuestData();
    progressContainer = PlayerData::Instance().GetCurrentNPCQuest();
    activeQuest.clear();
    // Old records go before the refresh, so that it can fill their places at once.
    CheckExpiredQuests();
    RefreshActiveQuest(false);
    dataLoaded = true;
    // Not before all of the player's data is there: a reward has to be stored with its record.
    EveryFrameEnd().Once(this, [this] { PayForgottenRewards(); });
}

bool NPCQuestController::IsOfEarlierDay(const NPCQuestProgress& progress) {
    auto start = DateTime::Read(progress.startDate, startDatePattern);
    // Compares with last midnight, not with 24 hours: a quest from 23:50 is of an earlier day at
    // 00:10. An unreadable date gives false.
    return start && *start < DateTime::LocalNow().Date();
}

// Its time may have run out on the screen since.
bool NPCQuestController::AwaitsCollection(const NPCQuestProgress& progress) {
    if (progress.status == NPCQuestStatus::Completed) return true;
    auto completed = PlayerData::Instance().GetCompletedNPCQuests();
    return progress.status == NPCQuestStatus::Expired && std::ranges::count(completed, progress.questID);
}

// One whose date cannot be read, or is still to come since the clock was set back, has begun today: it is
// neither lost nor there for ever.
void NPCQuestController::CheckExpiredQuests() {
    if (questList->empty()) return;
    DateTime now = DateTime::LocalNow();
    for (auto& progress : progressContainer.questList) {
        auto start = DateTime::Read(progress->startDate, startDatePattern);
        if (!start || *start > now) progress->startDate = now.Write(startDatePattern);
    }
    auto completed = PlayerData::Instance().GetCompletedNPCQuests();
    std::erase_if(progressContainer.questList, [&](auto& progress) {
        // This relies on the order of NPCQuestStatus: what ranks below Completed is unfinished
        // here, though the completed list already has its id.
        bool wasFinishedElsewhere =
            progress->status < NPCQuestStatus::Completed && std::ranges::count(completed, progress->questID);
        // Earned rewards stay in the list although their day is over, because PayForgottenRewards
        // still needs the records.
        return wasFinishedElsewhere || (IsOfEarlierDay(*progress) && !AwaitsCollection(*progress));
    });
}

void NPCQuestController::PayForgottenRewards() {
    if (questList->empty()) return;  // nothing says what the rewards are
    auto isForgotten = [](auto& progress) {
        return IsOfEarlierDay(*progress) && AwaitsCollection(*progress);
    };
    auto& records = progressContainer.questList;
    if (std::ranges::none_of(records, isForgotten)) return;
    // The copy shares the records but is a list of its own, so the loop holds even if paying
    // changes progressContainer. Collect marks them as RewardCollected, after which isForgotten no
    // longer matches, so the erase below goes by the day alone.
    for (auto& progress : std::vector(records))
        if (isForgotten(progress)) Collect(*progress);
    std::erase_if(records, [](auto& progress) { return IsOfEarlierDay(*progress); });
    RefreshActiveQuest(true);
}

// For a game that was left open over midnight. What the player has taken on stays until the next start.
void NPCQuestController::BeginDay() {
    auto isOver = [](auto& progress) {
        bool isTakenOn = progress->status == NPCQuestStatus::InProgress || AwaitsCollection(*progress);
        return IsOfEarlierDay(*progress) && !isTakenOn;
    };
    if (std::erase_if(progressContainer.questList, isOver)) RefreshActiveQuest(true);
}

static std::vector<NPCType> FolkWithHouses(NPCType rebuilding) {
    auto folk = PlayerData::Instance().GetRebuiltBuildings();
    if (rebuilding != NPCType::None && !std::ranges::count(folk, rebuilding)) folk.push_back(rebuilding);
    return folk;
}

void NPCQuestController::RefreshActiveQuest(bool forceChanged, NPCType rebuildingNpc) {
    if (!questList || !StatManager::CheckStageComplete(questsActiveStage)) return;
    auto& records = progressContainer.questList;
    bool changed = forceChanged;
    activeQuest.clear();
    for (auto& progress : records) {
        Quest quest = GetNPCQuestData(progress->questID);
        // A record whose quest is no longer in questList is left out of activeQuest, yet still
        // takes up one of the day's places.
        if (!quest) continue;
        activeQuest.push_back(quest);
        // The |= calls the update even when changed is already true, so each quest in progress is
        // measured.
        if (progress->status == NPCQuestStatus::InProgress)
            changed |= UpdateQuestConditionProgress(*progress, *quest);
    }

    auto folk = FolkWithHouses(rebuildingNpc);
    size_t before = records.size();
    // With two houses and one record the limit is min(2, 3) = 2, and a place is free. With four
    // houses and three records it is 3, and nothing is added.
    if (before < std::min<size_t>(folk.size(), numActiveQuestPerDay)) GetRandomActiveQuests(folk);
    changed |= records.size() > before;

    PlayerData::Instance().UpdateNPCQuestProgress(progressContainer, changed);
    LOG_DEBUG("[Q]need to change: {0}", changed);
    if (changed) dataChanged = !dataChanged;
}

// By falling priority down to 1, and the rest by chance.
void NPCQuestController::GetRandomActiveQuests(const std::vector<NPCType>& availableNPCs) {
    auto completed = PlayerData::Instance().GetCompletedNPCQuests();
    std::vector<Quest> candidates;
    // Each candidate shares ownership of the whole list while pointing at one quest, so nothing is
    // copied and the pointer stays valid if questList is replaced.
    for (auto& quest : *questList)
        if (!std::ranges::count(completed, quest.ID)) candidates.emplace_back(questList, &quest);
    // Sorted upwards, so the highest priority is at the back: 0, 0, 2, 5 gives 5, then 2, then one
    // of the two zeros by chance. Among equals of 1 or more, the later in questList comes first.
    std::ranges::stable_sort(candidates, {}, [](auto& quest) { return quest->Priority; });

    while (progressContainer.questList.size() < numActiveQuestPerDay && !candidates.empty()) {
        int count = int(candidates.size());
        auto picked =
            candidates.begin() + (candidates.back()->Priority >= 1 ? count - 1 : Random::Range(0, count));
        if (CanOffer(**picked, availableNPCs)) {
            activeQuest.push_back(*picked);
            AddNewQuestToProgress(**picked);
        }
        // Removed whether it was offered or not; otherwise a refused quest of high priority would
        // be picked again without end.
        candidates.erase(picked);
    }
}

bool NPCQuestController::CanOffer(const NPCQuestData& quest, const std::vector<NPCType>& availableNPCs) {
    if (!quest.Prerequisite.empty() && !StatManager::CheckStageComplete(quest.Prerequisite)) return false;
    // activeQuest grows as quests are picked, so this also limits a villager to one quest within a
    // single filling.
    return std::ranges::count(availableNPCs, quest.npcType) && !GetNPCQuestProgress(quest.ID) &&
           std::ranges::none_of(activeQuest, [&](auto& active) { return active->npcType == quest.npcType; });
}

void NPCQuestController::AddNewQuestToProgress(const NPCQuestData& quest) {
    auto& progress = *progressContainer.questList.emplace_back(std::make_shared<NPCQuestProgress>());
    progress.questID = quest.ID;
    progress.startDate = DateTime::LocalNow().Write(startDatePattern);
    for (int index = 0; index < std::ssize(quest.Condition); index++)
        progress.conditionProgressList.push_back({.conditionIndex = index});
}

void NPCQuestController::AcceptQuest(const std::string& questID) {
    auto progress = GetNPCQuestProgress(questID);
    Quest quest = GetNPCQuestData(questID);
    if (!progress || !quest || progress->status != NPCQuestStatus::Open) return;
    // The starting values have to be in place before the refresh below, which already measures
    // this quest as one in progress.
    for (auto& condition : progress->conditionProgressList)
        condition.startingStat =
            StatManager::Instance().GetLatestQuestConditionProgress(quest.get(), condition.conditionIndex);
    progress->status = NPCQuestStatus::InProgress;
    // With the old date CheckExpiredQuests would drop it at the next start on the same day, as an
    // unfinished quest of yesterday.
    if (IsOfEarlierDay(*progress))  // the village was left open over midnight
        progress->startDate = DateTime::LocalNow().Write(startDatePattern);
    RefreshActiveQuest(true);
}

bool NPCQuestController::UpdateQuestConditionProgress(NPCQuestProgress& progress, const NPCQuestData& quest) {
    // A stage also counts when it was passed before the quest was accepted.
    bool countsFromZero = quest.ActionType == PlayerActionType::Complete &&
                          quest.ActionAttribute == PlayerActionAttribute::Level;
    float before = StatManager::GetProgressShare(&quest, &progress);
    if (!StatManager::Instance().MeasureConditions(quest, progress, countsFromZero))
        return before < StatManager::GetProgressShare(&quest, &progress);
    Complete(progress);
    return true;
}

void NPCQuestController::Complete(NPCQuestProgress& progress) {
    // The status comes first, since the stored record and both events carry it. The completed list
    // then keeps GetRandomActiveQuests from offering the quest again.
    progress.status = NPCQuestStatus::Completed;
    PlayerData::Instance().UpdateCompletedNPCQuests(progress.questID);
    UpdateQuestProgress(progress, true);
    PlayFabWrapper::Instance().NPCQuestCompletedEvent(progress.questID, ToText(progress.status));
    AnalyticsManager::QuestCompletedEvent(progress.questID, ToText(progress.status));
}

void NPCQuestController::OnRewardCollection(const std::string& questID) {
    auto record = GetNPCQuestProgress(questID);
    // A second request finds RewardCollected and pays nothing. An expired quest is not paid here
    // but by PayForgottenRewards.
    if (record && record->status == NPCQuestStatus::Completed) Collect(*record);
}

void NPCQuestController::Collect(NPCQuestProgress& record) {
    Quest quest = GetNPCQuestData(record.questID);
    if (!quest) return;
    // Payment and status belong in one save: stored apart, a stop in between could pay twice or
    // lose the reward.
    PlayerData::Instance().SaveTogether([&] {
        for (auto& reward : quest->Reward) NPCRewardItem::Pay(reward);
        record.status = NPCQuestStatus::RewardCollected;
        UpdateQuestProgress(record, true);
    });
    dataChanged = !dataChanged;
    PlayFabWrapper::Instance().NPCQuestClaimedEvent(quest->ID, ToText(record.status));
    AnalyticsManager::QuestRewardClaimedEvent(quest->ID, ToText(record.status));
}

void NPCQuestController::OnRewardCollectionTest(const std::string& itemClass, const std::string& itemID) {
    NPCRewardItem::Pay({.ItemClass = itemClass, .ItemID = itemID});
}

std::vector<std::string> NPCQuestController::AcceptedQuests() {
    std::vector<std::string> accepted;
    for (auto& quest : activeQuest) {
        auto progress = GetNPCQuestProgress(quest->ID);
        if (progress && progress->status != NPCQuestStatus::Open) accepted.push_back(quest->ID);
    }
    return accepted;
}

std::string NPCQuestController::GetActiveQuestByNPC(NPCType npc) const {
    auto found = std::ranges::find(activeQuest, npc, [](auto& quest) { return quest->npcType; });
    return found == activeQuest.end() ? std::string() : (*found)->ID;
}

NPCQuestController::Quest NPCQuestController::GetNPCQuestData(const std::string& questID) const {
    // The result is null before the list is there and for an unknown id, so callers have to test
    // it.
    if (!questList) return {};
    auto found = std::ranges::find(*questList, questID, &NPCQuestData::ID);
    return found == questList->end() ? Quest() : Quest(questList, &*found);
}

std::shared_ptr<NPCQuestProgress> NPCQuestController::GetNPCQuestProgress(const std::string& questID,
                                                                          bool refresh) {
    // RefreshActiveQuest comes back to this method through Complete and CanOffer, so they must
    // leave refresh at false or it would call itself.
    if (refresh) RefreshActiveQuest(false);
    auto found = std::ranges::find(progressContainer.questList, questID, &NPCQuestProgress::questID);
    return found == progressContainer.questList.end() ? nullptr : *found;
}

void NPCQuestController::UpdateQuestProgress(const NPCQuestProgress& progress, bool hasChanged) {
    // When progress is the stored record itself, as from Complete, the copy changes nothing.
    // Another caller's copy replaces the contents but keeps the shared object.
    auto record = GetNPCQuestProgress(progress.questID);
    if (!record) return;
    *record = progress;
    PlayerData::Instance().UpdateNPCQuestProgress(*record, hasChanged);
}
