#pragma once

#include <algorithm>

#include "engine/core/Time.h"

namespace Quenlo {
// A span of game time that one asks about. It counts as finished until it is started.
struct Timer {
    float StartTime = -1, Duration = 0;

    void Start(float duration) {
        StartTime = Time::Now();
        Duration = duration;
    }
    float GetCompletionAmount() const {
        return Duration > 0 ? std::min((Time::Now() - StartTime) / Duration, 1.0f) : 0;
    }
    bool Finished() const { return StartTime < 0 || Time::Now() - StartTime > Duration; }
};
}  // namespace Quenlo
