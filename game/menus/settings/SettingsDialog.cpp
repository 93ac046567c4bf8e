/*
 * Fills the settings window, switches its pages and handles its controls. A refresh of the
 * localization runs Init, which writes the captions, reads the stored values into the controls and
 * opens the first page. From then on the controls' handlers take over, and the back key arrives
 * through the callback that OpenPage hangs on the notification. That notification comes from
 * outside and may be absent, so it is tested wherever it is used. While the exit confirmation is
 * showing, the window neither changes its page nor stays open when it is enabled.
 */
#include "game/menus/settings/SettingsDialog.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/services/Application.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Text.h"
#include "game/appflow/BackKey.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/AppVersion.h"
#include "game/foundation/Constants.h"
#include "game/foundation/SceneParts.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/TosDialogs.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"
#include "game/menus/settings/ScreenChoice.h"
#include "game/menus/settings/VolumeSetting.h"
#include "game/menus/widgets/LocalizedText.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/UTNotificationManager.h"
#include "game/services/VersionManager.h"

// The notification is not listed, because whoever shows the dialog sets it in code.
REFLECT(SettingsDialog) {
    FIELD(dialogController);
    FIELD(labelTitle);
    FIELD(labelUserId);
    FIELD(labelBuildVersion);
    FIELD(dialogRect);
    FIELD(SettingsPages);
    FIELD(ButtonLabels);
    FIELD(SlashIcon);
    FIELD(CloseButton);
    FIELD(DebugButton);
    FIELD(tosDialog);
    FIELD(tosOpenButton);
    FIELD(creditsOpenButton);
    FIELD(creditsBackButton);
    FIELD(htpOpenButton);
    FIELD(htpBackButton);
    FIELD(Instructions_Text);
    FIELD(HowToPlay_TitleText);
    FIELD(LanguageSelection);
    FIELD(FullScreenSelection);
    FIELD(ResolutionSelection);
    FIELD(ControlSchemeSelection);
    FIELD(supportLinkButton);
    FIELD(replayIntroButton);
    FIELD(resetButton);
    FIELD(deleteAccountButton);
    FIELD(needPlayerData);
    OPERATION(OpenPage);
    OPERATION(OnLanguageChanged);
    OPERATION(OnResolutionChanged);
    OPERATION(OnFullScreenModeChanged);
    OPERATION(OnToggleNotification);
    OPERATION(OnDebug);
    OPERATION(SocialConnection);
    OPERATION(ExitGame);
    OPERATION(OnQuitGame);
    OPERATION(ResetGame);
    OPERATION(DeleteAccount);
}

REFLECT(SelfContainedSettingsButton) {
    FIELD(bIngame);
    OPERATION(ShowSettingsUI);
}

namespace {
constexpr const char* CONTROL_SETTING = PlayerTitleData::PlayerTitleData_Key_ControlSchemeKey;
constexpr const char* PUSH_SETTING = PlayerTitleData::PlayerTitleData_Key_PushNotification;

template <class T>
Ref<T> EntryOf(const std::vector<Ref<T>>& list, size_t index) {
    // An index past the end counts as a missing label, so a template with a shorter list still
    // works: SetText passes over the null that comes back.
    return index < list.size() ? list[index] : nullptr;
}

void SetText(const Ref<Text>& label, const std::string& words) {
    if (label) label->text = words;
}

template <class T>
T SettingOr(const char* key, std::optional<T> stored, T otherwise) {
    // The value has been read by the caller already; the key serves only the log line. A stored
    // value that cannot be read is treated just like one that was never stored.
    if (!stored) LOG_INFO("The value of {0} is wrong or missing: the default is used", key);
    return stored.value_or(otherwise);
}

// Without an instance there is no confirmation to wait for, so that counts as not showing.
bool IsExitConfirmShowing() { return IntroExitConfirm::Instance && IntroExitConfirm::Instance->IsShowing(); }
}  // namespace

void SettingsDialog::OnCreate() {
    Instance = this;
    // Init hangs on the refresh because every caption is copied into its label as finished text
    // and has to be fetched again for another language.
    object.AddComponent<DynamicLocalizationObject>()->OnRefresh = [this] { Init(); };
}

