#pragma once

#include <chrono>

// Sleeps away what is left of each frame's time.
class FramePacer {
public:
    int limit = 0;  // frames a second that the game asks for; 0: none

    void Wait(int refreshRate, bool hasGraphicsChip);

private:
    std::chrono::steady_clock::time_point due;
};
