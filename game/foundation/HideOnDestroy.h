#pragma once

#include "engine/core/Component.h"

// Goes at once for the eye and the touch, and a moment later altogether, so that its sounds can end.
class HideOnDestroy : public Component {
public:
    void HideAndDestroy();
};
