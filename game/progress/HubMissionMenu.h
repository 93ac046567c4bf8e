#pragma once

#include "game/foundation/Singleton.h"

class Template;

// The village's list of quests and achievements. No scene has one yet.
class HubMissionMenu : public Singleton<HubMissionMenu> {
public:
    bool isHubMissionActive = false;
    std::vector<std::shared_ptr<Template>> particles;  // of a collected reward

    virtual void ToggleActive(bool active) = 0;
    virtual void RefreshVersusTab(bool forceLoggedIn, bool forceLoggedOut) = 0;
    virtual bool CheckIsAnyAchievementCompleted() = 0;
    virtual bool CheckIsAnyQuestCompleted() = 0;
};