void SettingsDialog::OnStart() {
    // The subscription is made only when the dropdown exists; OnGameControlChanged relies on that
    // and reads it without a test.
    if (ControlSchemeSelection)
        ControlSchemeSelection->changed.Subscribe(this, [this] { OnGameControlChanged(); });

    auto onClick = [this](const Ref<Button>& button, std::function<void()> action) {
        if (button) button->clicked.Subscribe(this, action);
    };
    onClick(creditsOpenButton, [this] { OpenPage(CreditsPage); });
    onClick(creditsBackButton, [this] { OpenPage(RootPage); });
    onClick(htpOpenButton, [this] { OpenPage(HowToPlayPage); });
    onClick(htpBackButton, [this] { OpenPage(RootPage); });
    onClick(tosOpenButton, [this] { OnToSLink(); });
    onClick(supportLinkButton, [this] { OnSupportLink(); });
    onClick(replayIntroButton, [this] { OnReplayIntroClicked(); });

    // Resetting and deleting are offered in the hub alone; in other scenes both buttons vanish.
    if (Constants::GetActiveSceneName() != Constants::Scene_PlayerHub) {
        SetShown(resetButton, false);
        SetShown(deleteAccountButton, false);
    }
    if (!PlayerTitleData::Instance().dataLoaded.Get())
        for (auto& part : needPlayerData) SetShown(part, false);
    if (DebugButton) DebugButton->SetEnabled(false);
}

void SettingsDialog::OnEnable() {
    // Taken again on each enabling, so that with several dialogs alive the one enabled last is the
    // current one, not the one created last.
    Instance = this;
    if (IsExitConfirmShowing())
        StartRoutine(CloseNextFrame());
    else
        SetupPointerEnterVisual(false);
}

Routine SettingsDialog::CloseNextFrame() {
    LOG_INFO("[BACK][SettingsDialog] Exit confirm is showing -> force closing settings.");
    // The notification is looked at only after the wait, so one that is set in the meantime is
    // still used. Without any, there is nothing to hide and the object switches itself off.
    co_await NextFrame();
    if (notification)
        Close();
    else
        object.SetActive(false);
}

void SettingsDialog::Init() {
    // The captions go first because they also set the options of the control scheme dropdown, from
    // which UpdateSettingsMenu then selects the stored one. OpenPage comes last, when all the
    // pages have their contents.
    ShowCaptions();
    UpdateSettingsMenu();
    ShowScreenChoices();
    ShowIdentity();
    OpenPage(RootPage);
}

void SettingsDialog::ShowCaptions() {
    // Each number is a position in ButtonLabels, so the order of that list in a template must fit
    // this table. Positions that are not named here, such as 0 and 6 to 8, keep the text they
    // have.
    static constexpr std::pair<size_t, const char*> CAPTIONS[] = {
        {1, "Tos/Title"},
        {2, "SettingsPanel/HowToPlay"},
        {3, "SettingsPanel/Support"},
        {4, "SettingsPanel/Quit"},
        {5, "SettingsPanel/ReplayIntroText"},
        {9, "Dialogs/Delete_Account_Title"},
        {10, "SettingsPanel/ResetGameTitle"},
        {11, "Dialogs/Exit_Game"},
    };
    using Localization::Get;
    for (auto [index, term] : CAPTIONS) SetText(EntryOf(ButtonLabels, index), Get(term));
    SetText(HowToPlay_TitleText, Get("SettingsPanel/HowToPlay"));
    // The terms count from 1 and the list from 0: the label at index 0 gets instruction 1.
    for (size_t i = 0; i < Instructions_Text.size(); i++)
        SetText(Instructions_Text[i], Get(Format(Constants::Localization_HowToPlayInstruction, i + 1)));
    if (ControlSchemeSelection)
        ControlSchemeSelection->SetOptions({Get("SettingsPanel/ControlScheme1"),
                                            Get("SettingsPanel/ControlScheme2"),
                                            Get("SettingsPanel/ControlScheme3")});
}

