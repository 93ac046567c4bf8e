/*
 * Draws all random numbers from one generator, which takes its first seed from the system.
 */
#include "engine/core/Random.h"

#include <random>

namespace {
std::mt19937_64& Generator() {
    static std::mt19937_64 generator{std::random_device{}()};
    return generator;
}
}  // namespace

void Random::Seed(uint64_t seed) { Generator().seed(seed); }
float Random::Value() { return float(Generator()() >> 40) / float((1 << 24) - 1); }
float Random::Range(float min, float max) { return min + (max - min) * Value(); }

int Random::Range(int min, int max) {
    if (max <= min) return min;
    // The span is taken in 64 bits so that it cannot overflow: from -2 to 3 it is 5, giving -2 to
    // 2.
    return int(min + int64_t(Generator()() % uint64_t(int64_t(max) - min)));
}
