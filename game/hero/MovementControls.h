#pragma once

#include "engine/core/Enumeration.h"
#include "engine/core/SceneObject.h"

class Button;
class Image;
class LeftJoystick;
class PlayerController;
class Text;

// Keeps the way in which the hero is steered. Every playable scene has one; its controls may be left out.
class MovementControls : public Component {
public:
    // Classic: hold and point, or keys. Modern: tap to walk, swipe to strike.
    CLASS_ENUM(MovementStyle, Classic, Modern, None)

    Value<MovementStyle> movementStyle{MovementStyle::Classic};
    Value<bool> autoAttackOn{false};
    Ref<Button> movementStyleSelectButton, autoAttackButton, attackButton;
    Ref<Text> movementStyleSelectText, autoAttackText;
    Ref<Image> autoAttackImage;
    Ref<SceneObject> joystickCanvas;
    Ref<LeftJoystick> joystick;
    Ref<PlayerController> playerController;

    void TurnOn(bool on);
    void UpdateText(MovementStyle style);
    void UpdateStyle(MovementStyle style);
    void OnClickMovementStyle();
    void OnClickAutoAttack();
    void OnClickAttack();

    void OnStart() override;
};
