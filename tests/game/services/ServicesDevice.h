#pragma once

#include <gmock/gmock.h>

#include "engine/services/RemoteSettings.h"
#include "game/progress/LevelStateManager.h"
#include "game/services/VersionManager.h"
#include "tests/support/PlayersDevice.h"

// A device whose game has started, and whose remote settings a test may change before they are fetched.
struct ServicesDevice : PlayersDevice {
    ServicesDevice() { Start(); }
    ~ServicesDevice() override { LevelStateManager::Enabled = true; }  // fetched settings may turn it off

    VersionManager& Fetch(std::string_view settings = "") {
        auto& remote = static_cast<LocalRemoteSettings&>(RemoteSettings::Get());
        if (!settings.empty()) remote.onServer = *Json::Parse(settings);
        if (VersionManager::Exists()) remote.Push();
        VersionManager::Instance();
        Run(0.1f);
        return VersionManager::Instance();
    }
    void Pause(bool paused) {
        loop->ForEachComponent([&](Component& component) {
            component.OnApplicationFocus(!paused);
            component.OnApplicationPause(paused);
        });
    }
};
