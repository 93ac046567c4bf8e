#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Stream.h"
#include "game/backend/PlayFabEvents.h"
#include "game/backend/ValuesExchange.h"

// Every value of the player that is neither an item nor a currency: progress, statistics, seen-once flags,
// some settings of the device. Kept in memory as texts by key and saved as a whole, at most every three
// seconds. Nothing is written before the player's data was loaded; what changed earlier is put on top.
class PlayerTitleData {
public:
    static PlayerTitleData& Instance();

    static constexpr const char* PlayerTitleData_Key_MusicVolumeKey = "musicVolume";
    static constexpr const char* PlayerTitleData_Key_SFXVolumeKey = "sfxVolume";
    static constexpr const char* PlayerTitleData_Key_VFXVolumeKey = "vfxVolume";
    static constexpr const char* PlayerTitleData_Key_ControlSchemeKey = "controlScheme";
    static constexpr const char* PlayerTitleData_Key_LanguageIndexKey = "languageIndex";
    static constexpr const char* PlayerTitleData_Key_PCScreenModeIndexKey = "pcScreenModeIndex";
    static constexpr const char* PlayerTitleData_Key_PCResolutionIndexKey = "pcResolutionIndex";
    static constexpr const char* PlayerTitleData_Key_ReceiveNotificationsKey = "receiveNotifications";
    static constexpr const char* PlayerTitleData_Key_CurrentStage = "currentStage";
    static constexpr const char* PlayerTitleData_Key_CurrentScene = "Current_Scene";
    static constexpr const char* PlayerTitleData_Key_FurthestStageReached = "FurthestStage";
    static constexpr const char* PlayerTitleData_Key_FurthestStagePlayed = "FurthestStagePlayed";
    static constexpr const char* PlayerTitleData_Key_LastColorPicked = "lastColorPicked";
    static constexpr const char* PlayerTitleData_Key_LastLineThickness = "lastLineThickness";
    static constexpr const char* PlayerTitleData_Key_CurrentTool = "currentTool";
    static constexpr const char* PlayerTitleData_Key_GuideState = "guideIsOn";
    static constexpr const char* PlayerTitleData_Key_GuideLayerState = "guideIsAbove";
    static constexpr const char* PlayerTitleData_Key_MasterKey = "playerTitleData";  // never kept
    static constexpr const char* PlayerTitleData_Key_AcceptedToS = "acceptedToS";
    static constexpr const char* PlayerTitleData_Key_PushNotification = "pushNotification";
    static constexpr const char* PlayerTitleData_Key_TitleNewsStatus = "TitleNewsStatus";
    static constexpr const char* PlayerTitleData_Key_NPCQuestStatus = "NPCQuestStatus";
    static constexpr const char* PlayerTitleData_Key_AchStatus = "PlayerAchievements";
    static constexpr const char* PlayerTitleData_Key_PlayerStats = "PlayerStats";
    static constexpr const char* PlayerTitleData_Key_CompletedNPCQuest = "CompletedNPCQuest";
    static constexpr const char* PlayerTitleData_Key_NPCRescueStatus = "NPCRescueStatus";
    static constexpr const char* PlayerTitleData_Key_NPCBuildingStatus = "NPCBuildingStatus";
    static constexpr const char* PlayerTitleData_Key_HubDecorations = "HubDecorations";
    static constexpr const char* PlayerTitleData_Key_SeenTutorial = "seenTutorial";
    static constexpr const char* PlayerTitleData_Key_UniqueObjectStates = "uniqueObjectStates";
    static constexpr const char* PlayerTitleData_Key_RatingApp = "ratingApp";
    static constexpr const char* PlayerTitleData_Key_ContinueStage = "ContinueStage";
    static constexpr const char* PlayerTitleData_Key_PlayerHealth = "PlayerHealth";
    static constexpr const char* PlayerTitleData_Key_LevelState = "LevelState";
    static constexpr const char* PlayerTitleData_Key_UntakenLoot = "UntakenLoot";  // stays on this device
    static constexpr const char* PlayerTitleData_Key_RewardAdPagesCooldown = "AdPagesCooldown";
    static constexpr const char* PlayerTitleData_Key_RewardAdHealthCooldown = "AdHealthCooldown";
    static constexpr const char* PlayerTitleData_Key_ScheduledInactiveNotif = "ScheduledInactiveNotif";

