#pragma once

#include "engine/core/Component.h"

// The village's list of quests and achievements. No scene has one yet.
class HubMissionMenu : public Component {
public:
    virtual void RefreshVersusTab(bool forceLoggedIn, bool forceLoggedOut) = 0;
};
