#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/audio/Audio.h"

// What was heard since the last time, once Audio::StartRecording was called. Levels are mean amplitudes.
struct Heard {
    float left = 0, right = 0, peak = 0;
    float treble = 0;  // of the differences between neighbouring values

    float Level() const { return std::max(left, right); }

    static Heard Take() {
        std::vector<float> values = Audio::TakeRecording();
        double sums[2] = {}, steps = 0;
        Heard heard;
        for (size_t i = 2; i < values.size(); i++) {
            sums[i % 2] += values[i] * values[i];
            steps += (values[i] - values[i - 2]) * (values[i] - values[i - 2]);
            heard.peak = std::max(heard.peak, std::abs(values[i]));
        }
        auto mean = [&](double sum) { return float(std::sqrt(sum * 2 / double(values.size()))); };
        heard.left = mean(sums[0]);
        heard.right = mean(sums[1]);
        heard.treble = mean(steps / 2);
        return heard;
    }
};
