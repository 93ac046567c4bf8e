#pragma once

#include "game/backend/TitleData.h"
#include "game/foundation/Singleton.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/QuestProgress.h"

// The achievements and how far the player is with them.
class AchievementManager : public Quenlo::Singleton<AchievementManager> {
public:
    Value<bool> dataLoaded{false};
    TitleData::List<AchData> achList;
    AchProgressContainer progressContainer;

    void RefreshAchievements(bool forceSave) {}  // none can be earned yet

    void InitializeQuest() {
        achList = TitleData::Instance().GetAchData();
        progressContainer = PlayerData::Instance().GetCurrentAchievements();
        dataLoaded = true;
    }
};
