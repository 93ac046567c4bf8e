/*
 * Times the mixer with 64 voices of one sample against a hand-written loop that resamples the same
 * sound by linear interpolation. Both fill blocks of 1,024 stereo frames, and the mixer may take
 * twice as long as the loop.
 */
#include "bench/Ratio.h"
#include "engine/audio/Mixer.h"

static const Ratio MIXING("Mixing 64 voices", "MixVoices", "MixVoicesBare", 2);

static constexpr int VOICES = 64, MIXED_FRAMES = 1024;

// The speeds run from 0.75 for voice 0 to about 1.24 for voice 63.
static float SpeedOf(int voice) { return 0.75f + float(voice) / 128; }

static void MixVoices(benchmark::State& state) {
    auto sample = Resources::Load<Sample>("Sounds/rain");
    Mixer mixer;
    for (int i = 0; i < VOICES; i++) {
        auto voice = std::make_shared<Voice>(sample, i % 3, SpeedOf(i));
        voice->SetGains(0.1f, 0.2f);
        mixer.Play({voice});
    }
    std::vector<float> out(MIXED_FRAMES * 2);
    for (auto _ : state) {
        mixer.Mix(out.data(), MIXED_FRAMES);
        benchmark::ClobberMemory();
    }
}

// The same voices at the same pitches, with fixed gains, no buses and no limiter.
static void MixVoicesBare(benchmark::State& state) {
    auto sample = Resources::Load<Sample>("Sounds/rain");
    const float* values = sample->Values().data();
    // Places are fixed-point numbers, with the sample's index in the upper 32 bits and the
    // fraction in the lower. The end is the index of the last value, so that pair[1] below still
    // lies inside the sample.
    const uint64_t end = uint64_t(sample->Values().size() - 1) << 32;
    std::vector<uint64_t> places(VOICES);
    std::vector<float> out(MIXED_FRAMES * 2);
    for (auto _ : state) {
        std::ranges::fill(out, 0.0f);
        for (int voice = 0; voice < VOICES; voice++) {
            // A speed of 0.75 gives a stride of 0xC0000000, three quarters of a value for each
            // frame.
            uint64_t place = places[size_t(voice)], stride = uint64_t(SpeedOf(voice) * 0x1p32);
            for (size_t i = 0; i < out.size(); i += 2) {
                const float* pair = values + (place >> 32);
                float value = pair[0] + (pair[1] - pair[0]) * (float(uint32_t(place)) * 0x1p-32f);
                out[i] += value * 0.1f;
                out[i + 1] += value * 0.2f;
                place += stride;
                // Subtracting the end, rather than starting at 0, keeps the fraction and so the
                // pitch across the seam.
                if (place >= end) place -= end;
            }
            places[size_t(voice)] = place;
        }
        benchmark::DoNotOptimize(out.data());
        benchmark::ClobberMemory();
    }
}

BENCHMARK(MixVoices)->Unit(benchmark::kMicrosecond);
BENCHMARK(MixVoicesBare)->Unit(benchmark::kMicrosecond);
