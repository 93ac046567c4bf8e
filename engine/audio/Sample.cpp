/*
 * Loads Ogg Vorbis files by looking at their headers, and decodes them later with vorbisfile.
 * Values decodes an effect once and keeps the result; a SampleReader decodes piece by piece, with
 * its own place. Both go through File, whose callbacks read straight from the sample's bytes,
 * which is why the sample must outlive its reader.
 */
#include "engine/audio/Sample.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <charconv>
#include <cstring>

#include "engine/core/Log.h"

// An Ogg file in memory.
struct SampleReader::File {
    explicit File(std::string_view bytes) : bytes(bytes) {
        // No close callback is given, since the bytes belong to the sample. If opening fails, Read
        // gives 0 frames and Seek does nothing.
        open = ov_open_callbacks(this, &vorbis, nullptr, 0, {&Read, &Seek, nullptr, &Tell}) == 0;
    }
    // The decoder keeps the address of this object for its callbacks, so a copy would read through
    // the wrong one.
    File(const File&) = delete;
    ~File() {
        if (open) ov_clear(&vorbis);
    }

    static size_t Read(void* to, size_t size, size_t count, void* source) {
        File& file = *static_cast<File*>(source);
        // Whole items only; at the end this is 0, which the decoder takes for the end of the file.
        count = std::min(count, (file.bytes.size() - file.place) / size);
        std::memcpy(to, file.bytes.data() + file.place, count * size);
        file.place += count * size;
        return count;
    }
    static int Seek(void* source, ogg_int64_t offset, int from) {
        File& file = *static_cast<File*>(source);
        offset += ogg_int64_t(from == SEEK_END ? file.bytes.size() : from == SEEK_CUR ? file.place : 0);
        // The end itself is a valid place, as the decoder goes there to learn the length. Nothing
        // beyond it is, so the subtraction in Read cannot wrap.
        if (offset < 0 || size_t(offset) > file.bytes.size()) return -1;
        file.place = size_t(offset);
        return 0;
    }
    static long Tell(void* source) { return long(static_cast<File*>(source)->place); }

    std::string_view bytes;
    size_t place = 0;
    OggVorbis_File vorbis;
    bool open = false;
};

SampleReader::SampleReader(const Sample& sample) : file(std::make_unique<File>(sample.ogg)) {}
SampleReader::~SampleReader() = default;

int SampleReader::Read(float* values, int frames) {
    int done = 0;
    while (file->open && done < frames) {
        float** channels = nullptr;
        // Often gives fewer frames than asked for, hence the loop. 0 means the end and a negative
        // count an error; either ends the reading.
        long count = ov_read_float(&file->vorbis, &channels, frames - done, nullptr);
        if (count <= 0) break;
        int channelCount = ov_info(&file->vorbis, -1)->channels;
        for (long frame = 0; frame < count; frame++)
            for (int channel = 0; channel < channelCount; channel++) *values++ = channels[channel][frame];
        done += int(count);
    }
    return done;
}

void SampleReader::Seek(int frame) {
    if (file->open) ov_pcm_seek(&file->vorbis, frame);
}

const std::vector<float>& Sample::Values() {
    // Threads that ask during the decoding wait here until it is done.
    std::call_once(decoding, [this] {
        // One value a frame, so this suits one channel only. The length went through a float and
        // may be rounded; the two spare frames make up for that, and the next line cuts to what
        // was read.
        decoded.resize(size_t(seconds * SAMPLE_RATE) + 2);
        // At least one value stays, a 0 if nothing could be decoded, so that front() exists and a
        // voice has a frame to play.
        decoded.resize(size_t(std::max(SampleReader(*this).Read(decoded.data(), int(decoded.size())), 1)));
        decoded.push_back(decoded.front());
        // Set last: whoever sees it may read the values without waiting.
        isDecoded = true;
    });
    return decoded;
}

// The lowest byte first; what lies beyond the end counts as 0.
static uint64_t NumberAt(std::string_view bytes, size_t place, size_t length) {
    uint64_t number = 0;
    // The bytes 0x44 0xAC give 68 + 172 * 256 = 44100.
    for (size_t i = 0; i < length && place + i < bytes.size(); i++)
        number |= uint64_t(uint8_t(bytes[place + i])) << (8 * i);
    return number;
}

static std::vector<int> SectionsIn(std::string_view comments) {
    constexpr std::string_view NAME = "SECTION=";
    std::vector<int> sections;
    for (size_t at = comments.find(NAME); at != comments.npos; at = comments.find(NAME, at)) {
        at += NAME.size();
        int frame = 0;
        // Leaves the frame at 0 when no number follows.
        std::from_chars(comments.data() + at, comments.data() + comments.size(), frame);
        sections.push_back(frame);
    }
    return sections;
}

// Only looks at the headers: setting up a decoder would be felt in the frame in which a sound is first heard.
static std::shared_ptr<Resource> ReadSample(const std::string& bytes, const std::string& path) {
    constexpr size_t FRAMES_IN_PAGE = 6, STREAM_IN_PAGE = 14, CHANNELS_IN_FORMAT = 11, RATE_IN_FORMAT = 12;
    size_t format = bytes.find("\1vorbis"), comments = bytes.find("\3vorbis"),
           codebooks = bytes.find("\5vorbis");
    // The length is given because the text would otherwise end before its zero byte. The last page
    // tells how many frames the stream has.
    size_t lastPage = bytes.rfind(std::string_view("OggS\0", 5));
    // All three headers must be there in this order, and the first and last page must carry the
    // same stream number; otherwise the length could belong to another stream than the format.
    bool isOneStream = bytes.starts_with("OggS") && format < comments && comments < codebooks &&
                       codebooks != bytes.npos &&
                       NumberAt(bytes, lastPage + STREAM_IN_PAGE, 4) == NumberAt(bytes, STREAM_IN_PAGE, 4);
    // 0 stands for a failed check, so the one condition below refuses that too.
    auto channels = isOneStream ? NumberAt(bytes, format + CHANNELS_IN_FORMAT, 1) : 0;
    auto frames = NumberAt(bytes, lastPage + FRAMES_IN_PAGE, 8);
    if (channels < 1 || channels > 2 || NumberAt(bytes, format + RATE_IN_FORMAT, 4) != SAMPLE_RATE ||
        frames > INT32_MAX) {
        LOG_ERROR("{0} is no Ogg file of one or two channels at {1} Hz", path, SAMPLE_RATE);
        return nullptr;
    }
    auto sample = std::make_shared<Sample>();
    sample->ogg = bytes;
    sample->seconds = float(double(frames) / SAMPLE_RATE);
    sample->stereo = channels == 2;
    // Searching between the two headers keeps chance matches in the sound data out.
    auto described = std::string_view(bytes).substr(comments, codebooks - comments);
    sample->loops = described.find("LOOP=") != described.npos;
    sample->sections = SectionsIn(described);
    return sample;
}

static const ResourceLoader<Sample> SAMPLES(".ogg", &ReadSample);
