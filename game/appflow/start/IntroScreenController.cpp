/*
 * Runs the start screen, from its first buttons to the moment the game may go on. OnStart prepares
 * the screen and leaves it hidden; Show opens it, with the terms before the buttons for a new
 * player who has not accepted them. The start button, a finished sign-in and both resets all lead
 * to StartGame, which checks restart, version and account change before it runs StartSequence.
 * That routine signs in, loads the player's data, fills the bar, waits for open dialogs and at
 * last sets completed.
 */
#include "game/appflow/start/IntroScreenController.h"

#include <filesystem>

#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/services/Application.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Overlays.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LoadingBar.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/AppVersion.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/LoadingProgress.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/menus/account/ConnectDialog.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AchievementSocialPlatformManager.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

REFLECT(IntroScreenController) {
    FIELD(loadingBar);
    FIELD(buttonsPanel);
    FIELD(restartText);
    FIELD(portraitBackground);
    FIELD(startGame);
    FIELD(connectToExistingAccount);
    FIELD(settingButton);
    FIELD(playFabID);
    FIELD(resetPlayer);
    FIELD(debugResetPlayer);
    OPERATION(Show);
    OPERATION(Hide);
    OPERATION(StartGame);
    OPERATION(Quit);
    OPERATION(ConnectExistingGame);
    OPERATION(SetLanguage);
    OPERATION(DialogCallback);
    OPERATION(PlayFabInputSet);
    OPERATION(ResetPlayer);
    OPERATION(DebugResetPlayerTemp);
}

static void NotePress(const char* button) { AnalyticsManager::FirstInputEvent(button, Time::Now()); }

void IntroScreenController::OnStart() {
    // Skips one frame end, so a loading dialog left from the scene before is finished at the
    // second one.
    EveryFrameEnd().Skip(1).Once(this, [] {
        if (auto leftOver = LoadingDialog::Instance()) leftOver->Finish();
    });
    Init();
    // The notice takes the place of the start button. StartGame tests the flag again, because
    // signing in to an account or a reset can reach it without that button.
    if (!ForceRestartRequired) return;
    if (restartText) restartText->SetActive(true);
    if (startGame) startGame->object.SetActive(false);
}

void IntroScreenController::Init() {
    myPanel = GetComponent<AnimatedElement>();
    startGame->SetTerm(PlayFabWrapper::Instance().IsNewPlayer() ? "Dialogs/StartButton"
                                                                : "Dialogs/ContinueGame");
    // The id field and the reset buttons appear only in builds for developers; each may also be
    // absent from the scene.
    for (auto control : std::initializer_list<Ref<Control>>{playFabID, resetPlayer, debugResetPlayer})
        if (control) control->object.SetActive(FOR_DEVELOPERS);
    Reset();
    if (auto sounds = FMODController::Instance()) sounds->TurnOnSounds();
}

// Puts bar and buttons back to their first state and ends with the screen inactive, so Show or
// Open has to follow before a player sees it.
void IntroScreenController::Reset() {
    completed = false;
    loadingBar->Hide();
    buttonsPanel->Show(true);
    EnablePortraitBackground(false);
    Hide();
}

void IntroScreenController::Hide() {
    if (!object.IsActiveSelf()) return;
    if (myPanel) myPanel->Hide(true);
    object.SetActive(false);
}

void IntroScreenController::Show() {
    // True means that this version may go on. Otherwise the screen opens only once nothing covers
    // the world any more.
    if (VersionManager::Instance().CheckAndHandleForcedUpdate()) return Open();
    // Its message alone would leave nothing to press, not even to quit; the start asks again.
    Overlays::CoverWorld().Is(false).Once(this, [this] { Open(); });
}

void IntroScreenController::Open() {
    object.SetActive(true);
    EnablePortraitBackground(true);
    myPanel->Show(true);
    buttonsPanel->Hide(true);
    // The buttons were hidden just before, so a new player cannot start the game while the terms
    // are being asked.
    if (PlayFabWrapper::Instance().IsNewPlayer() && !PlayerData::Instance().HasAcceptedToS())
        AskForTerms();
    else
        buttonsPanel->Show();
    SetupPointerEnterVisual(false);
}

