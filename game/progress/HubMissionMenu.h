#pragma once

#include "game/foundation/Singleton.h"

// The village's list of quests and achievements. No scene has one yet.
class HubMissionMenu : public Singleton<HubMissionMenu> {
public:
    virtual void RefreshVersusTab(bool forceLoggedIn, bool forceLoggedOut) = 0;
    virtual bool CheckIsAnyAchievementCompleted() = 0;
    virtual bool CheckIsAnyQuestCompleted() = 0;
};
