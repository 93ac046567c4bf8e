#pragma once

#include "engine/core/Stream.h"

// The controller of a scene that stays behind its blackout until it is ready to be seen.
class IBlackout {
public:
    virtual ~IBlackout() = default;
    virtual Property<bool>& IsReady() = 0;
};
