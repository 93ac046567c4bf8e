#include "game/appflow/BackKey.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/input/Input.h"
#include "engine/services/AdNetwork.h"
#include "engine/services/Application.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TutorialController.h"
#include "game/drawing/DrawingManager.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/hero/Player.h"
#include "game/menus/hub/HubEditController.h"
#include "game/menus/settings/SettingsDialog.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"

REFLECT(GameplayBackHandler) { OPERATION(HandleBack); }
REFLECT(IntroExitConfirm) { OPERATION(ShowExitConfirm); }

REFLECT(IntroBackHandler) {
    FIELD(exitConfirm);
    OPERATION(HandleBack);
}

bool DialogBackHelper::TryCloseTopDialog() {
    using enum DialogController::DialogType;
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) {
        LOG_INFO("[BACK][DialogHelper] DialogController.GetInstance() returned null.");
        return false;
    }
    for (auto type : {DialogBox, QuitDialog, ConnectDialog}) {
        auto dialog = dialogs->GetOpenDialog(type);
        if (!dialog || !dialog->object.IsActive()) continue;
        LOG_INFO("[BACK][DialogHelper] Closing {0}.", type);
        dialog->Hide();
        return true;
    }
    LOG_INFO("[BACK][DialogHelper] No top dialog found in DialogController.");
    return false;
}

void BackKeyHandler::Trace(std::string_view step) const { LOG_INFO("[BACK][{0}] {1}", logName, step); }

void BackKeyHandler::OnFrame() {
    constexpr float DEBOUNCE = 0.25f;
    if (!Input::WentDown("Escape") || AdNetwork::Get().IsShowing()) return;  // an ad has the keys
    float elapsed = Time::RealNow() - lastBackTime;
    Trace(Format("Escape detected. timeSinceLast={0}", elapsed));
    if (elapsed < DEBOUNCE) return Trace("Ignored because of debounce.");
    lastBackTime = Time::RealNow();
    HandleBack();
}

void GameplayBackHandler::HandleBack() {
    Trace("HandleBack start.");
    if (DialogBackHelper::TryCloseTopDialog()) return Trace("Top dialog consumed Back.");
    if (auto settings = SettingsDialog::Instance; settings && settings->HandleBack())
        return Trace("Settings dialog consumed Back.");
    auto screen = GameScreen::Instance();
    if (!screen) {
        LOG_WARNING("[BACK][Gameplay] GameScreen.Instance is null.");
    } else if (SketchbookController::Visible()) {
        if (!Dialogs::AnyOpen()) SketchbookController::Instance()->OnClick_BackButton();
    } else if (auto book = SketchbookMenu::Instance(); book && book->isSketchbookActive()) {
        if (!Dialogs::AnyOpen()) book->CloseSketchbook();
    } else if (auto missions = HubMissionMenu::Instance(); missions && missions->isHubMissionActive()) {
        screen->HideHubMission();
    } else if (GameScreen::IsPauseMenuOpen()) {
        Trace("Pause open -> HidePauseMenu()");
        screen->HidePauseMenu();
    } else if (Dialogs::AnyOpen()) {
        Trace("Another dialog is open.");  // the end of a pause would let the world go on behind it
    } else if (TutorialController::AnyTutorialsOpen()) {
        TutorialController::Instance()->Cancel();
    } else if (DrawingManager::IsPencilInUse()) {
        DrawingManager::instance->CancelCurrentDrawing();
    } else if (GameScreen::IsBookshelfOpen()) {
        Trace("The bookshelf closes itself.");
    } else if (HubEditController::IsEditing()) {
        HubEditController::Instance()->HideUI();
    } else if (screen->tryingToLoad) {
        Trace("The scene is about to go.");  // the pause menu would outlive it
    } else if (auto hero = Player::instance; hero && hero->IsDead) {
        Trace("The hero is dead.");  // its own menu comes, and after that the world goes on
    } else {
        Trace("Pause closed -> ShowPauseMenu()");
        screen->ShowPauseMenu(true, false);
    }
}

void IntroBackHandler::HandleBack() {
    Trace("HandleBack start.");
    if (DialogBackHelper::TryCloseTopDialog()) {
        Trace("Top dialog consumed Back.");
        if (exitConfirm) exitConfirm->ResetState();
    } else if (auto settings = SettingsDialog::Instance; settings && settings->IsOpen()) {
        Trace("Settings already open -> closing settings.");
        settings->HandleBack();
    } else if (exitConfirm && exitConfirm->IsShowing()) {
        Trace("Exit confirm already showing.");
    } else {
        Trace("Root back -> showing exit confirm.");
        if (exitConfirm) exitConfirm->ShowExitConfirm();
    }
}

void IntroExitConfirm::ShowExitConfirm() {
    auto dialogs = DialogController::GetInstance();
    if (showing || !dialogs) return;
    showing = true;
    auto answered = [self = Ref<IntroExitConfirm>(this)] {
        if (self) self->ResetState();
    };
    auto quit = [answered] {
        answered();
        Application::Quit();
    };
    dialogs->ShowConfirmDialog(Localization::Get("Dialogs/ConfirmMenu_Message_Quit"), quit, answered, true);
}
