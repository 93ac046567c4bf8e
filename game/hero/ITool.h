#pragma once

#include "game/foundation/Enumerations.h"

// What the hero can hold and swing.
class ITool {
public:
    virtual ~ITool() = default;
    virtual ToolType GetToolType() const = 0;
    virtual float ToolSpeed() const = 0;  // of the swing; 1 is as it was animated
};
