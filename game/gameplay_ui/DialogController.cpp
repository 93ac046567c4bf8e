#include "game/gameplay_ui/DialogController.h"

#include "game/appflow/GameScreen.h"

Ref<DialogController> DialogController::GetInstance() {
    auto screen = GameScreen::Instance();
    return screen ? screen->GetComponent<DialogController>() : nullptr;
}