// Runs the action when the player stays.
static void AskToQuit(bool fromSettings, std::function<void()> stay) {
    auto dialogs = DialogController::GetInstance();
    // With nobody to ask the question, the game quits at once.
    if (!dialogs) return Application::Quit();
    dialogs->ShowQuitDialog(Application::Quit, std::move(stay), fromSettings);
}

void IntroScreenController::AskForTerms() {
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return buttonsPanel->Show();
    dialogs->ShowTosConfirmPanel([self = Ref<IntroScreenController>(this)] {
        if (!self) return;
        // Declining leads to the question whether to quit, and staying leads back to Show, which
        // asks for the terms again. So the answer to this dialog brings up the buttons only after
        // acceptance.
        if (PlayerData::Instance().HasAcceptedToS()) return self->buttonsPanel->Show();
        AskToQuit(true, [self] {
            if (self) self->Show();
        });
    });
}

void IntroScreenController::Quit() {
    NotePress("Quit_Button");
    buttonsPanel->Hide();
    // Takes only the panel along, not the screen, and tests it because either may be gone by the
    // time the player answers. Buttons that are already visible are not shown a second time.
    AskToQuit(false, [buttons = buttonsPanel] {
        if (buttons && !buttons->IsVisible()) buttons->Show();
    });
}

void IntroScreenController::StartGame() {
    if (ForceRestartRequired) {
        if (auto dialogs = DialogController::GetInstance())
            dialogs->ShowAlert(Localization::Get("SettingsPanel/RestartRequiredTitle"),
                               Localization::Get("SettingsPanel/RestartRequiredDescription"));
        return;
    }
    // A second press while the sequence runs is ignored. The version is asked again here because
    // Show also opens the screen after a failed check.
    if (startSequence.Running() || !VersionManager::Instance().CheckAndHandleForcedUpdate()) return;
    // The confirmation may be answered after this screen is gone; WhileAlive ties the start to the
    // screen's life.
    auto begin = WhileAlive(this, [this] { startSequence = StartRoutine(StartSequence()); });
    auto& change = PlayerData::Instance().playerLogin->accountChange;
    auto dialogs = DialogController::GetInstance();
    if (!dialogs || !change.MustAsk()) return begin();
    auto agree = [&change, begin] {
        change.Agree();
        begin();
    };
    // Both answers start the game, but only agreeing calls Agree first. The dialog keeps a
    // reference to the account change, which belongs to the player's login and not to this screen.
    dialogs->ShowConfirmationBoxWithTitle(Localization::Get("ConnectGame/Confirmation"),
                                          Localization::Get(change.Question()), agree, begin);
}

// The steps run strictly in turn, and each one reports to the watchdog before it begins to wait.
// The bar goes to 0.2 for the platform, 0.6 for the player's data, 0.9 after that, and is then
// filled completely.
Routine IntroScreenController::StartSequence() {
    using enum LoadingProgress::Progress;
    auto& watchdog = LoadingProgress::Instance();
    NotePress(Constants::IntroButton_Start);
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::start);
    buttonsPanel->Hide();
    watchdog.Reset();
    co_await RealSeconds(buttonsPanel->hiding.seconds);  // or the bar would lie across them
    loadingBar->Reset();
    loadingBar->Show();

    watchdog.AddProgress(Platform_Setting, true);
    loadingBar->UpdateValue(0.2f, 1);
    // Shared with the callback, which may be called after this routine has been destroyed and must
    // still have somewhere to write. The result itself is ignored, so a failed sign-in goes on
    // just like a successful one.
    auto answered = std::make_shared<bool>(false);
    AchievementSocialPlatformManager::Instance().SignIn([answered](bool) { *answered = true; });
    while (!*answered) co_await NextFrame();

    watchdog.AddProgress(Connecting_To_Server, true);
    loadingBar->UpdateValue(0.6f, 1);
    // ResetPlayer sets the user id before StartGame can turn it away, so a press now would change
    // the id in the middle of the login.
    if (resetPlayer) resetPlayer->interactable = false;
    PlayerTitleData::Instance().OfflineLogin();
    while (!PlayerTitleData::Instance().dataLoaded) co_await NextFrame();  // they may come with a login

    loadingBar->UpdateValue(0.9f, 2);
    watchdog.AddProgress(Notification_Setting, true);
    // The wait below lets the player see a full bar before the panel goes.
    loadingBar->CompletelyFill(true);
    while (!loadingBar->IsFilled()) co_await NextFrame();

    watchdog.AddProgress(Dialog_Checking, true);
    watchdog.EndProgress();  // a player may read for as long as it takes
    auto dialogs = DialogController::GetInstance();
    while (dialogs && dialogs->HasDialog(DialogController::DialogType::DialogBox)) co_await NextFrame();

    // The watch was ended for the dialogs, so it starts afresh for the last step.
    watchdog.Reset();
    watchdog.AddProgress(Setting_Completed, true);
    // Stays true until Reset clears it.
    completed = true;
    myPanel->Hide();
    EnablePortraitBackground(false);
    watchdog.EndProgress();
}

