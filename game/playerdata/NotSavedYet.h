#pragma once

#include <string>

#include "engine/core/Stream.h"

// What the player is told when the disk has refused something: the term speaks of a full disk, and the one
// named TERM_Locked of any other.
std::string ExplainRefusal(const std::string& term);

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
