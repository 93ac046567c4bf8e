/*
 * Turns voices into a stereo stream, block by block: each voice adds itself to its bus, each bus
 * is muffled and added to the output, and the limiter comes last. The frame loop hands over new
 * voices through the joining list, under its lock, and afterwards speaks to them only through
 * atomics: wanted gains, muffling and the stop flag. Everything else belongs to the thread that
 * calls Mix. A voice needs its gains and its starting frame before Play.
 */
#include "engine/audio/Mixer.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Workers.h"

// One frame in places and strides, whose upper 32 bits count frames and whose lower 32 hold the
// fraction: at speed 1.5, two strides are three frames.
static constexpr double WHOLE_FRAME = 4294967296.0;
// A full block covers 0.3 of what is left: from 0 towards 1 the gain reaches 0.3, then 0.51.
static constexpr float GLIDE = 0.3f / Mixer::BLOCK;  // of the way to the wanted gain, each frame
static constexpr float INAUDIBLE = 1e-5f;

Voice::Voice(std::shared_ptr<Sample> played, int bus, float speed, Workers* decoder)
    : sample(std::move(played)), bus(bus), stride(uint64_t(std::max(speed, 0.01f) * WHOLE_FRAME)) {
    // A stem gets a reader of its own and so its own place in the file. The decoder's task holds
    // the sample itself, which therefore lives on if the voice goes first.
    if (sample->stereo)
        stem = std::make_unique<SampleReader>(*sample);
    else if (decoder && !sample->IsDecoded())
        decoder->Add([sample = sample] { sample->Values(); });
    else
        sample->Values();
}

void Voice::StartAt(int frame) {
    if (stem) stem->Seek(frame);
}

void Voice::SetGains(float newLeft, float newRight) {
    wantedLeft = newLeft;
    wantedRight = newRight;
}

bool Voice::AddTo(float* out, int frames) {
    // Read once, so that the fade and the result agree: a Stop that comes later in this block gets
    // its fade in the next one.
    bool last = stopped;
    auto step = [&](float now, float wanted) {
        // Reaches exactly 0 at the block's end, where the proportional glide would only come near
        // it: from 0.5 over 256 frames the step is -0.5 / 256.
        if (last || std::max(now, wanted) < INAUDIBLE) return -now / float(frames);
        return (wanted - now) * GLIDE;
    };
    Ramp gain{left, right, step(left, wantedLeft), step(right, wantedRight)};
    left += gain.leftStep * float(frames);
    right += gain.rightStep * float(frames);
    bool goesOn = stem ? AddStem(out, frames, gain) : AddEffect(out, frames, gain);
    return goesOn && !last;
}

bool Voice::AddEffect(float* out, int frames, Ramp gain) {
    // The place does not move meanwhile, so the effect still begins with its first frame.
    if (!sample->IsDecoded()) return true;  // the device cannot wait
    const std::vector<float>& decoded = sample->Values();
    const float* values = decoded.data();
    // The last value is the copy of the first and only serves as a neighbour, so it is not counted
    // as a frame.
    const uint64_t end = uint64_t(decoded.size() - 1) << 32;
    while (frames > 0) {
        // The strides that begin before the end, rounded up: 3 frames at stride 1.5 give 2, at 0
        // and 1.5. Thus the inner loop needs no check, and pair[1] always exists.
        int count = int(std::min<uint64_t>(uint64_t(frames), (end - place + stride - 1) / stride));
        uint64_t at = place;
        for (int i = 0; i < count; i++, at += stride, out += 2) {
            const float* pair = values + (at >> 32);
            float value = pair[0] + (pair[1] - pair[0]) * (float(uint32_t(at)) * float(1 / WHOLE_FRAME));
            out[0] += value * gain.left;
            out[1] += value * gain.right;
            gain.left += gain.leftStep;
            gain.right += gain.rightStep;
        }
        frames -= count;
        if (at >= end && !sample->loops) return false;
        // Keeps what went beyond the end, so that a loop stays in time: with 3 frames and stride
        // 2, place 4 becomes 1.
        place = at % end;
    }
    return true;
}

