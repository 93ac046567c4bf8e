/*
 * Appends 16-bit stereo sound to a WAV file. The constructor puts a header into an empty file and
 * starts the recording, each frame's end adds what has come in, and the destructor writes the rest
 * and then the header again, now with the sizes.
 */
#include "engine/audio/Recorder.h"

#include <cmath>

#include "engine/audio/Audio.h"
#include "engine/audio/Sample.h"
#include "engine/core/Error.h"
#include "engine/core/Loop.h"

namespace {
// Written as it lies in memory: 44 bytes without gaps, so the order and the widths of the fields
// are the file format.
struct WavHeader {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t bytesAfterThis = 0;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatBytes = 16;
    uint16_t plainNumbers = 1, channels = 2;
    uint32_t rate = SAMPLE_RATE, bytesPerSecond = SAMPLE_RATE * 4;
    uint16_t bytesPerFrame = 4, bitsPerValue = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t soundBytes = 0;
};
}  // namespace

Recorder::Recorder(const std::string& path) {
    std::ofstream(path, std::ios::binary | std::ios::app);  // makes it, if there is none yet
    // Opening for reading and writing keeps the old contents but needs an existing file.
    file.open(path, std::ios::binary | std::ios::in | std::ios::out | std::ios::ate);
    if (!file) throw Error("cannot write " + path);
    WavHeader header;
    if (file.tellp() == 0) file.write(reinterpret_cast<const char*>(&header), sizeof(header));
    Audio::StartRecording();
    subscriptions += EveryFrameEnd().Subscribe([this](float) { Write(); });
}

void Recorder::Write() {
    for (float value : Audio::TakeRecording()) {
        auto rounded = int16_t(std::lround(value * INT16_MAX));
        file.write(reinterpret_cast<const char*>(&rounded), sizeof(rounded));
    }
}

Recorder::~Recorder() {
    Write();
    WavHeader header;
    header.soundBytes = uint32_t(file.tellp()) - uint32_t(sizeof(header));
    // The first two fields, 8 bytes, do not count: 1000 bytes of sound give 1036.
    header.bytesAfterThis = header.soundBytes + uint32_t(sizeof(header)) - 8;
    file.seekp(0);
    file.write(reinterpret_cast<const char*>(&header), sizeof(header));
}
