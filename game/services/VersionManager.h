#pragma once

#include <optional>
#include <string>

#include "game/foundation/Singleton.h"

// The remote settings, fetched once at the start, and whether this version of the game may still be played.
// Until the first answer everything has its default. Only this class writes the fields.
class VersionManager : public Quenlo::Singleton<VersionManager> {
public:
    struct DevConfig {
        bool CreatureObservableUpdate = false;  // creatures check through frame streams
        bool ManualFloatParser = false;         // decimal numbers are read digit by digit
        bool SkipCutScene = false;
        bool CheckLevelStatesVersions = false;
        bool QuestCollectNoDelay = false;  // a collected quest reward is saved at once
        bool TweenReset = false;           // a story page resets the tweens when it starts a stage
        bool TweenUnuseTransform = false;  // a flythrough does not follow a point that moves
        bool ForceVersus = false;
    };

    bool isReady = false;
    bool isLatest = true;        // at least the oldest version that is supported
    bool isAinABTesting = true;  // in group A, or in no test

    std::string RemoteSettingsBuildVersion = "0.0.0";
    std::string RemoteSettingsUrl;  // the store page; by default the setting "StoreUrl"
    int RemoteSettingsRateAppLevelCompletion = 0;
    bool RemoteSettingsBossLevelRespawn = false;
    bool RemoteSettingsRateAppOpenInAppstore = true;
    float RemoteSettingsHangTimeOut = 20;  // seconds
    bool RemoteSettingsRewardAdPagesEnabled = false;
    int RemoteSettingsRewardAdPagesCooldown = 4;  // hours
    int RemoteSettingsRewardAdHealthQty = 5;
    float RemoteSettingsRewardAdHealthCooldown = 5;  // hours
    bool RemoteSettingsRewardAdHealthEnabled = false;
    bool RemoteSettingsInactiveNotificationOneTime = true;
    float RemoteSettingsInactiveNotification = 168;  // hours
    Json RemoteSettingsLevelStatesVersions, RemoteSettingsIronSourceMetaData,
        RemoteSettingsIronSourceCustomSegment;
    DevConfig RemoteSettingsDevConfig;
    static constexpr bool RemoteSettingsVersusSystem = false;  // prizes stay off, whatever the server says

    // False, and a dialog that leads to the store, while this version is too old.
    bool CheckAndHandleForcedUpdate();

    std::optional<std::string> IsInABTesting() const;  // the name of the running test
    static void DeleteABTestingKeepGroup();
    void DisableVersusSystemOnAmazon() { remoteSettingsVersusSystem = false; }

private:
    void OnSingletonCreate() override;
    void RefreshLatestVersionCheck();
    void ReadPlainSettings(const Json& values);
    void ReadDevConfig(const std::string& text);
    void ChooseGroup(const Json& values);

    bool remoteSettingsVersusSystem = false;
    bool forceUpdateDialogOpen = false;
};