    // Settings of the device, which other players on it share.
    static constexpr const char* DeviceSettingKeys[] = {PlayerTitleData_Key_GuideState,
                                                        PlayerTitleData_Key_GuideLayerState,
                                                        PlayerTitleData_Key_SFXVolumeKey,
                                                        PlayerTitleData_Key_MusicVolumeKey,
                                                        PlayerTitleData_Key_ControlSchemeKey,
                                                        PlayerTitleData_Key_LanguageIndexKey,
                                                        PlayerTitleData_Key_PCScreenModeIndexKey,
                                                        PlayerTitleData_Key_PCResolutionIndexKey,
                                                        PlayerTitleData_Key_ReceiveNotificationsKey,
                                                        PlayerTitleData_Key_AcceptedToS};

    Value<bool> dataLoaded{false};

    void WaitForLogin();  // once, when the player data object is made
    // The start of the game: loads the player from this device, or waits for the login to another account.
    void OfflineLogin();
    void ReadFromService();  // after a login

    // Nothing before dataLoaded.
    std::optional<std::string> TryGetPlayerTitleData(std::string_view key) const;
    void AddOrUpdatePlayerTitleData(const std::string& key, const std::string& value, bool immediate = false);
    void AddOrUpdatePlayerTitleData(const TextMap& values);

    // Now; false when nothing was written. The service gets the changes too once the player is logged in.
    bool SavePlayerTitleData(bool force);
    void SaveInBackground();  // the same, for who does not ask how it went
    // Also when nothing changed, and with the scene that the player is in. A TitleDataUpdateFinishedEvent
    // follows.
    bool ForceSavePlayerTitleData();
    bool IsReadingAccount() const { return exchange.IsReading(); }
    bool HasExchangeFailed() const { return uploadRetry || exchange.IsClosed(); }  // it is tried again later
    bool HasRetryUpdateSubscription() const { return bool(pendingSave); }          // a save is due

    TextMap GetPlayerTitleDataDict() const;
    void SetInitialPlayerTitleData(UserDataRecords loaded);  // what the player's file held
    bool VerifyDataLoaded() const { return installed; }

    void UpdateLevelStateTitleData(const std::string& json);
    std::optional<int> GetPlayerHealthTitleData() const;

    void ClearPlayerTitleData();       // developers only
    void TotalClearPlayerTitleData();  // as before the first load: for another player
    void ForceSetUpdateFlag(bool flag) { changed = flag; }

    // Settings. Those of the device also live in its settings, and there is where they are read first.
    static bool IsDeviceSetting(std::string_view key);
    static void SaveSetting(const std::string& key, const std::string& value, bool onlyPrefs = false);
    template <class T = std::string>  // std::string, int or float
    static std::optional<T> TryLoadSetting(std::string_view key);
    // Those of the device only from there; an empty text when there is none.
    static bool TryLoadSetting(std::string_view key, const std::function<void(const std::string&)>& loaded);
    static std::optional<bool> LoadSettingBool(std::string_view key);
    static void ClearDeviceSettings();  // all but the terms of service
    static void SaveLastLineThicknessPicked(float thickness);
    static float LoadLastLineThicknessPicked();

private:
    void FinishStart();
    void StopReading();
    void OnRead(const TitleDataEvent& event);
    void OnReadFailed(TitleDataType type);
    void OnUploaded(const TextMap& sent);
    void OnUploadFailed();
    void TakeFromAccount(const UserDataRecords& records);
    void Set(const std::string& key, const std::string& value);
    void QueueSave(bool immediate);
    void Upload();

    UserDataRecords values;
    ValuesExchange exchange;
    bool installed = false, changed = false;
    Subscriptions subscriptions;
    Subscription pendingSave, uploadRetry;
    std::map<TitleDataType, Subscription> readRetries;
};

template <>
std::optional<std::string> PlayerTitleData::TryLoadSetting(std::string_view key);
template <>
std::optional<int> PlayerTitleData::TryLoadSetting(std::string_view key);
template <>
std::optional<float> PlayerTitleData::TryLoadSetting(std::string_view key);
