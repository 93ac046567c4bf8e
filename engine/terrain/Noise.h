#pragma once

#include "engine/core/Maths.h"

// Chance that depends on the place alone: a level looks the same every time, and editing one corner of a map
// moves nothing in another.

float ChanceAt(int x, int y, int seed);                // 0..1
float Noise(Vector2 place, int seed, int period = 0);  // 0..1, smooth, with a hill about every 2 units

// 0 at `from`, 1 at `to`, and no more or less beyond them.
inline float Ramp(float from, float to, float value) { return Clamp01((value - from) / (to - from)); }
