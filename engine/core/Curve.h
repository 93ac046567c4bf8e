#pragma once

#include <initializer_list>
#include <optional>
#include <vector>

#include "engine/core/Maths.h"

class Copies;
class Json;
class Reading;
template <class T>
struct Codec;

// A value over time, smooth between its keys and level beyond them: the easing of a jump, a size over life.
//   Curve hop{{0, 0}, {0.4f, 1}, {1, 0}};
// In content: [[0, 0], [0.4, 1], [1, 0]]; a key may go on with its slope, or with the slopes in and out.
class Curve {
public:
    struct Key {
        float time = 0, value = 0;
        std::optional<float> slopeIn, slopeOut;  // none: one that never swings beyond the neighbours
    };

    Curve() = default;  // always 0
    Curve(std::initializer_list<Key> keys) : Curve(std::vector<Key>(keys)) {}
    explicit Curve(std::vector<Key> keys);

    float Evaluate(float time) const;
    bool IsEmpty() const { return keys.empty(); }
    const std::vector<Key>& Keys() const { return keys; }  // by time, with both slopes

private:
    std::vector<Key> keys;
};

template <>
struct Codec<Curve> {
    static void Read(const Json& json, Curve& curve, Reading& reading);
    static Json Write(const Curve& curve);
    static void Copy(const Curve& from, Curve& to, const Copies&) { to = from; }
};

// A smooth way through space, walked at an even speed.
class Spline {
public:
    // Through all points but the first and the last, which only give the directions at the ends: double the
    // end points to pass through all.
    static Spline Through(const std::vector<Vector3>& points);
    // Four points a piece: start, the start's handle, the end's handle, end.
    static Spline Bezier(std::vector<Vector3> points);

    float Length() const { return distances.empty() ? 0 : distances.back(); }
    Vector3 At(float share) const;           // of the length, 0 to 1
    Vector3 DirectionAt(float share) const;  // of length 1; zero on a way without length

private:
    Vector3 AtParameter(float parameter) const;  // from 0 to the number of pieces

    std::vector<Vector3> points;   // as for Bezier
    std::vector<float> distances;  // from the start, at even steps of the parameter
};
