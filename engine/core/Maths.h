/*
 * Provides small value types for geometry and colour, with the short operations inline and the
 * longer ones declared for the source file. Placements flow from vectors and turns into a Matrix,
 * which then carries points and directions between spaces. Default values are usable as they
 * stand: zero vectors, the identity for turns and matrices, and opaque black for colours. The
 * types hold plain numbers and own nothing, so copies are independent.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string_view>

// Vectors, turns, matrices, colours and boxes. Left-handed, Y up, Z forward; angles in degrees.
// Vectors and colours count as equal below a squared distance of 1e-10.

constexpr float PI = 3.14159265358979f;
constexpr float DEGREES_TO_RADIANS = PI / 180.0f;
constexpr float RADIANS_TO_DEGREES = 180.0f / PI;

inline float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }
// A share outside 0 to 1 stops at an end: from 10 to 20, 0.25 gives 12.5 and 1.5 gives 20. The
// other Lerp overloads clamp in the same way.
inline float Lerp(float from, float to, float share) { return from + (to - from) * Clamp01(share); }

struct Vector2 {
    float x = 0, y = 0;

    float Length() const { return std::sqrt(x * x + y * y); }
    // Saves the root; compare it with the square of a distance.
    float SquaredLength() const { return x * x + y * y; }
    Vector2 Normalized() const;

    Vector2& operator+=(Vector2 o) { x += o.x; y += o.y; return *this; }
    Vector2& operator-=(Vector2 o) { x -= o.x; y -= o.y; return *this; }
    Vector2& operator*=(float s) { x *= s; y *= s; return *this; }
    // Only declared here, because a type cannot hold a complete constant of itself inside its own
    // definition.
    static const Vector2 Zero, One, Up, Right;
};
inline Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
inline Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
inline Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
inline Vector2 operator*(Vector2 a, float s) { return {a.x * s, a.y * s}; }
inline Vector2 operator*(float s, Vector2 a) { return {a.x * s, a.y * s}; }
// Multiplies part by part, as for a scale; use Dot for the scalar product.
inline Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
// A divisor of 0 is not caught and gives infinities or NaN; Normalized tests the length before it
// divides.
inline Vector2 operator/(Vector2 a, float s) { return {a.x / s, a.y / s}; }
// Points closer than 1e-5 are equal. That does not carry over a chain: a may equal b and b equal c
// while a and c differ, so it does not suit keys of a hash table.
inline bool operator==(Vector2 a, Vector2 b) { return (a - b).SquaredLength() < 1e-10f; }
inline float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
// The signed area between the two: Right with Up gives 1, Up with Right gives -1, and parallel
// vectors give 0.
inline float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }
inline float Distance(Vector2 a, Vector2 b) { return (a - b).Length(); }
inline Vector2 Lerp(Vector2 a, Vector2 b, float share) { return a + (b - a) * Clamp01(share); }

struct Vector3 {
    float x = 0, y = 0, z = 0;

    // Has to be asked for, since the constructors below would otherwise suppress it.
    Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // Converts implicitly, so a Vector2 can be passed where a Vector3 is expected and lands at z =
    // 0.
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
    Vector2 XY() const { return {x, y}; }

    float Length() const { return std::sqrt(SquaredLength()); }
    float SquaredLength() const { return x * x + y * y + z * z; }
    Vector3 Normalized() const;  // zero for a length of at most 1e-5

    Vector3& operator+=(Vector3 o) { x += o.x; y += o.y; z += o.z; return *this; }
    Vector3& operator-=(Vector3 o) { x -= o.x; y -= o.y; z -= o.z; return *this; }
    Vector3& operator*=(float s) { x *= s; y *= s; z *= s; return *this; }
    static const Vector3 Zero, One, Up, Down, Left, Right, Forward, Back;
};
inline Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
inline Vector3 operator*(Vector3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
inline Vector3 operator*(float s, Vector3 a) { return a * s; }
inline Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
inline Vector3 operator/(Vector3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }
inline bool operator==(Vector3 a, Vector3 b) { return (a - b).SquaredLength() < 1e-10f; }
inline float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// The order sets the sign: Right with Up gives Forward, and swapped it gives Back. LookRotation
// relies on this to build its axes.
inline Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
inline Vector3 Lerp(Vector3 a, Vector3 b, float share) { return a + (b - a) * Clamp01(share); }
float Angle(Vector3 from, Vector3 to);  // 0 to 180
Vector3 MoveTowards(Vector3 from, Vector3 to, float step);

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
};

// Stands for a turn only at length one. The fields can be set freely and nothing checks them, so
// call Normalized after filling them by hand.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion Euler(Vector3 degrees);  // about Z, then X, then Y
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0});
    static Quaternion FromTo(Vector3 from, Vector3 to);

    Vector3 EulerAngles() const;  // each 0 to 360
    // Flipping the axis undoes the turn only at length one; for other lengths this is not the
    // inverse.
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;
};
// Lengths multiply too and nothing is normalised here, so a long chain of products slowly drifts
// from length one.
Quaternion operator*(Quaternion a, Quaternion b);  // b first, then a
Vector3 operator*(Quaternion turn, Vector3 v);
bool operator==(Quaternion a, Quaternion b);
// From 0 to 180, whichever sign the quaternions carry.
float Angle(Quaternion a, Quaternion b);
// Takes the shorter way round and clamps share to 0 to 1.
Quaternion Slerp(Quaternion from, Quaternion to, float share);

// Column after column, as the graphics side wants it.
struct Matrix {
    // The element at a row and column is m[column * 4 + row], so the move sits in 12 to 14.
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix Placement(Vector3 position, Quaternion rotation, Vector3 scale);
    static Matrix Orthographic(float left, float right, float bottom, float top, float nearest,
                               float farthest);
    static Matrix Perspective(float verticalDegrees, float aspect, float nearest, float farthest);

    Matrix Inverse() const;              // identity when there is none
    // Leaves out the bottom row, so it suits placements and orthographic matrices; a perspective
    // one needs Project.
    Vector3 Point(Vector3 p) const;      // with the move
    // Scale still applies, so a unit direction may come out longer or shorter.
    Vector3 Direction(Vector3 v) const;  // without it
    Vector3 Project(Vector3 p) const;    // with the division by w
    Vector3 Position() const { return {m[12], m[13], m[14]}; }
};
// For a child inside a parent, write parent * child: the child's placement acts first.
Matrix operator*(const Matrix& a, const Matrix& b);  // b first, then a

struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    static const Color White, Black, Clear, Red, Green, Blue, Yellow, Gray;
};
// Tints channel by channel, alpha included: White changes nothing, and two halves of alpha leave a
// quarter.
inline Color operator*(Color c, Color d) { return {c.r * d.r, c.g * d.g, c.b * d.b, c.a * d.a}; }
inline bool operator==(Color c, Color d) {
    float r = c.r - d.r, g = c.g - d.g, b = c.b - d.b, a = c.a - d.a;
    return r * r + g * g + b * b + a * a < 1e-10f;
}
inline Color Lerp(Color c, Color d, float share) {
    float t = Clamp01(share);
    return {c.r + (d.r - c.r) * t, c.g + (d.g - c.g) * t, c.b + (d.b - c.b) * t, c.a + (d.a - c.a) * t};
}
inline Color WithAlpha(Color c, float alpha) { return {c.r, c.g, c.b, alpha}; }

// A colour by hue (0 to 1, from red over green and blue), saturation and value. Nothing is clamped.
struct Hsv {
    // Has no alpha; ToHsv drops it and FromHsv takes it separately. Greys have no hue of their own
    // and get 0.
    float hue = 0, saturation = 0, value = 0;
};
Hsv ToHsv(Color color);
Color FromHsv(Hsv hsv, float alpha = 1);

// One pixel of a picture, a byte a channel.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 255;

    Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    Color32(Color c);  // nearest, halves to even
    // Converting to Color and back returns the same bytes, since each channel is divided by 255
    // and then rounded to the nearest.
    operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    // Compares the bytes exactly, unlike the tolerance for Color.
    friend bool operator==(Color32, Color32) = default;
};
std::optional<Color32> ParseColor(std::string_view text);  // "#rrggbb" or "#rrggbbaa"

// x and y are the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {x + width, y + height}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to the rectangle, the right and upper ones do not. With x =
    // 0 and width 10, 0 is inside and 10 falls to the neighbour, so adjoining rectangles never
    // share a point.
    bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
    // Rectangles that merely touch do not overlap: 0 to 10 and 10 to 20 give false.
    bool Overlaps(const Rect& o) const {
        return x < o.x + o.width && o.x < x + width && y < o.y + o.height && o.y < y + height;
    }
    // The corners are not sorted. A swapped pair gives a negative width or height, and Contains is
    // then false for any point.
    static Rect FromCorners(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
    friend bool operator==(const Rect&, const Rect&) = default;
};

// Lies along the axes. Unlike Rect, Contains counts points on all its faces as inside.
struct Bounds {
    Vector3 center, extents;  // extents: half the size

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2; }
    bool Contains(Vector3 p) const;
    void Encapsulate(Vector3 p);
    void Encapsulate(const Bounds& o);
    // Corners (2, 0, 0) and (6, 2, 2) give the center (4, 1, 1) and extents (2, 1, 1). Swapped
    // corners make extents negative, and then Contains finds nothing.
    static Bounds FromCorners(Vector3 min, Vector3 max) { return {(min + max) / 2, (max - min) / 2}; }
};

struct Ray {
    Vector3 origin, direction;

    // Counts in lengths of direction, which is not normalised here: with direction (0, 0, 2),
    // At(3) lies 6 units from the origin.
    Vector3 At(float distance) const { return origin + direction * distance; }
};
