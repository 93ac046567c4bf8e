#include "engine/render/FramePacer.h"

#include <algorithm>
#include <thread>

#include "engine/render/Device.h"

void FramePacer::Wait(Device& device) {
    // With a chip the display paces the frames that are shown. Ours is a little faster, so that it holds back
    // only those that show nothing new.
    double rate = device.RefreshRate();
    if (device.hasGraphicsChip)
        rate *= 1.05;
    else if (limit > 0)
        rate = std::min(limit, device.RefreshRate());
    const auto now = std::chrono::steady_clock::now();
    due += std::chrono::nanoseconds(int64_t(1e9 / rate));
    due = std::max(due, now);  // lost time is not made up for
    device.Reveal(due - now);
    std::this_thread::sleep_until(due);
}
