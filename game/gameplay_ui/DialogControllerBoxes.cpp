/*
 * Puts together the game's standard boxes from localized texts and a list of buttons. Most go
 * through ShowDialogBox; the quit box goes straight to DoShowDialogBoxUsingStandardDialog under a
 * type of its own. The player's answer comes back as the action of a button, and what should
 * happen when a box goes without one is handed over as the hide action. ShowMessage is answered
 * here too, through a static AnswerTo object. The two continue boxes open each other until one is
 * answered with a yes.
 */
#include "engine/core/SceneObject.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TutorialController.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"

static std::vector<DialogButtonGroup> YesAndNo(DialogController::Action yes, DialogController::Action no,
                                               std::optional<Color> yesColor = {}) {
    // Only the yes button takes the caller's colour; without one it is light green.
    return {BoxButton("Yes", "Dialogs/ConfirmMenu_Yes", yes, yesColor.value_or(PalloColors::LightGreen)),
            BoxButton("No", "Dialogs/ConfirmMenu_No", no)};
}

// A scene that is no stage does not fail: its text is filled in from a default LevelAndStage.
static std::string WithLevelAndStage(const char* term, const std::string& scene) {
    auto [level, stage] = Constants::FindStage(scene).value_or(LevelAndStage{});
    return Format(Localization::Get(term), level, stage);
}

// The scene is copied, because the action runs long after the caller's string may have gone. The
// game screen is looked up on the click; without one, or with an empty scene, nothing happens.
static DialogController::Action LoadingOf(const std::string& scene) {
    return [scene] {
        if (auto screen = GameScreen::Instance(); screen && !scene.empty()) screen->LoadLevel(scene, false);
    };
}

// Tells whether the message was shown: false without a controller, or when ShowDialogBox gives no
// dialog.
static bool ShowInBox(const Message& message) {
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return false;
    auto buttons = message.buttons;
    // A message without buttons gets an OK that has no action of its own, so there is something to
    // press.
    if (buttons.empty()) buttons = {BoxButton("OK", "Dialogs/ConfirmMenu_OK", {}, PalloColors::LightGreen)};
    return bool(dialogs->ShowDialogBox(message.title, message.text, nullptr, buttons, message.onHide));
}
static const AnswerTo SHOWN_IN_A_BOX(ShowMessage, &ShowInBox);

// yesAction hangs on the button only, so it does not run when the box goes some other way.
void DialogController::ShowAlert(const std::string& title, const std::string& message, Action yesAction) {
    ShowDialogBox(title, message, nullptr,
                  {BoxButton("OK", "Dialogs/ConfirmMenu_OK", yesAction, PalloColors::LightGreen)});
}

void DialogController::ShowNotificationDialog(const std::string& title, const std::string& message,
                                              Action hideAction) {
    // After a press on the button hideAction has run twice, so it must not be one that counts or
    // toggles.
    ShowDialogBox(title, message, nullptr,
                  {BoxButton("Ok", "Dialogs/ConfirmMenu_OK", hideAction, PalloColors::LightGreen)},
                  hideAction);
}

// noAction is on the No button only and is not a hide action, unlike in ShowConfirmDialog.
void DialogController::ShowConfirmationBoxWithTitle(const std::string& title, const std::string& message,
                                                    Action yesAction, Action noAction,
                                                    std::optional<Color> yesColor) {
    ShowDialogBox(title, message, nullptr, YesAndNo(yesAction, noAction, yesColor));
}

void DialogController::ShowConfirmDialog(const std::string& message, Action yesAction, Action noAction,
                                         bool ignoreDialogs) {
    // With nothing to confirm, or with another dialog in the way, the answer is a no at once, so
    // the caller is not left waiting.
    if (!yesAction || (!ignoreDialogs && AnyDialogsOpen())) {
        if (noAction) noAction();
        return;
    }
    // A language may lack the format, and then the bare message is shown. With a format of "{0}?"
    // the message "Delete" becomes "Delete?".
    auto format = Localization::Find("Dialogs/ConfirmMenu_MessageFormat");
    ShowDialogBox(Localization::Get("Dialogs/ConfirmMenu_Title"), format ? Format(*format, message) : message,
                  nullptr, YesAndNo(yesAction, noAction), noAction, noAction);
}

