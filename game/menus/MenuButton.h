#pragma once

#include "game/foundation/ValidatedBehaviour.h"

// A button that opens a menu's panel, with a badge while something waits there.
class MenuButton : public ValidatedBehaviour {
public:
    Ref<SceneObject> messageAlert;
};
