/*
 * Describes the progress of quests and achievements, and the lists of villagers, to the
 * reflection. Both kinds of progress name PlayerProgress as base, so the goal's id and conditions
 * are listed once.
 */
#include "game/progress/QuestProgress.h"

#include "engine/core/Reflection.h"

REFLECT(ConditionProgress) {
    FIELD(conditionIndex);
    FIELD(startingStat);
    FIELD(progress);
}

REFLECT(PlayerProgress) {
    FIELD(questID);
    FIELD(conditionProgressList);
}

REFLECT(NPCQuestProgress) {
    BASE(PlayerProgress);
    FIELD(startDate);
    FIELD(status);
}
REFLECT(NPCQuestProgressContainer) { FIELD(questList); }

REFLECT(AchProgress) {
    BASE(PlayerProgress);
    FIELD(status);
}
REFLECT(AchProgressContainer) { FIELD(achList); }

REFLECT(NPCRescueStatusContainer) { FIELD(rescuedNPCList); }
REFLECT(NPCBuildingStatusContainer) { FIELD(repairedNPCBuildingList); }
