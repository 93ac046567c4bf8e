#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/foundation/Singleton.h"
#include "game/progress/QuestProgress.h"

struct Achievement;

// The goals of a whole life, measured against the statistics from their very beginning. One that is completed
// waits until the player claims its reward.
class AchievementManager : public Quenlo::Singleton<AchievementManager> {
public:
    using Definition = std::shared_ptr<const Achievement>;

    Value<bool> dataLoaded{false};               // true once more after a change of account
    Value<bool> dataChanged{false};              // flips with every change
    std::vector<Definition> achList;             // as title data has them
    std::vector<Definition> activeAchievements;  // in the order of the records, which is the menus'
    AchProgressContainer progressContainer;

    void InitializeQuest();
    void RefreshAchievements(bool forceChanged);          // measures the unfinished ones, and stores
    void OnRewardCollection(const std::string& questID);  // also takes a villager's quest

    Definition GetAchData(const std::string& achID) const;
    std::shared_ptr<AchProgress> GetAchProgress(const std::string& achID, bool refresh = false);

private:
    bool UpdateAchievementList();  // true: a record was added
    void AddNewAchievementToProgress(const Achievement& data);
    bool UpdateAchConditionProgress(AchProgress& progress, const Achievement& data);  // true: it advanced
    void Complete(AchProgress& progress);
    void UpdateAchievementProgress(const AchProgress& progress);  // stores one of the records at once
};
