#include "engine/render/FramePacer.h"

#include <algorithm>
#include <thread>

void FramePacer::Wait(int refreshRate, bool hasGraphicsChip) {
    // With a chip the display paces the frames that are shown. Ours is a little faster, so that it holds back
    // only those that show nothing new.
    double rate = refreshRate;
    if (hasGraphicsChip)
        rate *= 1.05;
    else if (limit > 0)
        rate = std::min(limit, refreshRate);
    due += std::chrono::nanoseconds(int64_t(1e9 / rate));
    due = std::max(due, std::chrono::steady_clock::now());  // lost time is not made up for
    std::this_thread::sleep_until(due);
}
