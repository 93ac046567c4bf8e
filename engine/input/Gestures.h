#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"

// What a single finger meant. Whoever wants to know asks once a frame, in every frame. Distances are in
// inches of a screen that is three of them high, whatever its pixels.
class Gesture {
public:
    virtual ~Gesture() = default;
    virtual bool Recognized() = 0;  // just now
    Vector2 focus;                  // where, in screen pixels

    static float Inches(Vector2 pixels);
};

// Down and up again at one place.
class TapGesture : public Gesture {
public:
    explicit TapGesture(int taps = 1) : taps(taps) {}
    bool Recognized() override;

private:
    int taps, tapped = 0;
    float began = 0, lastTap = 0;
    std::optional<Vector2> start;
};

ENUM(SwipeDirection, Any, Down, Up, Left, Right)

// A quick way in one direction; recognised while the finger is still down, once for each touch.
class SwipeGesture : public Gesture {
public:
    float minimumDistance = 1, minimumSpeed = 3;  // speed: inches a second
    float directionThreshold = 1.5f;              // so many times farther along one axis than along the other
    SwipeDirection direction = SwipeDirection::Any;
    int finger = 0;  // that counts while others rest on the screen

    bool Recognized() override;

private:
    int follows = 0;
    float began = 0;
    std::optional<Vector2> start;
};

// The shape of a finger's way, whatever its size and place: a bit for each cell that it crosses.
struct GestureImage {
    static constexpr int SIZE = 16;
    std::array<uint32_t, SIZE> rows{};

    static GestureImage Of(const std::vector<Vector2>& way);
    float ShareNear(const GestureImage& other) const;  // of its cells: on or beside one of the other's
};

// A way that looks like one of the images; recognised when the finger lifts.
class ImageGesture : public Gesture {
public:
    std::vector<GestureImage> images;
    float minimumLikeness = 0.85f;
    std::optional<size_t> match;  // which of them the last way was
    bool Recognized() override;

private:
    std::vector<Vector2> way;
};
