/*
 * Matches the achievement definitions from title data with the player's records and moves those
 * records forward. InitializeQuest has to run first, since it fills both lists;
 * RefreshAchievements then measures the records in progress through StatManager and hands them to
 * PlayerData. Measuring takes a record from InProgress to Completed, and OnRewardCollection takes
 * it on to RewardCollected.
 */
#include "game/progress/AchievementManager.h"

#include <algorithm>

#include "game/backend/PlayFabWrapper.h"
#include "game/backend/TitleData.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Achievement.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/NPCRewardItem.h"
#include "game/progress/StatManager.h"
#include "game/services/AchievementSocialPlatformManager.h"
#include "game/services/AnalyticsManager.h"

void AchievementManager::InitializeQuest() {
    achList.clear();
    activeAchievements.clear();
    auto definitions = TitleData::Instance().GetAchData();
    for (auto& definition : *definitions) {
        // Records find their definition by ID, so one without an ID could not be told apart.
        if (definition.ID.empty()) continue;
        auto achievement = std::make_shared<Achievement>(definition);
        achievement->PopulateFromData();
        achList.push_back(achievement);
    }
    // The definitions must be in achList by now, because the records are compared with them.
    // dataLoaded comes last, so whoever waits for it finds both lists filled.
    progressContainer = PlayerData::Instance().GetCurrentAchievements();
    RefreshAchievements(UpdateAchievementList());
    dataLoaded = true;
}

// Without any definitions the title data is missing, and the records wait for it.
bool AchievementManager::UpdateAchievementList() {
    if (achList.empty()) return false;
    auto& records = progressContainer.achList;
    // Records without a definition go first, so that the count in kept shows additions alone. With
    // 5 records, 1 of them outdated, and 2 new definitions, kept is 4 and the final size 6, which
    // returns true. A definition that repeats an ID finds the record just added and gets no second
    // one.
    std::erase_if(records, [this](auto& record) { return !GetAchData(record->questID); });
    size_t kept = records.size();
    for (auto& data : achList)
        if (!GetAchProgress(data->ID)) AddNewAchievementToProgress(*data);
    return records.size() > kept;
}

void AchievementManager::AddNewAchievementToProgress(const Achievement& data) {
    auto& progress = *progressContainer.achList.emplace_back(std::make_shared<AchProgress>());
    progress.questID = data.ID;
    progress.status = AchievementStatus::InProgress;
    // One entry for each condition, in the same order, with its index.
    for (int index = 0; index < std::ssize(data.Condition); index++)
        progress.conditionProgressList.push_back({.conditionIndex = index});
}

void AchievementManager::RefreshAchievements(bool forceChanged) {
    if (achList.empty()) return;
    bool changed = forceChanged;
    activeAchievements.clear();
    for (auto& progress : progressContainer.achList) {
        Definition data = GetAchData(progress->questID);
        if (!data) continue;
        activeAchievements.push_back(data);
        // The |= calls the function even when changed is already true; with || the remaining
        // records would go unmeasured.
        if (progress->status == AchievementStatus::InProgress)
            changed |= UpdateAchConditionProgress(*progress, *data);
    }
    PlayerData::Instance().UpdateAchProgress(progressContainer, changed);
    if (changed) dataChanged = !dataChanged;
}

bool AchievementManager::UpdateAchConditionProgress(AchProgress& progress, const Achievement& data) {
    // Has to be taken before MeasureConditions, which works on this same record.
    float before = StatManager::GetProgressShare(&data, &progress);
    bool takesCountAsItIs = data.ActionType == PlayerActionType::Complete;
    bool complete = StatManager::Instance().MeasureConditions(data, progress, takesCountAsItIs);
    if (complete) Complete(progress);

    float after = StatManager::GetProgressShare(&data, &progress);
    // Without a larger share nothing goes to the social platform, but a completion still counts as
    // a change. A rise from 0.25 to 0.5 is reported as 50.
    if (after <= before) return complete;
    AchievementSocialPlatformManager::Instance().ReportAchievement(data.Android_GPGID, after * 100);
    return true;
}

// The status is set first, so the stored record and both events carry Completed.
void AchievementManager::Complete(AchProgress& progress) {
    progress.status = AchievementStatus::Completed;
    UpdateAchievementProgress(progress);
    PlayFabWrapper::Instance().AchievementCompletedEvent(progress.questID, ToText(progress.status));
    AnalyticsManager::AchievementCompletedEvent(progress.questID, ToText(progress.status));
}

void AchievementManager::UpdateAchievementProgress(const AchProgress& progress) {
    PlayerData::Instance().UpdateAchProgress(progress, true);
    // Flipped and not set to true, so that the value differs from the one before.
    dataChanged = !dataChanged;
}

void AchievementManager::OnRewardCollection(const std::string& questID) {
    Definition data = GetAchData(questID);
    auto record = GetAchProgress(questID);
    // An id that lacks a definition or a record here is passed on as a villager's quest.
    if (!data || !record) return NPCQuestController::Instance().OnRewardCollection(questID);
    // Keeps a reward from being paid early or twice: after the first claim the status is
    // RewardCollected, and a second call ends here.
    if (record->status != AchievementStatus::Completed) return;

    // Payment and new status belong in one SaveTogether. Stored apart, a reward could be paid and
    // its record still be open to a claim.
    PlayerData::Instance().SaveTogether([&] {
        for (auto& reward : data->Reward) NPCRewardItem::Pay(reward);
        record->status = AchievementStatus::RewardCollected;
        UpdateAchievementProgress(*record);
    });
    dataChanged = !dataChanged;
    PlayFabWrapper::Instance().AchievementClaimedEvent(data->ID, ToText(record->status));
    AnalyticsManager::AchievementRewardClaimedEvent(data->ID, ToText(record->status));
}

AchievementManager::Definition AchievementManager::GetAchData(const std::string& achID) const {
    auto found = std::ranges::find_if(achList, [&](auto& data) { return data->ID == achID; });
    return found == achList.end() ? Definition() : *found;
}

// With refresh, the unfinished records are measured first, so the result is up to date. It is the
// container's own record, not a copy: changing it changes the player's progress. Null for an
// unknown id.
std::shared_ptr<AchProgress> AchievementManager::GetAchProgress(const std::string& achID, bool refresh) {
    if (refresh) RefreshAchievements(false);
    auto found = std::ranges::find(progressContainer.achList, achID, &AchProgress::questID);
    return found == progressContainer.achList.end() ? nullptr : *found;
}
