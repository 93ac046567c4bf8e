#pragma once

#include <cstdint>

#include "engine/core/Maths.h"

// A number that is drawn anew for each particle. In content: 3, or [2, 4].
struct Between {
    Between(float both = 0) : min(both), max(both) {}
    Between(float min, float max) : min(min), max(max) {}
    float min, max;
};

// The chance of particles. It is not the game's, whose course must not depend on how many sparks fly.
class Scatter {
public:
    explicit Scatter(uint32_t seed) : state(seed * 2654435761u | 1) {}

    float Value() {  // 0 to below 1
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return float(state >> 8) / (1 << 24);
    }
    // The same, but always in a large gap between those before: mere chance leaves parts of a stroke bare.
    float Evenly() {
        constexpr uint32_t GOLDEN_RATIO = 2654435769u;
        place += GOLDEN_RATIO;
        return float(place >> 8) / (1 << 24);
    }
    float Pick(Between range) { return range.min + (range.max - range.min) * Value(); }
    size_t Index(size_t count) { return size_t(double(Value()) * double(count)); }

private:
    uint32_t state, place = state;
};