bool Voice::AddStem(float* out, int frames, Ramp gain) {
    // Has room for one block, so frames must not exceed BLOCK; Mix sees to that.
    float values[Mixer::BLOCK * 2];
    int count = stem->Read(values, frames);
    if (count < frames && sample->loops) {
        stem->Seek(0);
        count += stem->Read(values + count * 2, frames - count);
    }
    for (int i = 0; i < count; i++) {
        out[i * 2] += values[i * 2] * (gain.left + gain.leftStep * float(i));
        out[i * 2 + 1] += values[i * 2 + 1] * (gain.right + gain.rightStep * float(i));
    }
    return count == frames;
}

void Mixer::Play(const std::vector<std::shared_ptr<Voice>>& together) {
    // Held for the whole group: Mix takes up all of its voices or none, which keeps stems in step.
    std::lock_guard lock(joiningLock);
    for (auto& voice : together) {
        // A knock is over before a glide would have arrived; a loop has no quiet start of its own.
        if (!voice->sample->loops) {
            voice->left = voice->wantedLeft;
            voice->right = voice->wantedRight;
        }
        joining.push_back(voice);
    }
}

void Mixer::Mix(float* out, int frames) {
    {
        std::lock_guard lock(joiningLock);
        voices.insert(voices.end(), joining.begin(), joining.end());
        joining.clear();
    }
    // 600 frames become blocks of 256, 256 and 88.
    for (int done = 0; done < frames; done += BLOCK) MixBlock(out + done * 2, std::min(BLOCK, frames - done));
}

void Mixer::MixBlock(float* out, int frames) {
    for (Bus& bus : buses) bus.values.fill(0);
    // Finished voices are only emptied here and erased after the loop, as erasing would disturb
    // the iteration.
    for (auto& voice : voices)
        if (!voice->AddTo(buses[size_t(voice->bus)].values.data(), frames)) voice.reset();
    std::erase(voices, nullptr);

    std::fill_n(out, frames * 2, 0.0f);
    for (Bus& bus : buses) {
        bus.Muffle(frames);
        for (int i = 0; i < frames * 2; i++) out[i] += bus.values[size_t(i)];
    }
    Limit(out, frames);
}

void Mixer::Bus::Muffle(int frames) {
    constexpr float OPENING = 0.13f;  // lets through what lies below some 900 Hz
    constexpr float FLOOR = 1e-12f;   // keeps a silent filter away from the slow numbers near 0
    float wanted = wantedMuffling;
    if (std::max(muffling, wanted) < INAUDIBLE) return;
    for (int i = 0; i < frames * 2; i++) {
        float& value = values[size_t(i)];
        int side = i % 2;
        once[side] += (value + FLOOR - once[side]) * OPENING;
        twice[side] += (once[side] - twice[side]) * OPENING;
        muffling += (wanted - muffling) * GLIDE;
        // At muffling 0 the value stays as it is; at 1 only the low tones remain.
        value += (twice[side] - value) * muffling;
    }
}

// Turns down at once when the sum would clip, and up again over half a second.
void Mixer::Limit(float* out, int frames) {
    constexpr float CEILING = 0.95f, RECOVERY = 2.0f / SAMPLE_RATE;
    for (int i = 0; i < frames; i++, out += 2) {
        float peak = std::max(std::abs(out[0]), std::abs(out[1]));
        limiterGain = std::min(limiterGain + RECOVERY, 1.0f);
        // A peak of 1.9 brings the gain to 0.5. Both sides share it, so the sound does not shift
        // to one side.
        if (peak * limiterGain > CEILING) limiterGain = CEILING / peak;
        out[0] *= limiterGain;
        out[1] *= limiterGain;
    }
}
