#pragma once

#include "game/foundation/Singleton.h"

// Switches for developers, set from afar.
struct DevConfig {
    bool ManualFloatParser = false;  // decimal numbers are read digit by digit
    bool QuestCollectNoDelay = false;  // a collected quest reward is saved at once
};

// The app's version and its remote settings.
class VersionManager : public Quenlo::Singleton<VersionManager> {
public:
    DevConfig RemoteSettingsDevConfig;
};
