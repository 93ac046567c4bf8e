#pragma once

#include "game/foundation/Singleton.h"

// Shows the player how things work, while the world waits.
class TutorialController : public Singleton<TutorialController> {
public:
    static bool AnyTutorialsOpen() { return Instance() && Instance()->IsAnyOpen(); }

protected:
    virtual bool IsAnyOpen() const = 0;
};
