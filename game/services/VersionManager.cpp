/*
 * Fetches the remote settings and turns them into the fields that the rest of the game reads. A
 * completed fetch and a later update both lead to RefreshLatestVersionCheck, which can therefore
 * run several times; it reads the plain values, compares versions, applies the developers'
 * switches and chooses the test group. Last, it creates the managers for ads and reminders, which
 * thus start with the settings filled in. CheckAndHandleForcedUpdate then acts on the result of
 * the version comparison.
 */
#include "game/services/VersionManager.h"

#include "engine/core/Log.h"
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "engine/services/Application.h"
#include "engine/services/RemoteSettings.h"
#include "game/foundation/AppVersion.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Message.h"
#include "game/foundation/PalloColors.h"
#include "game/progress/LevelStateManager.h"
#include "game/services/AdsManager.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/LocalNotificationsManager.h"

REFLECT(VersionManager::DevConfig) {
    FIELD(CreatureObservableUpdate);
    FIELD(ManualFloatParser);
    FIELD(SkipCutScene);
    FIELD(CheckLevelStatesVersions);
    FIELD(QuestCollectNoDelay);
    FIELD(TweenReset);
    FIELD(TweenUnuseTransform);
    FIELD(ForceVersus);
}

static std::string UsualStoreUrl() { return Settings::GetText("StoreUrl", "https://store.example/game"); }

void VersionManager::OnSingletonCreate() {
    // Gives the address a usable value before any remote answer has come.
    RemoteSettingsUrl = UsualStoreUrl();
    auto& remote = RemoteSettings::Get();
    // Both subscriptions stand before Fetch, so an early answer is not missed. A failed response
    // also sets isReady, which means that the fetch has ended, not that it brought values.
    remote.completed.Subscribe(this, [this](const RemoteSettings::Completion& completion) {
        LOG_INFO("Remote settings: response {0}", completion.response);
        if (completion.response == RemoteSettings::RESPONSE_OK) RefreshLatestVersionCheck();
        isReady = true;
    });
    remote.updated.Subscribe(this, [this] {
        RefreshLatestVersionCheck();
        isReady = true;
    });
    remote.Fetch();
}

// A record stands in a setting as an object, or as the text of one.
static std::string RecordText(const Json& value) { return value.IsObject() ? value.Write() : value.AsText(); }

// Text that cannot be parsed, or that holds something other than an object, such as a list, gives
// a default Json.
static Json ObjectIn(const Json& value) {
    Json read = Json::Parse(RecordText(value)).value_or(Json());
    return read.IsObject() ? read : Json();
}

void VersionManager::RefreshLatestVersionCheck() {
    const Json& values = RemoteSettings::Get().Values();
    // An empty setting leaves the earlier map alone, but one that has text and is no object
    // replaces it with a default Json.
    auto readMap = [&](const char* key, Json& map) {
        if (!RecordText(values[key]).empty()) map = ObjectIn(values[key]);
    };

    // Comes first, because the comparison below needs the build version, and because ReadDevConfig
    // may override the versus switch set here.
    ReadPlainSettings(values);
    readMap(Constants::RemoteSettings_LevelStatesVersions, RemoteSettingsLevelStatesVersions);
    // A version equal to the minimum is recent enough.
    isLatest = AppVersion::CurrentVersion() >= AppVersion(RemoteSettingsBuildVersion);
    LOG_INFO("APP VERSION: Minimum supported - {0}", RemoteSettingsBuildVersion);
    ReadDevConfig(RecordText(values[Constants::RemoteSettings_DevConfig]));
    readMap(Constants::RemoteSettings_AdMetadata, RemoteSettingsIronSourceMetaData);
    LevelStateManager::Enabled = values[Constants::RemoteSettings_LevelStates].AsBool();
    ChooseGroup(values);

    // The tests keep a repeated refresh from making second managers.
    if (!AdsManager::Instance()) SceneObject::Create("AdsManager")->AddComponent<AdsManager>();
    if (!LocalNotificationsManager::Instance())
        SceneObject::Create("LocalNotificationsManager")->AddComponent<LocalNotificationsManager>();
}

// Assigns each of these fields anew on every refresh, so a setting that has vanished falls back to
// its default and does not keep its last value. The reminder's default of 168 hours is seven days.
void VersionManager::ReadPlainSettings(const Json& values) {
    using namespace Constants;
    RemoteSettingsBuildVersion = values[RemoteSettings_VersionKey_Android].AsText(defaultVersion);
    RemoteSettingsUrl = values[RemoteSettings_StoreUrl_Android].AsText(UsualStoreUrl());
    RemoteSettingsRateAppLevelCompletion =
        int(values[RemoteSettings_RateAppLevelCompletion_Android].AsInteger());
    remoteSettingsVersusSystem = values[RemoteSettings_VersusSystem].AsBool();
    RemoteSettingsBossLevelRespawn = values[RemoteSettings_BossLevelRespawn].AsBool();
    RemoteSettingsRateAppOpenInAppstore = values[RemoteSettings_RateAppOpenInAppstore_IOS].AsBool(true);
    RemoteSettingsHangTimeOut = values[RemoteSettings_HangTimeOut].AsFloat(20);
    RemoteSettingsRewardAdPagesEnabled = values[RemoteSettings_RewardAdPagesEnabled].AsBool();
    RemoteSettingsRewardAdPagesCooldown = int(values[RemoteSettings_RewardAdPagesCooldown].AsInteger(4));
    RemoteSettingsRewardAdHealthQty = int(values[RemoteSettings_RewardAdHealthQty].AsInteger(5));
    RemoteSettingsRewardAdHealthCooldown = values[RemoteSettings_RewardAdHealthCooldown].AsFloat(5);
    RemoteSettingsRewardAdHealthEnabled = values[RemoteSettings_RewardAdHealthEnabled].AsBool();
    RemoteSettingsInactiveNotificationOneTime =
        values[RemoteSettings_InactiveNotificationOneTime].AsBool(true);
    RemoteSettingsInactiveNotification = values[RemoteSettings_InactiveNotification].AsFloat(168);
}