void SettingsDialog::ShowIdentity() {
    // The inner format joins version and suffix, so a full version of 1.2.3 becomes "1.2.3.live"
    // before it is put into the translated sentence.
    std::string build = Format(Localization::Get("SettingsPanel/BuildIdText"),
                               Format("{0}.{1}", AppVersion::CurrentVersion().Full(), "live"));
    auto& versions = VersionManager::Instance();
    // The group is added only while a test is running; outside one, isAinABTesting has no say in
    // the label.
    if (versions.IsInABTesting()) build += versions.isAinABTesting ? " (A)" : " (B)";
    SetText(labelBuildVersion, build);

    // A connected game has no login until it needs one, nor has one that is about to come.
    auto& account = PlayFabWrapper::Instance();
    auto& change = PlayerData::Instance().playerLogin->accountChange;
    bool isConnected = change.HasName() || change.Now() != AccountChange::State::None;
    // Stays empty for a connected game without a login, which clears the label instead of claiming
    // that nobody is logged in.
    std::string user;
    if (account.LoggedInToPlayFab())
        user = Format(Localization::Get("SettingsPanel/UserIdText"), account.PlayFabId.Get());
    else if (!isConnected)
        user = Localization::Get("SettingsPanel/UserNotLoggedInText");
    SetText(labelUserId, user);
}

void SettingsDialog::ShowScreenChoices() {
    auto choice = ScreenChoice::Current();
    // Kept apart from the dropdown, since a change of the screen mode needs a resolution even when
    // the template has no list of them.
    resolutionIndex = choice.resolutionIndex;
    if (FullScreenSelection) {
        // The order must follow ScreenChoice, where FULL_SCREEN is 0 and WINDOWED is 1, because
        // the position in the list is used as the mode itself.
        FullScreenSelection->SetOptions(
            {Localization::Get("SettingsPanel/FullScreen"), Localization::Get("SettingsPanel/Windowed")});
        FullScreenSelection->SetValueSilently(choice.screenModeIndex);
    }
    if (!ResolutionSelection) return;
    std::vector<std::string> sizes;
    for (auto [width, height] : Window::Resolutions()) sizes.push_back(Format("{0} × {1}", width, height));
    // The options stand in the order of Window::Resolutions, so a position here is also the index
    // that ScreenChoice stores and applies. The value is set silently after them, so that filling
    // the window does not count as a choice by the player.
    ResolutionSelection->SetOptions(sizes);
    ResolutionSelection->SetValueSilently(resolutionIndex);
}

void SettingsDialog::UpdateSettingsMenu() {
    for (auto& volume : object.GetComponentsInChildren<VolumeSetting>(true)) volume->Init();
    // Missing values fall back to the first control scheme and to notifications being allowed.
    controlModeIndex = SettingOr(CONTROL_SETTING, PlayerTitleData::TryLoadSetting<int>(CONTROL_SETTING), 0);
    pushNotificationAllowed = SettingOr(PUSH_SETTING, PlayerTitleData::LoadSettingBool(PUSH_SETTING), true);
    // Set silently because a reported change would run OnGameControlChanged, which saves the value
    // again and may bring up an alert.
    if (ControlSchemeSelection) ControlSchemeSelection->SetValueSilently(controlModeIndex);
    SetShown(SlashIcon, !pushNotificationAllowed);
}

void SettingsDialog::OpenPage(int index) {
    // This also holds for the call from Init: its texts and values are renewed, but the page stays
    // as it was.
    if (IsExitConfirmShowing()) {
        LOG_INFO("[BACK][SettingsDialog] OpenPage blocked because exit confirm is showing.");
        return;
    }
    currPageIndex = index;
    // The index is a position in SettingsPages, so the values of Page must fit the order of that
    // list. An index without a page hides them all.
    for (size_t i = 0; i < SettingsPages.size(); i++) SetShown(SettingsPages[i], int(i) == index);
    // Set again with every page, because the notification may have been handed over after the
    // dialog was created.
    if (notification) notification->onBackKey = [this] { HandleBack(); };
    SetShown(CloseButton, index == RootPage);
    SetText(labelTitle,
            Localization::Get(index == RootPage ? "SettingsPanel/Settings" : "SettingsPanel/HowToPlay"));
    if (tosDialog) tosDialog->RefreshTOS();
    FitFrame();
}

// In a tall window the two columns of the first page stand one above the other, and its buttons below.
void SettingsDialog::FitFrame() {
    if (!dialogRect) return;
    Vector2 size{1500, currPageIndex == HowToPlayPage ? 880.0f : 670.0f};
    // In a window taller than wide, the first page gets 900 × 1160 and the others 900 × 1600.
    // Otherwise the width is 1500, and the height is 880 for the instructions and 670 for the
    // rest.
    if (Graphics::ScreenSize().y > Graphics::ScreenSize().x)
        size = {900, currPageIndex == RootPage ? 1160.0f : 1600.0f};
    // This runs every frame, to follow a window that changes its shape, so the size is set only
    // when it differs.
    if (size != dialogRect->RelativeSize()) dialogRect->SetRelativeSize(size);
}

