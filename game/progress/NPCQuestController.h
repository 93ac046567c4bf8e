#pragma once

#include "game/backend/TitleData.h"
#include "game/foundation/Singleton.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/QuestProgress.h"

// The villagers' quests and how far the player is with them.
class NPCQuestController : public Quenlo::Singleton<NPCQuestController> {
public:
    Value<bool> dataLoaded{false};
    TitleData::List<NPCQuestData> questList;
    NPCQuestProgressContainer progressContainer;

    void RefreshActiveQuest(bool forceSave, NPCType type) {}  // nobody hands out a quest yet

    void InitializeQuest() {
        questList = TitleData::Instance().GetNPCQuestData();
        progressContainer = PlayerData::Instance().GetCurrentNPCQuest();
        dataLoaded = true;
    }
};