void VersionManager::ReadDevConfig(const std::string& text) {
    // Reads into a local record, so that a failure halfway cannot leave mixed switches behind.
    // Empty text puts the switches back to their defaults, while unreadable text keeps the earlier
    // ones.
    DevConfig read;
    if (text.empty() || (Json::Parse(text) && ReadRecord(text, read)))
        RemoteSettingsDevConfig = read;
    else
        LOG_ERROR("The developers' switches cannot be read: \"{0}\"", text);
    // Only ever turns the system on; without the switch, the remote value stands.
    if (RemoteSettingsDevConfig.ForceVersus) remoteSettingsVersusSystem = true;
}

// The setting holds the name of the running test. Empty text or the "none" word, in any case of
// letters, means that there is no test.
std::optional<std::string> VersionManager::IsInABTesting() const {
    const std::string& test = RemoteSettings::Get().Values()[Constants::RemoteSettings_ABTestingKey].AsText();
    if (test.empty() || EqualsIgnoringCase(test, Constants::Analytics_AB_Testing_None)) return {};
    return test;
}

// Places the player in group A or B of the running test. The test's name is itself the key of a
// setting that says whether B applies, and a player once in B can be held there.
void VersionManager::ChooseGroup(const Json& values) {
    const char* keptGroup = Constants::RemoteSettings_ABTestingKeepGroup;
    auto test = IsInABTesting();
    if (!test) return DeleteABTestingKeepGroup();

    // The test's name is part of the group's, so a group kept from another test does not match and
    // is forgotten below.
    std::string groupB = Format(Constants::Analytics_AB_Testing_Group_B, *test);
    bool staysInB = values[keptGroup].AsBool() && Settings::GetText(keptGroup) == groupB;
    if (!staysInB) DeleteABTestingKeepGroup();
    // With keeping on and this B stored, the player stays in B even if the test's own value is now
    // false. With keeping off, the stored group is deleted and that value alone decides.
    bool inB = staysInB || values[*test].AsBool();

    // ObjectIn parses a new object, so adding the group here does not alter the remote values.
    // Without a usable segment the earlier one stays.
    if (Json segment = ObjectIn(values[Constants::RemoteSettings_AdUserSegment]); segment.IsObject()) {
        segment[*test] = ToText(inB);
        RemoteSettingsIronSourceCustomSegment = std::move(segment);
    }
    AnalyticsManager::ABTestingEvent(inB ? groupB : Format(Constants::Analytics_AB_Testing_Group_A, *test));
    isAinABTesting = !inB;
    // Only B is stored. A player in A is judged again at the next refresh and can still move to B.
    if (!inB) return;
    Settings::SetText(keptGroup, groupB);
    Settings::Save();
}

void VersionManager::DeleteABTestingKeepGroup() {
    bool kept = Settings::Has(Constants::RemoteSettings_ABTestingKeepGroup);
    LOG_INFO("The kept test group {0}", kept ? "is forgotten" : "does not exist");
    // Nothing is saved when there was nothing to remove.
    if (!kept) return;
    Settings::Remove(Constants::RemoteSettings_ABTestingKeepGroup);
    Settings::Save();
}

// True means that the game may go on. While the dialog is open, further calls give false without
// opening a second one.
bool VersionManager::CheckAndHandleForcedUpdate() {
    if (isLatest) return true;
    if (forceUpdateDialogOpen) return false;

    DialogButtonGroup store{.name = "Ok", .text = Localization::Get("Dialogs/ConfirmMenu_OK")};
    store.color = PalloColors::LightRed;
    // The button holds its own copy of the address, so a refresh while the dialog is open does not
    // change where it leads.
    store.eve = [address = RemoteSettingsUrl] {
        LOG_INFO("Opening store page :{0}", address);
        Application::OpenLink(address);
    };
    // The dialog may outlast this object, so the reference is tested before the flag is cleared.
    // Clearing it lets the next call ask again.
    auto hidden = [self = Ref<VersionManager>(this)] {
        if (self) self->forceUpdateDialogOpen = false;
    };
    // The flag takes the result of ShowMessage, so if that is false the next call tries again.
    forceUpdateDialogOpen = ShowMessage({.title = Localization::Get("Dialogs/Forced_Update_Title"),
                                         .text = Localization::Get("Dialogs/Forced_Update_Message"),
                                         .buttons = {store},
                                         .onHide = hidden});
    return false;
}
