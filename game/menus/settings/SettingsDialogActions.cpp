/*
 * Carries out the settings that reach beyond the window: replaying the intro, signing in, leaving,
 * resetting the game and deleting the account. Resetting asks once and deleting asks twice; a
 * successful deletion ends in the same DoResetGame as a plain reset, a failed one in a box that
 * offers another try. The questions go through the shared DialogController, and without one they
 * are not asked and their actions do not run.
 */
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/render/Camera.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/hero/Player.h"
#include "game/menus/settings/SettingsDialog.h"
#include "game/playerdata/PlayerData.h"

static constexpr Color DELETES = PalloColors::LightRed;  // what cannot be taken back

// Title and yes are terms to be translated, while message is finished text. The action is a plain
// function that holds no dialog, so the answer may come after the settings have gone.
static void AskBeforeDeleting(const char* title, const std::string& message, const char* yes,
                              void (*action)()) {
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return;
    dialogs->ShowDialogBox(
        Localization::Get(title), message, nullptr,
        {BoxButton("Yes", yes, action, DELETES), BoxButton("No", "Dialogs/ConfirmMenu_Cancel", [] {})});
}

static std::string DeletionWarning(const char* term) {
    return Localization::Get("Dialogs/GeneralWarning_Title") + "\n\n" + Localization::Get(term);
}

void SettingsDialog::OnReplayIntroClicked() {
    PlayerData::Instance().playerLogin->WhenLoggedInToService([self = Ref<SettingsDialog>(this)] {
        // The login can take a while. If the window has been closed or destroyed by then, the
        // player has moved on and the scene must not change.
        if (!self || !self->IsOpen()) return;
        GameScreen::StaticLoadSceneWithLoadingScreen(Constants::Scene_Bookshelf_Cutscene);
        if (auto screen = GameScreen::Instance()) screen->HidePauseMenu();
        self->Close();
    });
}

void SettingsDialog::SocialConnection(int button) {
    LOG_INFO("Social sign-in with button {0}", button);
    PlayerData::Instance().StartDefaultLogin();
}

void SettingsDialog::ExitGame() {
    auto exit = [] {
        if (PlayFabWrapper::Instance().IsNewPlayer())
            GamePlayController::QuitGameNoSound();
        else
            GamePlayController::QuitGameWithSave(false);
        // Fetched again, since this runs when the player answers and the controller from the time
        // of the question may no longer be there.
        if (auto dialogs = DialogController::GetInstance())
            dialogs->CloseDialog(DialogController::DialogType::PauseMenu);
    };
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowConfirmDialog(Localization::Get("Dialogs/ConfirmMenu_Message_Quit"), exit, {}, true);
}

void SettingsDialog::OnQuitGame() {
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowQuitDialog(GamePlayController::QuitGameWithSaveAndSound, {}, true);
}

void SettingsDialog::ResetGame() {
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowConfirmationBoxWithTitle(Localization::Get("SettingsPanel/ResetGameTitle"),
                                              Localization::Get("SettingsPanel/ResetGameDescription"),
                                              DoResetGame, {}, DELETES);
}

void SettingsDialog::DoResetGame() {
    // Both the device's settings and the player are cleared before PostResetGame loads the intro,
    // so that it does not start on the old values.
    PlayerTitleData::ClearDeviceSettings();
    PlayFabWrapper::Instance().ResetPlayer();
    PostResetGame();
}

void SettingsDialog::PostResetGame() {
    // Either may be missing, depending on the scene, so each is tested before its object is
    // destroyed.
    if (Player::instance) Player::instance->object.Destroy();
    if (auto camera = Camera::Main()) camera->object.Destroy();
    PlayerData::Instance().ResetAllDrawings();
    GoBackToTitleWithForceRestartDialog();
}

// The dialogs come first: they need the game screen that is about to go.
void SettingsDialog::GoBackToTitleWithForceRestartDialog() {
    // Set before the intro is loaded, so that the flag is there when that scene starts, and
    // outside the condition, so that it holds without any dialogs.
    IntroScreenController::ForceRestartRequired = true;
    if (auto dialogs = DialogController::GetInstance()) {
        dialogs->CloseDialog(DialogController::DialogType::SettingsDialog);
        dialogs->ShowAlert(Localization::Get("SettingsPanel/RestartRequiredTitle"),
                           Localization::Get("SettingsPanel/RestartRequiredDescription"));
    }
    Scenes::Unload(Constants::Scene_GameScreen);
    Scenes::Load(Constants::Scene_Intro);
}

void SettingsDialog::DeleteAccount() {
    AskBeforeDeleting("Dialogs/Delete_Account_Title", DeletionWarning("Dialogs/Delete_Account_Message"),
                      "Dialogs/Delete_Account_Yes_Button", DeleteAccountConfirm);
}

// The second question; only its yes button leads to the deletion itself.
void SettingsDialog::DeleteAccountConfirm() {
    AskBeforeDeleting("Dialogs/Delete_Account_Title",
                      DeletionWarning("Dialogs/Delete_Account_Confirm_Message"),
                      "Dialogs/Delete_Account_Confirm_Yes_Button", DoDeleteAccount);
}

// The game starts without a login, and the service deletes only the account that asks.
void SettingsDialog::DoDeleteAccount() {
    auto answered = [](bool deleted) { deleted ? DoResetGame() : DeleteAccountRetry(); };
    // DeleteAccountRetry is also the login's second callback, so trouble there ends in the same
    // box as a deletion that the service answers with false.
    PlayerData::Instance().playerLogin->WhenLoggedInToService(
        [answered] { PlayFabWrapper::Instance().DeleteMasterAccount(answered); }, DeleteAccountRetry);
}

// Yes goes straight back to DoDeleteAccount, as both warnings have been accepted already. This can
// repeat until the deletion succeeds or the player cancels.
void SettingsDialog::DeleteAccountRetry() {
    AskBeforeDeleting("Dialogs/Server_Error_Title", Localization::Get("Dialogs/Server_Error_Message"),
                      "Dialogs/Hang_Button", DoDeleteAccount);
}
