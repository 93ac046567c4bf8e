/*
 * Opens the dialogs that have a template of their own. A Show method calls Open, which finds the
 * type's row in a table, refuses or reuses a dialog that is open already, and otherwise shows a
 * new one through Dialogs::Show and enters it with DialogOpened. The method then looks for the
 * part it needs inside the dialog and fills it in. The blackout goes round Open and is not
 * entered. Completing a level also records the progress here, before its dialog opens.
 */
#include <algorithm>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/render/Texture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LevelLoader.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/ClaimRewardDialog.h"
#include "game/gameplay_ui/dialogs/DeathMenuDialog.h"
#include "game/gameplay_ui/dialogs/DebugDialog.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/menus/account/ConnectDialog.h"
#include "game/menus/settings/SettingsDialog.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/LevelStateManager.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"
#include "game/services/prizes/VersusChallengeController.h"

namespace {
// A dialog with a template of its own.
struct Opener {
    // What a second call gets while one is open: Refuse gives nothing, Reuse gives the open
    // dialog. Either way the second call's onHide is dropped.
    enum WhenOpen { Refuse, Reuse };
    DialogController::DialogType type;
    // A pointer to the member and not the text, so that a path which a scene has changed on its
    // controller is the one read.
    std::string DialogController::*path;
    WhenOpen whenOpen;
    // Where set, these replace the texts of the request; null leaves the request's own.
    const char *title = nullptr, *message = nullptr;  // terms
};

// A type passed to Open must have a row in this table, because the result of the search is used
// without a check.
const Opener& OpenerOf(DialogController::DialogType type) {
    using Type = DialogController::DialogType;
    using Registry = DialogController;
    using enum Opener::WhenOpen;
    static constexpr Opener OPENERS[] = {
        {Type::ConnectDialog, &Registry::connectTemplate, Reuse},
        {Type::LoadingDialog, &Registry::loadingTemplate, Reuse},
        {Type::LevelDialog, &Registry::levelTemplate, Reuse},
        {Type::ClaimRewardDialog, &Registry::claimRewardTemplate, Reuse},
        {Type::DebugDialog, &Registry::debugTemplate, Reuse, "SettingsPanel/Settings"},
        {Type::SettingsDialog, &Registry::settingsTemplate, Reuse, "SettingsPanel/Settings"},
        {Type::DeathMenuDialog, &Registry::deathMenuTemplate, Refuse},
        {Type::MissionDialog, &Registry::missionTemplate, Refuse},
        {Type::PauseMenu, &Registry::pauseMenuTemplate, Refuse},
        {Type::RewardedAdHealthDialog, &Registry::rewardedAdHealthTemplate, Refuse},
        {Type::TosConfirmPanel, &Registry::tosConfirmTemplate, Refuse, "Tos/Title", "Tos/FullText"},
        {Type::DungeonEntry, &Registry::dungeonEntryTemplate, Refuse, "Dialogs/DungeonEntry_Title"},
        {Type::LevelComplete, &Registry::levelCompleteTemplate, Refuse, "Dialogs/LevelComplete_Title",
         "Dialogs/LevelComplete_Message"},
    };
    return *std::ranges::find(OPENERS, type, &Opener::type);
}

// Without its template a dialog counts as hidden at once, so that the caller can go on.
bool HasTemplate(const std::string& path, const DialogController::Action& onHide) {
    if (Resources::Load<Template>(path)) return true;
    ChannelLogger::LogChannel("info", LogSeverity::Error, "There is no dialog template {0}", path);
    if (onHide) onHide();
    return false;
}

template <class T>
Ref<T> PartOf(const Ref<Dialog>& dialog) {
    // An empty dialog gives an empty part, so the result of Open can be passed straight in. The
    // search must take in inactive objects, since ShownUnless may have switched the dialog off
    // before.
    return dialog ? dialog->object.GetComponentInChildren<T>(true) : nullptr;
}

// A template may do without either text, which is then skipped.
void WriteInto(Dialog& dialog, const std::string& title, const std::string& message) {
    if (dialog.title) dialog.title->text = title;
    if (dialog.message) dialog.message->text = message;
}

auto ShownUnless(bool justPauseGame) {
    // The dialog is made and entered in any case and only switched off, so HasDialog finds it. As
    // a hook of Open this does not touch a reused dialog.
    return [=](Dialog& dialog) { dialog.object.SetActive(!justPauseGame); };
}

void MoveStoryOn(int level, int stage) {
    // Without level details the completed stage itself is recorded, and not the one after it.
    // Level and stage are copies, so moving them on does not change the caller's.
    if (auto book = LevelDetails::instance) {
        if (!book->Includes(level)) return;  // the playground is no progress
        book->GetNextLevelAndStage(level, stage);
    }
    Constants::SetCurrentAndFarthestStageReached(level, stage);
}

void RecordCompletion(int level, int stage) {
    using Step = Constants::Analytics_FTUE_Step;
    if (level == 1 && stage == 1) AnalyticsManager::StaticMainFtueEvent(Step::level_results);
    if (level == 1 && stage == 2) AnalyticsManager::StaticMainFtueEvent(Step::level_1x2_results);
    auto& player = PlayerData::Instance();
    // Whether the stage was passed before must be asked ahead of MoveStoryOn, which moves the
    // farthest stage on; otherwise a first completion could look like a repeat.
    AnalyticsManager::LevelCompletedEvent(Constants::GetActiveSceneName(),
                                          !player.IsPlayerPassedLevel(level, stage));
    MoveStoryOn(level, stage);
    StateMachine::Broadcast("StagePassed");
    if (VersionManager::RemoteSettingsVersusSystem) VersusChallengeController::Instance().UpdateSessionId();
    if (!LevelStateManager::Enabled) return;
    // The stage is over, so continuing is to start from the hub and no longer from this scene.
    player.SaveContinueStage(Constants::Scene_PlayerHub);
    LevelStateManager::Instance().Delete();
    LevelStateManager::Instance().Save();
    PlayerTitleData::Instance().SaveInBackground();  // the wires stay until the stage counts as passed
    LevelStateManager::Instance().DeleteAllWireMesh();
}
}  // namespace

