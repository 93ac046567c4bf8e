#pragma once

#include "engine/core/Maths.h"

// Whoever takes the colours that the player picks.
class IColorPicker {
public:
    virtual ~IColorPicker() = default;
    virtual void SetColor(Color color) = 0;
};
