/*
 * Passes a scene's wish to hide the game UI to GamePlayController, unless this component is gone
 * by then.
 */
#include "game/level/LevelSpecificControls.h"

#include "game/gameplay_ui/GamePlayController.h"

REFLECT(LevelSpecificControls) {
    FIELD(onStartup);
    OPERATION(DoNotShowGameUI);
}

void LevelSpecificControls::DoNotShowGameUI() {
    GamePlayController::WaitFor([self = Ref<LevelSpecificControls>(this)] {
        if (self) GamePlayController::Instance()->DoNotShowGameUI(true);
    });
}
