#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

// The joystick on the screen.
class LeftJoystick : public Component {
public:
    Vector2 inputVector;
};