void IntroScreenController::ConnectExistingGame() {
    NotePress(Constants::IntroButton_Connect);
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return;
    auto dialog = dialogs->ShowConnectDialog(ConnectDialogPage::Login_Method);
    // A successful sign-in starts the game without another press. The dialog can outlive this
    // screen, hence the test of self.
    if (dialog)
        dialog->onSignedIn = [self = Ref<IntroScreenController>(this)] {
            if (self) self->StartGame();
        };
}

void IntroScreenController::SetLanguage(std::string name) { Localization::SetLanguage(name); }

void IntroScreenController::DialogCallback() {
    if (auto screen = GameScreen::Instance()) screen->LoadSceneByDefaults(Constants::Scene_PlayerHub);
}

void IntroScreenController::EnablePortraitBackground(bool enable) {
    if (portraitBackground) portraitBackground->SetActive(enable);
}

std::string IntroScreenController::TypedId() const { return playFabID ? playFabID->Value() : ""; }

void IntroScreenController::PlayFabInputSet(std::string value) {
    // An empty value leaves the present user id as it is.
    if (!TypedId().empty() && !value.empty()) PlayerData::Instance().playerLogin->SetUserId(value);
}

void IntroScreenController::ResetPlayer() {
    NotePress(Constants::IntroButton_Reset);
    buttonsPanel->Hide();
    // The id has to be in place before StartGame, since the login is part of its sequence.
    PlayerData::Instance().playerLogin->SetUserId(TypedId());
    StartGame();
}

static void MovePlayerFilesAside() {
    namespace fs = std::filesystem;
    // Adding an empty part and taking the parent removes a closing separator, if there is one:
    // both "/saves/game" and "/saves/game/" become "/saves/game". The backup is therefore named
    // "/saves/game-" plus the local time and lies beside the folder, not inside it.
    fs::path data = (fs::absolute(Files::Folder()) / "").parent_path();
    fs::path backup = data.string() + "-" + DateTime::LocalNow().Write("yyyy-MM-dd-HH-mm-ss");
    Files::WaitForSpares();
    fs::create_directories(backup);
    // The listing is copied first, because moving entries while a directory iterator runs may or
    // may not show up in it. Two resets within one second share a backup folder; an entry already
    // there is kept and its namesake stays in the data folder.
    for (const fs::path& entry : std::vector<fs::path>(fs::directory_iterator(data), {}))
        if (!fs::exists(backup / entry.filename())) fs::rename(entry, backup / entry.filename());
    ChannelLogger::LogChannel("info", LogSeverity::Message,
                              "The player is now in {0}; to restore, move it back", backup.string());
}

void IntroScreenController::DebugResetPlayerTemp() {
    NotePress("Debug_Reset_Player_Button");
    buttonsPanel->Hide();
    PlayerData::Instance().playerLogin->DebugSetTempCustomID(TypedId());
    // A file that cannot be moved ends the move with a warning, and the start goes on. Entries
    // moved before it stay in the backup, the others remain where they were.
    try {
        MovePlayerFilesAside();
    } catch (const std::exception& error) {
        LOG_WARNING("ResetPlayer failed: {0}", error.what());
    }
    StartGame();
}