// The new dialog, or the open one of a kind that is reused. The hook runs on a new one only.
Ref<Dialog> DialogController::Open(DialogType type, const std::string& path, DialogRequest request,
                                   const OpenedHook& whenNew) {
    const Opener& opener = OpenerOf(type);
    if (auto open = GetOpenDialog(type)) {
        // An empty result can mean refused or without a template; only in the second case has the
        // hide action been run.
        if (opener.whenOpen == Opener::Refuse) return {};
        // One that is on its way out is not handed back: a new dialog of the same type is opened
        // beside it.
        if (!open->IsHiding()) return open;
    }
    // Must come before the hide action is moved out of the request below, or there would be
    // nothing left to run.
    if (!HasTemplate(path, request.hideAction)) return {};

    // The hide action has to be in the request before the dialog exists, so it is given a shared
    // slot which is filled once Show has returned.
    auto made = std::make_shared<Ref<Dialog>>();
    request.templateName = path;
    if (opener.title) request.title = Localization::Get(opener.title);
    if (opener.message) request.message = Localization::Get(opener.message);
    request.hideAction = Closing(type, made, std::move(request.hideAction));
    auto dialog = Dialogs::Show(std::move(request));
    *made = dialog;
    // Entered before the hook runs, so code called from the hook already finds the dialog open.
    DialogOpened(type, dialog);
    if (whenNew) whenNew(*dialog);
    return dialog;
}

Ref<Dialog> DialogController::Open(DialogType type, Action onHide, const OpenedHook& whenNew) {
    return Open(type, this->*OpenerOf(type).path, {.hideAction = std::move(onHide)}, whenNew);
}

Ref<ConnectDialog> DialogController::ShowConnectDialog(ConnectDialogPage page, const std::string& message,
                                                       Action onHide) {
    auto connect = PartOf<ConnectDialog>(Open(DialogType::ConnectDialog, onHide));
    // Runs for a reused dialog too, so a second call turns the open one to the new page.
    if (connect) connect->StartAndShowPage(page, message);
    return connect;
}

void DialogController::HideConnectDialog() {
    if (auto open = GetOpenDialog(DialogType::ConnectDialog)) open->Hide();
}

Ref<LoadingDialog> DialogController::ShowLoadingDialog(Action onHide) {
    return OpenLoadingDialog({}, onHide);
}