void DialogController::ShowQuitDialog(Action yesAction, Action noAction, bool fromSettings) {
    // The settings are an open dialog themselves, so a call from there must skip this check or it
    // would be refused.
    bool busy = !fromSettings && (AnyDialogsOpen() || TutorialController::AnyTutorialsOpen());
    // The test for a quit box holds for calls from the settings too, so a second one is not put on
    // top.
    if (!yesAction || busy || HasDialog(DialogType::QuitDialog)) {
        if (noAction) noAction();
        return;
    }
    // The controller may be gone by the time of the click, so it is tested first; yesAction is a
    // copy and runs either way, after the blackout has been asked for.
    auto quit = [yesAction, self = Ref<DialogController>(this)] {
        if (self) self->ShowBlackout();
        yesAction();
    };
    bool startedOver = IntroScreenController::ForceRestartRequired;  // then no drawings are left
    auto message = startedOver ? "SettingsPanel/RestartRequiredDescription" : "Dialogs/QuitMenu_Message";
    // The first false is addToQueue: this box does not wait its turn behind others.
    auto box = DoShowDialogBoxUsingStandardDialog(
        DialogType::QuitDialog, false, Localization::Get("Dialogs/QuitMenu_Title"),
        Localization::Get(message), nullptr,
        {BoxButton("Yes", "Dialogs/QuitMenu_Yes", quit, PalloColors::LightGreen),
         BoxButton("No", "Dialogs/QuitMenu_No", noAction)},
        noAction, noAction, true);
    if (box && box->overlay && box->overlay->ChildCount() > 0) box->overlay->Child(0)->SetActive(true);
}

void DialogController::ShowUnlockStageUnavailable() {
    ShowDialogBox(Localization::Get("Dialogs/ConfirmMenu_Title"),
                  Localization::Get("Dialogs/Page_Unlock_NotEnough"), nullptr,
                  {BoxButton("Cancel", "Dialogs/ConfirmMenu_Cancel", {}, PalloColors::PaletteRed)});
}

void DialogController::ShowUnlockStageAvailable(Action unlockAction, const std::string& unlockLevel,
                                                int unlockCost) {
    auto confirm = BoxButton("Confirm", "Dialogs/Page_Unlock_Level", unlockAction, PalloColors::LightGreen);
    // The level is {0} on the button but {1} in the message below, where the cost comes first: a
    // cost of 50 for level "2" gives {0} = 50 and {1} = "2".
    confirm.text = Format(confirm.text, unlockLevel);
    ShowDialogBox(Localization::Get("Dialogs/ConfirmMenu_Title"),
                  Format(Localization::Get("Dialogs/Page_Unlock_Confirm"), unlockCost, unlockLevel), nullptr,
                  {BoxButton("Cancel", "Dialogs/ConfirmMenu_Cancel", {}, PalloColors::PaletteRed), confirm});
}

// The title has no buttons any more behind these two, so the back key counts as "No".
void DialogController::ShowContinueDialog(const std::string& curScene) {
    auto askAgain = WhileAlive(this, [=, this] { ShowContinueConfirmDialog(curScene); });
    std::vector buttons{
        BoxButton("No", "Dialogs/Save_Checkpoint_Return_Button1", askAgain, PalloColors::PaletteRed),
        BoxButton("Yes", "Dialogs/ContinueGame", LoadingOf(curScene), PalloColors::LightGreen)};
    // Passed on as the hide action, so that going without a press leads to the second box, while a
    // press on Yes is not followed by it.
    auto unanswered = UnlessAnswered(buttons, askAgain);
    ShowDialogBox(Localization::Find("Dialogs/DeathMenu_Continue").value_or("Dialogs/Continue"),
                  WithLevelAndStage("Dialogs/Save_Checkpoint_Title_Prompt", curScene), nullptr, buttons,
                  unanswered);
}

void DialogController::ShowContinueConfirmDialog(const std::string& curScene) {
    // A no here leads back to the first box, and a no there leads here again; a yes here loads the
    // hub, a yes there the stage.
    auto back = WhileAlive(this, [=, this] { ShowContinueDialog(curScene); });
    std::vector buttons{BoxButton("No", "Dialogs/ConfirmMenu_Cancel", back, PalloColors::PaletteRed),
                        BoxButton("Yes", "Dialogs/Save_Checkpoint_Return_Button2",
                                  LoadingOf(Constants::Scene_PlayerHub), PalloColors::LightGreen)};
    auto unanswered = UnlessAnswered(buttons, back);
    ShowDialogBox(Localization::Find("Dialogs/ConfirmMenu_Title").value_or("Dialogs/AreYouSure"),
                  WithLevelAndStage("Dialogs/Save_Checkpoint_Title_Confirm", curScene), nullptr, buttons,
                  unanswered);
}
