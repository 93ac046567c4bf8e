/*
 * Hands a back action to the newest button that can be pressed, or else to the sketchbook button.
 * Buttons join the handler's list when they start and leave it when they are destroyed; one that
 * cannot be pressed stays listed and is passed over. An open dialog keeps the sketchbook button
 * from being pressed.
 */
#include "game/menus/widgets/BackButton.h"

#include "game/appflow/GameScreen.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/sketchbook/SketchbookButton.h"

REFLECT(BackButton) {
    BASE(Button);
    OPERATION(ExecuteOnClick);
}

// The signature picks the overload without arguments, as the static one has the same name.
REFLECT(BackButtonHandler) { OVERLOAD(HandleBackButton, void()); }

void BackButton::OnStart() {
    Button::OnStart();
    BackButtonHandler::HandleBackButton(this, true);
}

void BackButton::OnDestroy() { BackButtonHandler::HandleBackButton(this, false); }

bool BackButton::ConsumeBackButton() {
    if (!CanInteract()) return false;
    clicked.Raise();
    return true;
}

void BackButton::ExecuteOnClick() {
    if (interactable && IsEnabled()) clicked.Raise();
}

void BackButtonHandler::HandleBackButton(Ref<BackButton> caller, bool active) {
    auto handler = Instance();
    if (!handler) return;
    if (active)
        handler->Add(caller);
    else
        handler->Remove(caller);
}

void BackButtonHandler::Add(Ref<BackButton> caller) {
    // Removing first keeps a button from being listed twice and brings one that is added again to
    // the front.
    Remove(caller);
    backButtonStack.insert(backButtonStack.begin(), caller);
}

void BackButtonHandler::Remove(Ref<BackButton> caller) {
    // References whose button is gone are cleared out on the way.
    std::erase_if(backButtonStack, [&](auto& button) { return !button || button == caller; });
}

bool BackButtonHandler::TryToConsume() {
    // Goes through a copy, because a click may add or remove buttons and so change the list during
    // the loop.
    for (auto& button : std::vector(backButtonStack)) {
        if (!button) continue;
        // Copied before the click, which may destroy the button.
        std::string name = button->object.name;
        if (!button->ConsumeBackButton()) continue;
        ChannelLogger::LogChannel("info", LogSeverity::Message,
                                  "BackButtonHandler back button consumed by {0}", name);
        return true;
    }
    return false;
}

static void PressPauseButton() {
    if (GameScreen::AnyDialogsOpen())
        return ChannelLogger::LogChannel(
            "info", LogSeverity::Message,
            "BackButtonHandler back button dialog open, but not handling the back button.");
    auto game = GamePlayController::Instance();
    if (game && game->sketchbookButton && game->sketchbookButton->Available())
        game->sketchbookButton->OnClick();
}

void BackButtonHandler::HandleBackButton() {
    if (!TryToConsume()) PressPauseButton();
    // Cleared last, so that dialogs still see the flag while the click is being handled.
    IsHandling = false;
}
