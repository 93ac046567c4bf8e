/*
 * Turns a press of Escape or AC Back into one step back. OnFrame filters the presses for both
 * handlers and calls HandleBack, which offers the press to the dialogs first, then to the
 * overlays, and at last opens something of its own: the pause menu in play, the quit question on
 * the title. The first taker ends the search.
 */
#include "game/appflow/BackKey.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/input/Input.h"
#include "engine/services/Application.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreen.h"
#include "game/gameplay_ui/DialogController.h"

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
    // The order of this list is the order of closing. A dialog that is hiding, inactive or covered
    // by an overlay is passed over, so that the press can go on to what the player sees on top.
    for (auto type : {DialogBox, QuitDialog, ConnectDialog}) {
        auto dialog = dialogs->GetOpenDialog(type);
        if (!dialog || dialog->IsHiding() || !dialog->object.IsActive() || Overlays::Cover(dialog->object))
            continue;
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
    if (!Input::WentDown("Escape") && !Input::WentDown("AC Back")) return;
    // The start value of -10 lets an early first press through. An ignored press does not move
    // lastBackTime: after one at 5.0 s, a press at 5.2 s is dropped (0.2 < 0.25), but one at 5.3 s
    // counts.
    float elapsed = Time::RealNow() - lastBackTime;
    Trace(Format("Escape detected. timeSinceLast={0}", elapsed));
    if (elapsed < DEBOUNCE) return Trace("Ignored because of debounce.");
    lastBackTime = Time::RealNow();
    HandleBack();
}

void GameplayBackHandler::HandleBack() {
    Trace("HandleBack start.");
    if (DialogBackHelper::TryCloseTopDialog()) return Trace("Top dialog consumed Back.");
    if (Overlays::GoBack()) return Trace("What lies over the world consumed Back.");
    auto screen = GameScreen::Instance();
    if (!screen) {
        LOG_WARNING("[BACK][Gameplay] GameScreen.Instance is null.");
        return;
    }
    Trace("Pause closed -> ShowPauseMenu()");
    screen->ShowPauseMenu(true, false);
}

void IntroBackHandler::HandleBack() {
    Trace("HandleBack start.");
    if (DialogBackHelper::TryCloseTopDialog()) {
        Trace("Top dialog consumed Back.");
        // The dialog just closed may have been the quit question. With the flag left set, the next
        // Back would be taken for a question still showing.
        if (exitConfirm) exitConfirm->ResetState();
    } else if (Overlays::GoBack()) {
        Trace("What lies over the title consumed Back.");
    } else if (exitConfirm && exitConfirm->IsShowing()) {
        Trace("Exit confirm already showing.");
    } else {
        Trace("Root back -> showing exit confirm.");
        if (exitConfirm) exitConfirm->ShowExitConfirm();
    }
}

void IntroExitConfirm::ShowExitConfirm() {
    auto dialogs = DialogController::GetInstance();
    // Without a dialog controller the flag stays false, so a later press can ask again.
    if (showing || !dialogs) return;
    showing = true;
    // The answer can come after this component is gone, hence the Ref and its check. Both answers
    // pass through here, so the flag is cleared before the game quits as well.
    auto answered = [self = Ref<IntroExitConfirm>(this)] {
        if (self) self->ResetState();
    };
    auto quit = [answered] {
        answered();
        Application::Quit();
    };
    dialogs->ShowConfirmDialog(Localization::Get("Dialogs/ConfirmMenu_Message_Quit"), quit, answered, true);
}
