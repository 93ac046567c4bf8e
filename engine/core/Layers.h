#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

class Copies;
class Json;
class Reading;
template <class T>
struct Codec;

// The 32 layers of scene objects. The game gives them their names, and content uses those.
namespace Layers {

void SetName(int layer, std::string_view name);
std::optional<int> Find(std::string_view name);
void Read(const Json& json, int& layer, Reading& reading);  // a name or a number

}  // namespace Layers

// A bit a layer. In content a list of layers, ["Terrain", "Water"], or the number itself.
struct LayerMask {
    constexpr LayerMask(uint32_t bits = 0) : bits(bits) {}
    constexpr operator uint32_t() const { return bits; }
    constexpr bool Has(int layer) const { return bits >> (layer & 31) & 1; }

    uint32_t bits;
};

template <>
struct Codec<LayerMask> {
    static void Read(const Json& json, LayerMask& mask, Reading& reading);
    static Json Write(LayerMask mask);
    static void Copy(LayerMask from, LayerMask& to, const Copies&) { to = from; }
};
