#pragma once

#include <cstdint>

// The game's chance. Everything draws from one generator, which a test may seed.
namespace Random {
void Seed(uint64_t seed);
float Range(float min, float max);  // max included
int Range(int min, int max);        // max excluded; min when there is nothing between
float Value();                      // 0 to 1
}  // namespace Random
