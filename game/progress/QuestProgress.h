#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/progress/QuestTypes.h"

// How far one condition of a goal has come, counted from the statistic at its start.
struct ConditionProgress {
    int conditionIndex = 0, startingStat = 0, progress = 0;
};

// How far the player has come with one goal. Its manager shares the record with every view of it.
struct PlayerProgress {
    std::string questID;
    std::vector<ConditionProgress> conditionProgressList;
};

struct NPCQuestProgress : PlayerProgress {
    std::string startDate;
    NPCQuestStatus status = NPCQuestStatus::Open;
};
struct NPCQuestProgressContainer {
    std::vector<std::shared_ptr<NPCQuestProgress>> questList;
};

ENUM(AchievementStatus, Open, InProgress, Completed, RewardCollected)
struct AchProgress : PlayerProgress {
    AchievementStatus status = AchievementStatus::Open;
};
struct AchProgressContainer {
    std::vector<std::shared_ptr<AchProgress>> achList;
};

// The villagers who are free, and those whose houses stand again.
struct NPCRescueStatusContainer {
    std::vector<NPCType> rescuedNPCList;
};
struct NPCBuildingStatusContainer {
    std::vector<NPCType> repairedNPCBuildingList;
};
