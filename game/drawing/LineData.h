/*
 * Plain values that describe one stroke, all zero, false or empty until they are filled in.
 */
#pragma once

#include <vector>

#include "engine/core/Maths.h"

// How strokes are stored.
struct Vector3Data {
    float x = 0, y = 0, z = 0;

    Vector3Data() = default;
    Vector3Data(float x, float y, float z) : x(x), y(y), z(z) {}
    // Explicit, so that an engine vector turns into a stored one only where the code asks for it.
    explicit Vector3Data(Vector3 v) : x(v.x), y(v.y), z(v.z) {}
};

struct Vector4Data {
    float w = 0, x = 0, y = 0, z = 0;

    Vector4Data() = default;
    Vector4Data(float w, float x, float y, float z) : w(w), x(x), y(y), z(z) {}
};

struct LineData {
    bool simplified = false;
    Vector4Data color;
    float thickness = 0;
    std::vector<Vector3Data> points;
    int zIndex = 0;
};
