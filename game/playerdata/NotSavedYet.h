#pragma once

#include "engine/core/Stream.h"

// While the disk refuses what was saved: tells the player once, and has it tried again every ten seconds.
class NotSavedYet {
public:
    NotSavedYet();
    ~NotSavedYet() { everyFrame.Dispose(); }

private:
    void Look();

    Subscription everyFrame, nextTry;
    bool logged = false, told = false;
};
