/*
 * Shows where a paused player is and offers to restart, go home or quit. Each click handler passes
 * a function to a dialog of the DialogController, and that function does the leaving and closes
 * the pause dialog last. These functions are static or capture nothing, so they do not depend on
 * this menu still being there when the answer comes.
 */
#include "game/sketchbook/PauseMenu.h"

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/level/DungeonManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(PauseMenu) {
    FIELD(levelNameTM);
    FIELD(quitButton);
    FIELD(exitButton);
    FIELD(restartButton);
    OPERATION(ClosePauseMenu);
    OPERATION(OnClick_ExitMenu);
    OPERATION(OnClick_ExitGame);
    OPERATION(OnClick_Restart);
}

// The dungeon is asked about first, then the stage, and anywhere else counts as the player's hub.
// Level 2, stage 3 gives "2.3 " followed by the title of level 2.
static std::string PausedPlaceName() {
    if (DungeonManager::IsInDungeon()) return Localization::Get("Dialogs/DungeonEntry_Title");
    auto here = Constants::FindStage(Constants::GetActiveSceneName());
    if (!here) return Localization::Get("LevelDetails/Title_PlayerHub");
    return Format("{0}.{1} {2}", here->level, here->stage,
                  Localization::Get(Format(Constants::Localization_Title_Level, here->level)));
}

// Without a DialogController nothing is asked and nothing is left. The plain function pointer
// keeps out lambdas that capture the menu.
static void AskThenLeavePause(const char* question, void (*leave)()) {
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowConfirmDialog(
            Localization::Get(question), leave, [] {}, true);
}

static void ClosePauseDialog() {
    if (auto dialogs = DialogController::GetInstance())
        dialogs->CloseDialog(DialogController::DialogType::PauseMenu);
}

void PauseMenu::OnStart() {
    // The label holds finished text, so a change of language has to build it anew.
    Localization::LanguageChanged().Subscribe(this, [this] {
        if (levelNameTM) levelNameTM->text = PausedPlaceName();
    });
    // The first stage has to be finished before there is a home; the playground is left at any time.
    bool mayLeave = !Constants::IsActiveScene1X1() ||
                    PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1);
    SetShown(quitButton, mayLeave);
    SetShown(exitButton, mayLeave);
    SetShown(restartButton, !DungeonManager::IsInDungeon());
    SetupPointerEnterVisual(false);
}

bool PauseMenu::IsOpen() const { return object.IsActive(); }

// True tells the caller that closing the menu has used up the step back; false leaves it free for
// something else.
bool PauseMenu::HandleBack() {
    if (!IsOpen()) return false;
    ClosePauseMenu();
    return true;
}

void PauseMenu::OpenPauseMenu() { object.SetActive(true); }

void PauseMenu::ClosePauseMenu() {
    if (!IsOpen()) return;
    // As a Dialog the page is closed through its own Hide; without that component the object is
    // simply switched off.
    if (auto dialog = GetComponent<Dialog>())
        dialog->Hide(true);
    else
        object.SetActive(false);
}

void PauseMenu::AskToGoHome(std::function<void()> leave) {
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return;
    // In a stage the question comes with a title and a message of its own; elsewhere a plain
    // confirmation is enough. If there are no dialogs, leave is dropped without being run.
    if (Constants::FindStage(Constants::GetActiveSceneName()))
        dialogs->ShowConfirmationBoxWithTitle(Localization::Get("Pause/GoHome_Title"),
                                              Localization::Get("Pause/GoHome_Message"), std::move(leave));
    else
        dialogs->ShowConfirmDialog(
            Localization::Get("Dialogs/ConfirmMenu_Message_Home"), std::move(leave), [] {}, true);
}

void PauseMenu::OnClick_ExitMenu() { AskToGoHome(ExitMenu); }
void PauseMenu::OnClick_Restart() { AskThenLeavePause("Dialogs/ConfirmMenu_Message_Restart", Restart); }

void PauseMenu::OnClick_ExitGame() {
    AskThenLeavePause("Dialogs/ConfirmMenu_Message_Quit", [] {
        GamePlayController::QuitGameWithSave(false);
        ClosePauseDialog();
    });
}

void PauseMenu::ExitMenu() {
    CutSceneCameraPath::StopCurrentCutSceneCameraPath();
    AnalyticsManager::LevelQuitEvent();
    // Home leads on to the intro, every other scene leads home.
    bool atHome = Constants::GetActiveSceneName() == Constants::Scene_PlayerHub;
    if (auto screen = GameScreen::Instance())
        screen->LoadLevel(atHome ? Constants::Scene_Intro : Constants::Scene_PlayerHub, false);
    ClosePauseDialog();
}

void PauseMenu::Restart() {
    CutSceneCameraPath::StopCurrentCutSceneCameraPath();
    // Set before RestartStage, so that whatever runs during the restart already finds it true.
    GameScreen::IsRestart = true;
    if (auto level = GamePlayController::Instance()) level->RestartStage();
    ClosePauseDialog();
}