// The scene's name is not used: the text is the same for each scene.
Ref<LoadingDialog> DialogController::ShowLoadingDialogComingSoon(const std::string&, Action onHide) {
    return OpenLoadingDialog(Localization::Get("Dialogs/Loading_ComingSoon"), onHide);
}

// The open one may be of the scene before, and of its registry.
Ref<LoadingDialog> DialogController::OpenLoadingDialog(const std::string& details, Action onHide) {
    auto loading = LoadingDialog::Instance();
    if (!loading) {
        // Checked ahead of the blackout, which would otherwise be left standing with no loading
        // dialog to go with it.
        if (!HasTemplate(loadingTemplate, {})) return {};
        auto blackout = ShowBlackout();
        loading = PartOf<LoadingDialog>(Open(DialogType::LoadingDialog, onHide));
        loading->blackout = blackout;
    }
    // Empty details leave the text as it is, which matters when the dialog was open already.
    if (!details.empty()) loading->SetDetails(details);
    // Looked up from the part, because for a dialog that was open before there is no other
    // reference to it at hand.
    loading->SetNotification(loading->object.GetComponentInParent<Dialog>());
    return loading;
}

Ref<Dialog> DialogController::ShowBlackout(float time, Action onHide) {
    if (!HasTemplate(blackoutTemplate, {})) return {};
    return Dialogs::Show({.templateName = blackoutTemplate, .hideAction = onHide, .lifetime = time});
}

void DialogController::ShowLevelDialog(Action onHide) {
    constexpr float SECONDS_TO_READ = 3;
    int level = 0, stage = 0;
    // A scene that is no stage has no title to show, so the caller goes on at once.
    if (!LevelDetails::GetLevelAndStage(Scenes::Active(), level, stage)) {
        ChannelLogger::LogChannel("info", LogSeverity::Message, "ShowLevelDialog: this scene is no stage");
        if (onHide) onHide();
        return;
    }
    auto dialog = Open(DialogType::LevelDialog, onHide);
    if (!dialog) return;
    auto levelName = Localization::Find(Format(Constants::Localization_Title_Level, level));
    auto stageName = Localization::Find(Format(Constants::Localization_Title_Stage, level, stage));
    auto stageFormat = Localization::Find("LevelDetails/LevelDialog_StageTitle");
    // This dialog is of the reused kind, so one still open is rewritten and timed anew. With no
    // format in the language, stage 3 named "Caves" reads "3: Caves"; a level without a name shows
    // the placeholder.
    WriteInto(*dialog,
              Format(Localization::Get("LevelDetails/LevelDialog_LevelTitle"), level,
                     levelName.value_or("[Level Name]")),
              Format(stageFormat.value_or("{0}: {1}"), stage, stageName.value_or("")));
    dialog->HideAfter(SECONDS_TO_READ);
}

void DialogController::ShowLevelCompleteDialog(Action onHide) {
    if (HasDialog(DialogType::LevelComplete)) return;  // and is not counted twice
    // An action still held from an earlier completion must not run after this one.
    onHideLevelComplete = nullptr;
    // Tested before anything is counted or recorded, so a missing template leaves the progress
    // untouched.
    if (!HasTemplate(levelCompleteTemplate, onHide)) return;
    int level = 0, stage = 0;
    if (!LevelDetails::GetLevelAndStage(Scenes::Active(), level, stage)) {
        if (onHide) onHide();
        return;
    }
    // From here on onHide may be the first rating question, with the caller's action held back in
    // the member. This also counts the stage, so it must run once for a completion.
    onHide = WithRatingPrompt(level, stage, onHide);
    RecordCompletion(level, stage);
    LevelLoader::BlackoutShow();
    // The longer form of Open is needed because the request carries an icon besides the hide
    // action.
    Open(DialogType::LevelComplete, levelCompleteTemplate,
         {.icon = Resources::Load<Sprite>(levelCompleteSprite), .hideAction = onHide});
}

