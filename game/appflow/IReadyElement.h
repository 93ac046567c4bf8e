#pragma once

#include "engine/core/Stream.h"

// Something without which a level cannot begin.
class IReadyElement {
public:
    virtual ~IReadyElement() = default;
    virtual Property<bool>& Ready() = 0;
};
