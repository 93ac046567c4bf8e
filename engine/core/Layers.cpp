/*
 * Keeps the names of the layers in one static table and turns names or numbers from content into
 * layer indices and mask bits.
 */
#include "engine/core/Layers.h"

#include <array>
#include <string>

#include "engine/core/Reflection.h"

static constexpr int LAYER_COUNT = 32;

static std::array<std::string, LAYER_COUNT>& LayerNames() {
    static std::array<std::string, LAYER_COUNT> names{"Default"};
    return names;
}

// A layer outside 0 to 31 makes at() throw std::out_of_range.
void Layers::SetName(int layer, std::string_view name) { LayerNames().at(layer) = name; }

std::optional<int> Layers::Find(std::string_view name) {
    // Unnamed layers hold an empty text, so an empty name must not match. Of two equal names the
    // lower layer wins.
    for (int layer = 0; layer < LAYER_COUNT; layer++)
        if (!name.empty() && LayerNames()[layer] == name) return layer;
    return {};
}

void Layers::Read(const Json& json, int& layer, Reading& reading) {
    int64_t found = json.IsText() ? Find(json.AsText()).value_or(-1) : json.AsInteger(-1);
    if (found < 0 || found >= LAYER_COUNT) return reading.Complain("there is no layer " + json.Write());
    layer = int(found);
}

void Codec<LayerMask>::Read(const Json& json, LayerMask& mask, Reading& reading) {
    if (!json.IsArray()) return Codec<uint32_t>::Read(json, mask.bits, reading);
    // A list replaces the old bits: names of layers 4 and 5 give 16 | 32 = 48.
    mask = 0;
    for (const Json& item : json.AsItems()) {
        int layer = -1;
        Layers::Read(item, layer, reading);
        if (layer >= 0) mask.bits |= 1u << layer;
    }
}

Json Codec<LayerMask>::Write(LayerMask mask) { return mask.bits; }
