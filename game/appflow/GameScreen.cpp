#include "game/appflow/GameScreen.h"

#include "game/gameplay_ui/DialogController.h"

bool GameScreen::AnyDialogsOpen() {
    auto screen = Instance();
    return screen && screen->dialogController && screen->dialogController->AnyDialogsOpen();
}

bool GameScreen::IsPauseMenuOpen() { return false; }
void GameScreen::OnSingletonAwake() {}
void GameScreen::OnStart() { ready = true; }