void DialogController::ShowDeathMenuDialogBox(const std::string& title, const std::string& message,
                                              const ContinueState& continueState, Choice onLevelContinue,
                                              Choice onLevelRestart, Choice onLevelExit, Action onDialogShow,
                                              Action onDialogHide, bool FTUEFlag) {
    // Capturing by reference works because Open runs the hook before it returns; the hook must not
    // be stored. If a death menu is open already, the new texts and choices are dropped.
    Open(DialogType::DeathMenuDialog, onDialogHide, [&](Dialog& dialog) {
        PartOf<DeathMenuDialog>(&dialog)->Setup(continueState, onLevelContinue, onLevelRestart, onLevelExit,
                                                onDialogShow, FTUEFlag);
        WriteInto(dialog, title, message);
    });
}

void DialogController::ShowMissionDialog(Action onHide, bool justPauseGame) {
    Open(DialogType::MissionDialog, onHide, ShownUnless(justPauseGame));
}

void DialogController::ShowPauseMenu(Action onHide, bool justPauseGame) {
    LOG_INFO("[BACK][DialogController] ShowPauseMenu called.");
    // Ruled out here because Open gives the same empty result for a refusal; after this test, an
    // empty result below can only mean a missing template.
    if (HasDialog(DialogType::PauseMenu)) {
        LOG_INFO("[BACK][DialogController] PauseMenu already open.");
        return;
    }
    // This wrapper is set even when the caller gave no action, so the test for an empty one has to
    // be inside.
    auto hidden = [onHide] {
        LOG_INFO("[BACK][DialogController] PauseMenu notification onHide fired.");
        if (!onHide) return;
        LOG_INFO("[BACK][DialogController] Invoking PauseMenu onHide callback.");
        onHide();
    };
    auto opened = [justPauseGame](Dialog& dialog) {
        if (dialog.closeButton)
            dialog.closeButton->clicked.Subscribe(
                &dialog, [] { LOG_INFO("[BACK][TRACE] PauseMenu closeButton clicked."); });
        dialog.object.SetActive(!justPauseGame);
    };
    if (Open(DialogType::PauseMenu, hidden, opened))
        LOG_INFO("[BACK][DialogController] PauseMenu notification created.");
    else
        LOG_ERROR("[BACK][DialogController] The pause menu's template {0} is missing.", pauseMenuTemplate);
}

Ref<SettingsDialog> DialogController::ShowSettingsDialog(Action onHide, bool inGame, bool justPauseGame) {
    // inGame picks the template of a new dialog only; settings that are open already come back in
    // the form they were opened in. The row's own path is not used here.
    auto dialog = Open(DialogType::SettingsDialog, inGame ? settingsInLevelTemplate : settingsTemplate,
                       {.hideAction = onHide}, ShownUnless(justPauseGame));
    auto settings = PartOf<SettingsDialog>(dialog);
    if (!settings) return {};
    // Set before Init, so that Init can already reach its dialog.
    settings->notification = dialog;
    settings->Init();
    return settings;
}

Ref<DebugDialog> DialogController::ShowDebugDialog(Ref<SettingsDialog> parentDialog, Action onHide) {
    auto dialog = Open(DialogType::DebugDialog, onHide);
    auto debug = PartOf<DebugDialog>(dialog);
    if (!debug) return {};
    // Runs before the parent and the notification are set, so this Init cannot rely on either,
    // unlike that of the settings.
    debug->Init();
    debug->parentDialog = parentDialog;
    debug->notification = dialog;
    return debug;
}

// The title and the text come from the table's row, so there is nothing to fill in afterwards.
void DialogController::ShowTosConfirmPanel(Action onHide) { Open(DialogType::TosConfirmPanel, onHide); }

void DialogController::ShowDungeonEntryDialog(Action onHide) { Open(DialogType::DungeonEntry, onHide); }

void DialogController::ShowRewardedAdHealthDialog(Action onHide) {
    Open(DialogType::RewardedAdHealthDialog, onHide);
}

void DialogController::ShowClaimRewardDialog(const std::string& rewardId, Action onHide) {
    // A dialog that is open already takes on the new reward but keeps the onHide it was opened
    // with.
    if (auto chest = PartOf<ClaimRewardDialog>(Open(DialogType::ClaimRewardDialog, onHide)))
        chest->RewardId = rewardId;
}

void DialogController::ShowBookshelfDialog(Action onHide) {
    HasTemplate(bookshelfTemplate, onHide);
    if (auto screen = GameScreen::Instance()) screen->ShowBookshelfMenu();
}
