/*
 * Holds the chosen steering style and the auto-attack setting as observable values and ties the
 * on-screen controls to them. At start it looks up the hero's controller, mirrors each style
 * change in the label and decides when the joystick shows. The click handlers change those values
 * or pass a strike on to the controller.
 */
#include "game/hero/MovementControls.h"

#include "engine/core/Loop.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/hero/LeftJoystick.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"

REFLECT(MovementControls) {
    FIELD(movementStyleSelectButton);
    FIELD(movementStyleSelectText);
    FIELD(autoAttackButton);
    FIELD(autoAttackText);
    FIELD(autoAttackImage);
    FIELD(attackButton);
    FIELD(joystickCanvas);
    FIELD(joystick);
    OPERATION(TurnOn);
    OPERATION(OnClickMovementStyle);
    OPERATION(OnClickAutoAttack);
    OPERATION(OnClickAttack);
}

// The mouse can be listed among the touches under a finger number of its own; it is left out here,
// or a click would bring up the joystick.
static bool FingerIsDown() {
    return std::ranges::any_of(Input::Touches(),
                               [](const Touch& touch) { return touch.finger != Input::MOUSE_FINGER; });
}

void MovementControls::OnStart() {
    if (!Player::instance) return object.SetActive(false);
    playerController = Player::instance->GetComponent<PlayerController>();
    movementStyle.Subscribe(this, [this](MovementStyle style) { UpdateText(style); });
    if (!joystickCanvas) return;

    // The joystick is for fingers: who plays with mouse and keys never sees it.
    auto classic = movementStyle.Select([](MovementStyle style) { return style == MovementStyle::Classic; });
    // First() keeps the first touch as settled, so lifting the finger does not hide the joystick
    // again; leaving Classic or losing playerInControl does.
    AllTrue({EveryFrame().Select(FingerIsDown).Is(true).First(), classic, Player::instance->playerInControl})
        .Subscribe(this, [this](bool shown) { joystickCanvas->SetActive(shown); });
}

void MovementControls::TurnOn(bool on) {
    if (movementStyleSelectButton) movementStyleSelectButton->object.SetActive(on);
    movementStyle = MovementStyle::None;
}

void MovementControls::UpdateText(MovementStyle style) {
    if (movementStyleSelectText) movementStyleSelectText->text = Format("{0}", style);
}

void MovementControls::UpdateStyle(MovementStyle) {
    for (auto& button : {autoAttackButton, attackButton})
        if (button) button->object.SetActive(false);
    if (joystickCanvas) joystickCanvas->SetActive(false);
    autoAttackOn = false;
}

void MovementControls::OnClickMovementStyle() {
    // Goes round in declared order: Classic (0) to Modern, Modern (1) to None, and None (2), being
    // above 1, back to Classic.
    int style = int(movementStyle.Get());
    movementStyle = style > 1 ? MovementStyle::Classic : MovementStyle(style + 1);
}

void MovementControls::OnClickAutoAttack() {
    autoAttackOn = !autoAttackOn.Get();
    if (autoAttackText) autoAttackText->text = std::string(autoAttackOn ? "ON" : "OFF");
    if (autoAttackImage) autoAttackImage->color = autoAttackOn ? Color::White : Color::Black;
}

void MovementControls::OnClickAttack() {
    if (playerController) playerController->ToolDefault("JoyAttack");
}