bool SettingsDialog::IsOpen() const {
    // A dialog that is on its way out counts as closed, so a second press of the back key during
    // that time is not taken by HandleBack.
    return notification && notification->object.IsActive() && !notification->IsHiding();
}

bool SettingsDialog::HandleBack() {
    LOG_INFO("[BACK][SettingsDialog] HandleBack called. open={0}, page={1}", IsOpen(), currPageIndex);
    if (!IsOpen()) return false;
    // One press undoes one step: an open list closes first, then a sub-page gives way to the first
    // page, and only from there does the window close.
    for (auto& choice : object.GetComponentsInChildren<Dropdown>())
        if (choice->IsOpen()) {
            choice->Close();
            return true;
        }
    if (currPageIndex == RootPage)
        Close();
    else
        OpenPage(RootPage);
    return true;
}

void SettingsDialog::Close() {
    LOG_INFO("[BACK][TRACE] SettingsDialog.Close called on {0}", object.name);
    if (notification) notification->Hide();
}

void SettingsDialog::OnGameControlChanged() {
    controlModeIndex = ControlSchemeSelection->Value();
    // Saved before looking for a hero, so the choice is kept even where there is none to apply it
    // to.
    PlayerTitleData::SaveSetting(CONTROL_SETTING, std::to_string(controlModeIndex));
    auto controller = Player::instance ? Player::instance->GetComponent<PlayerController>() : nullptr;
    // The position is cast straight to the style, so the options in ShowCaptions must stand in the
    // order of MovementStyle.
    auto style = MovementControls::MovementStyle(controlModeIndex);
    if (controller) controller->SetupMovementControlsFromSettings(style);
    if (auto dialogs = DialogController::GetInstance();
        dialogs && style == MovementControls::MovementStyle::None)
        dialogs->ShowAlert(Localization::Get("SettingsPanel/Controls"),
                           Localization::Get("SettingsPanel/ControlScheme3_Description"));
}

void SettingsDialog::OnLanguageChanged() {
    std::string language = LanguageSelection->Chosen();
    // Nothing chosen means nothing to store; the language stays as it is.
    if (language.empty()) return;
    // What is stored is the text that Chosen returns, not a position in the list, although the key
    // speaks of an index.
    PlayerTitleData::SaveSetting(PlayerTitleData::PlayerTitleData_Key_LanguageIndexKey, language, true);
    Localization::SetLanguage(language);
}

void SettingsDialog::OnResolutionChanged() { resolutionIndex = ResolutionSelection->Value(); }

void SettingsDialog::OnFullScreenModeChanged() {
    ScreenChoice choice{FullScreenSelection->Value(), resolutionIndex};
    // Stored only after it could be applied, so a resolution that this display lacks never
    // replaces the last good choice.
    if (choice.Apply()) choice.Store();
}

void SettingsDialog::OnToggleNotification() {
    pushNotificationAllowed = !pushNotificationAllowed;
    // Written as a word, since UpdateSettingsMenu reads this setting back as a boolean.
    PlayerTitleData::SaveSetting(PUSH_SETTING, pushNotificationAllowed ? "True" : "False");
    SetShown(SlashIcon, !pushNotificationAllowed);
    UTNotificationManager::Instance().SetEnableNotifications(pushNotificationAllowed);
}

void SettingsDialog::OnToSLink() { ShowTerms(); }
void SettingsDialog::OnSupportLink() {
    // When the link cannot be opened, the player gets the instructions page instead of no reaction
    // at all.
    if (!Application::OpenLink(Localization::Get(Constants::Localization_Support_URL)))
        OpenPage(HowToPlayPage);
}

void SettingsDialog::OnDebug() {
    // The controller assigned to this dialog takes precedence over the shared one.
    auto dialogs = dialogController ? dialogController : DialogController::GetInstance();
    if (dialogs) dialogs->ShowDebugDialog(this);
}

void SelfContainedSettingsButton::ShowSettingsUI() {
    if (auto dialogs = DialogController::GetInstance()) dialogs->ShowSettingsDialog({}, bIngame, false);
}
