#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/audio/Sample.h"

class Workers;

// One sample as it sounds. The frame loop says how loud; the mixer's thread glides there.
class Voice {
public:
    // Speed changes the pitch, and only that of effects: stems have to stay in step. An effect that
    // is heard for the first time is decoded here, or else by the decoder, and begins when that is done.
    Voice(std::shared_ptr<Sample> sample, int bus, float speed, Workers* decoder = nullptr);

    void StartAt(int frame);  // of a stem, before it plays
    void SetGains(float left, float right);
    void Stop() { stopped = true; }  // within a few milliseconds, without a click

private:
    friend class Mixer;
    struct Ramp {
        float left, right, leftStep, rightStep;
    };

    bool AddTo(float* out, int frames);  // false: it is over
    bool AddEffect(float* out, int frames, Ramp gain);
    bool AddStem(float* out, int frames, Ramp gain);

    std::shared_ptr<Sample> sample;
    std::unique_ptr<SampleReader> stem;
    int bus;
    uint64_t place = 0, stride;  // in frames, with 32 bits after the point
    std::atomic<float> wantedLeft = 0, wantedRight = 0;
    std::atomic<bool> stopped = false;
    float left = 0, right = 0;
};

// Adds voices up, bus by bus, and keeps the sum from clipping. Mix may run on a thread of its own.
class Mixer {
public:
    static constexpr int BUSES = 4;
    static constexpr int BLOCK = 256;  // frames over which a gain moves evenly

    void Play(const std::vector<std::shared_ptr<Voice>>& together);  // all from the same frame on
    void SetMuffling(int bus, float share) { buses[size_t(bus)].wantedMuffling = share; }  // 1: behind a wall

    void Mix(float* out, int frames);  // left and right side by side

private:
    struct Bus {
        std::array<float, BLOCK * 2> values;
        std::atomic<float> wantedMuffling = 0;
        float muffling = 0;
        float once[2] = {}, twice[2] = {};  // the low tones, after one filter and after the second

        void Muffle(int frames);
    };

    void MixBlock(float* out, int frames);
    void Limit(float* out, int frames);

    std::mutex joiningLock;
    std::vector<std::shared_ptr<Voice>> joining, voices;
    std::array<Bus, BUSES> buses;
    float limiterGain = 1;
};
