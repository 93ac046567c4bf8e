#pragma once

#include <chrono>

class Device;

// Sleeps away what is left of each frame's time, and sees to it that the frame is shown within it.
class FramePacer {
public:
    int limit = 0;  // frames a second that the game asks for; 0: none

    void Wait(Device& device);

private:
    std::chrono::steady_clock::time_point due;
};
