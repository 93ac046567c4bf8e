#pragma once

#include "game/foundation/Singleton.h"

// Knows the creatures of a scene.
class CreatureManager : public Singleton<CreatureManager> {
public:
    Property<bool> stopped;  // while the hero cannot defend itself

    void StopCreatures() { stopped = true; }
    void ResumeCreatures() { stopped = false; }
    void ResetCreatures() {}  // there are none yet
};
