/*
 * Hashes whole places into repeatable chances, and blends the four around a place into smooth
 * noise.
 */
#include "engine/terrain/Noise.h"

float ChanceAt(int x, int y, int seed) {
    uint32_t hash = uint32_t(x) * 0x8da6b343u + uint32_t(y) * 0xd8163841u + uint32_t(seed) * 0xcb1ab31fu;
    hash = (hash ^ hash >> 15) * 0x2c1b3c6du;
    hash = (hash ^ hash >> 12) * 0x297a2d39u;
    // The upper 24 bits fit a float exactly, so the result stays below 1.
    return float((hash ^ hash >> 15) >> 8) / (1 << 24);
}

float Noise(Vector2 place, int seed, int period) {
    place += {4096, 4096};  // positive, so that cutting off rounds down
    int x = int(place.x), y = int(place.y);
    auto at = [&](int i, int j) {
        // With a period of 4, column 5 takes the chance of column 1.
        return period ? ChanceAt(i % period, j % period, seed) : ChanceAt(i, j, seed);
    };
    auto mix = [](float from, float to, float share) {
        return from + (to - from) * share * share * (3 - 2 * share);
    };
    float u = place.x - x, v = place.y - y;
    return mix(mix(at(x, y), at(x + 1, y), u), mix(at(x, y + 1), at(x + 1, y + 1), u), v);
}
