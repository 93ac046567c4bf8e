/*
 * Turns the gamePaused flag into its effects: the subscriber made in OnStart stops or resumes the
 * world's time and the sound emitters. PauseGame sets the flag first and only then tries the
 * sketchbook. Code that sets gamePaused itself gets the clock and the sound, but no sketchbook.
 */
#include "game/appflow/PauseManager.h"

#include "engine/core/Reflection.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/appflow/TutorialController.h"
#include "game/audio/FMODController.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/sketchbook/SketchbookButton.h"

REFLECT(PauseManager) {
    OPERATION(PauseGame);
    OPERATION(ContinueGame);
}

void PauseManager::OnStart() {
    // The resuming isn't forced, so if something still covers the world, time waits until that has
    // gone.
    gamePaused.Subscribe(this, [](bool paused) {
        if (paused)
            TimeController::StopTime("PauseManager:StopTime");
        else
            TimeController::ResumeTime("PauseManager:StopTime", false);
        if (auto sounds = FMODController::Instance()) sounds->PauseEmitterState(paused);
    });
}

static void OpenSketchbook() {
    auto dialogs = DialogController::GetInstance();
    if (!GameScreen::Instance() || (dialogs && dialogs->AnyDialogsOpen()) ||
        TutorialController::AnyTutorialsOpen())
        return;
    auto level = GamePlayController::Instance();
    if (!level || !level->sketchbookButton || !level->sketchbookButton->Available()) return;
    if (level->sketchbookButton->IsSketchbookReadyToOpen()) level->sketchbookButton->OnClick();
}

void PauseManager::PauseGame() {
    if (tryingToPause) return;  // one of those who are told asks for it again
    tryingToPause = true;
    gamePaused = true;
    OpenSketchbook();
    tryingToPause = false;
}
