#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/data/Resource.h"

constexpr int SAMPLE_RATE = 44100;

// A recording, from an Ogg file. An effect has one channel and is decoded whole when it is first heard; a
// stem of a tune has two and is decoded as it plays.
class Sample : public Resource {
public:
    std::string ogg;
    float seconds = 0;
    bool stereo = false;
    bool loops = false;  // the file's comment "LOOP=1"
    // Of a tune: the frames at which they begin, from comments like "SECTION=44100".
    std::vector<int> sections;

    // Of an effect. The first value follows the last once more, so that every value has a neighbour. Any
    // thread may ask.
    const std::vector<float>& Values();
    bool IsDecoded() const { return isDecoded; }

private:
    std::vector<float> decoded;
    std::once_flag decoding;
    std::atomic<bool> isDecoded = false;
};

// Decodes a sample from its start. The sample must outlive it.
class SampleReader {
public:
    explicit SampleReader(const Sample& sample);
    ~SampleReader();

    // Channels side by side. Gives fewer frames than were asked for only at the end.
    int Read(float* values, int frames);
    void Seek(int frame);

private:
    struct File;
    std::unique_ptr<File> file;
};
