#pragma once

#include "game/foundation/Singleton.h"

// Knows the creatures of a scene.
class CreatureManager : public Singleton<CreatureManager> {
public:
    void ResetCreatures() {}  // there are none yet
};
