/*
 * Writes a drawn wire to a compact binary file and reads it back. WireWriter and WireReader mirror
 * each other, and the file holds no version number, so a change to the layout must be made in both
 * and leaves existing files unreadable or misread. Save gathers all the bytes in memory before one
 * write, while Load fills the fields as it reads and tells by its result how far it got.
 */
#include "game/progress/DrawnMesh.h"

#include <bit>
#include <cmath>
#include <cstdint>

#include "engine/core/DateTime.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "game/foundation/Constants.h"

// The file: colour, position, scale, the number of lines, each line as its number of points and those, and
// the names: two, and whatever follows. Numbers have four bytes, the lowest first. A name begins with its
// length, seven bits a byte.

namespace {

struct WireWriter {
    std::string bytes;

    // 258 becomes the bytes 2, 1, 0, 0.
    void Integer(uint32_t value) {
        for (int shift = 0; shift < 32; shift += 8) bytes += char(value >> shift);
    }
    void Point(Vector3 point) {
        for (float value : {point.x, point.y, point.z}) Integer(std::bit_cast<uint32_t>(value));
    }
    // The top bit of a length byte says that another follows. 300 becomes 172 (its low seven bits,
    // 44, plus 128) and then 2; Name in the reader gets back 44 + 2 * 128.
    void Name(const std::string& name) {
        size_t length = name.size();
        for (; length >= 128; length >>= 7) bytes += char(length | 128);
        bytes += char(length);
        bytes += name;
    }
};

struct WireReader {
    std::string_view rest;

    // Every read comes through here, and the check comes before the cut, so a file that is too
    // short ends in an Error and not in a read past its end.
    std::string_view Take(size_t count) {
        if (count > rest.size()) throw Error("The file ends too early.");
        std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(count);
        return taken;
    }
    // Goes through uint8_t because char may be signed, and a byte of 200 would then turn negative
    // and spoil the bits above it.
    uint32_t Byte() { return uint8_t(Take(1)[0]); }
    int32_t Integer() {
        uint32_t value = 0;
        for (int shift = 0; shift < 32; shift += 8) value |= Byte() << shift;
        return int32_t(value);
    }
    float Number() {
        constexpr float BEYOND_ALL_STAGES = 1e5f;
        float number = std::bit_cast<float>(Integer());
        // Infinity is caught by the limit, but NaN compares false with everything and needs its
        // own test.
        if (std::isnan(number) || std::abs(number) > BEYOND_ALL_STAGES) throw Error("A point lies nowhere.");
        return number;
    }
    // Braces evaluate from left to right, which keeps x, y, z in the order of the file; as
    // arguments in parentheses they could be read in another.
    Vector3 Point() { return {Number(), Number(), Number()}; }
    std::string Name() {
        size_t length = 0;
        // Allows five length bytes, with shifts from 0 to 28. If the fifth still announces
        // another, the name is refused.
        for (int shift = 0; shift < 35; shift += 7) {
            size_t byte = Byte();
            length |= (byte & 127) << shift;
            if (byte < 128) return std::string(Take(length));
        }
        throw Error("A name has no length.");
    }
};

// Without a slash rfind gives npos, and adding 1 wraps to 0, so the whole path is returned.
std::string_view LastPartOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

}  // namespace

// The name holds the time in milliseconds and the position without its fractions. If a file
// already has it, the time is raised by one until a name is free.
std::string DrawnMesh::NewPath(Vector3 position) {
    double seconds = DateTime::Now().SecondsSince(DateTime({.year = 1970}));
    for (auto time = int64_t(seconds * 1000);; time++) {
        std::string name = Format(Constants::LevelState_WireFileName, Constants::GetActiveSceneName(), time,
                                  int(position.x), int(position.y), int(position.z));
        std::string path = Format("{0}/{1}", Constants::LevelState_WireFolderName, name);
        if (!Files::Exists(path)) return path;
    }
}

bool DrawnMesh::Save(std::string_view path) {
    fileName = LastPartOf(path);
    WireWriter file;
    file.Integer(color);
    file.Point(position);
    file.Point(scale);
    file.Integer(linePoints.size());
    for (auto& line : linePoints) {
        file.Integer(line.size());
        for (Vector3 point : line) file.Point(point);
    }
    // Both are written even when empty, as a single zero byte, because Load expects two names
    // before the further ones.
    file.Name(connectedBegin);
    file.Name(connectedEnd);
    for (auto& name : connectedFurther) file.Name(name);
    return Files::WriteQuickly(path, file.bytes);
}

// Lines and further names are appended, so this expects a mesh that has none yet. After InPart,
// whatever was read before the damage stays in the fields.
DrawnMesh::Loaded DrawnMesh::Load(std::string_view path) {
    auto bytes = Files::Read(path);
    if (!bytes) {
        LOG_ERROR("Save file not found in {0}", path);
        return Loaded::NotNow;
    }
    fileName = LastPartOf(path);
    WireReader file{*bytes};
    try {
        color = file.Integer();
        position = file.Point();
        scale = file.Point();
        for (int lines = file.Integer(); lines > 0; lines--) {
            std::vector<Vector3> line;
            // A line joins linePoints only once all its points are read, so a damaged file leaves
            // no half line. A count of zero or less reads nothing.
            for (int points = file.Integer(); points > 0; points--) line.push_back(file.Point());
            linePoints.push_back(std::move(line));
        }
        // The number of further names is not stored: after these two, names are read until the
        // bytes run out.
        connectedBegin = file.Name();
        connectedEnd = file.Name();
        while (!file.rest.empty()) connectedFurther.push_back(file.Name());
    } catch (const Error& error) {
        LOG_ERROR("Exception Error! DrawMesh.Load({0}) {1}", path, error.what());
        return Loaded::InPart;
    }
    return Loaded::Whole;
}
