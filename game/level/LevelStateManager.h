#pragma once

#include "game/foundation/Singleton.h"

// Remembers what was changed in the levels.
class LevelStateManager : public Quenlo::Singleton<LevelStateManager> {
public:
    static inline bool Enabled = true;

    void Load() { loaded = true; }
    bool IsLoaded() const { return loaded; }

private:
    bool loaded = false;
};
