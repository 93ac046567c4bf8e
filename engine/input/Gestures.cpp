/*
 * Turns the frame's touches into taps, swipes and drawn figures. Each Recognized() reads
 * Input::Touches(), moves its gesture's own state on and answers true in the frame in which the
 * gesture completes, with focus set to the finger's place. A skipped frame may hide the start or
 * the end of a touch, since those phases last one frame. A second finger ends a tap or a drawing;
 * a swipe then follows the finger chosen for it.
 */
#include "engine/input/Gestures.h"

#include <bit>

#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"

static constexpr float SCREEN_INCHES = 3;
static constexpr float TAP_SECONDS = 0.5f, TAP_INCHES = 0.15f;

// Height scales both axes: on a screen 1080 pixels high, 360 pixels are one inch either way.
float Gesture::Inches(Vector2 pixels) { return pixels.Length() / Graphics::ScreenSize().y * SCREEN_INCHES; }

// The only finger, or none.
static const Touch* SingleTouch() {
    auto& touches = Input::Touches();
    return touches.size() == 1 ? &touches[0] : nullptr;
}

bool TapGesture::Recognized() {
    const Touch* touch = SingleTouch();
    // Frames without a finger keep the count, as they lie between the taps of a double tap;
    // several fingers clear it.
    if (!touch) {
        if (Input::Touches().empty()) return false;
        start.reset();
        tapped = 0;
        return false;
    }
    if (touch->phase == TouchPhase::Began) {
        start = touch->position;
        began = Time::RealNow();
        if (began - lastTap > TAP_SECONDS) tapped = 0;
    }
    if (!start || touch->phase != TouchPhase::Ended) return false;
    bool quick = Time::RealNow() - began <= TAP_SECONDS,
         still = Inches(touch->position - *start) <= TAP_INCHES;
    start.reset();
    tapped = quick && still ? tapped + 1 : 0;
    lastTap = Time::RealNow();
    if (tapped < taps) return false;
    tapped = 0;
    focus = touch->position;
    return true;
}

bool SwipeGesture::Recognized() {
    const Touch* touch = SingleTouch();
    for (auto& one : Input::Touches())
        if (!touch && one.finger == finger) touch = &one;
    if (!touch) {
        start.reset();
        return false;
    }
    // On a change to the chosen finger in mid-touch, the way is measured from here, not from where
    // another finger began.
    bool isAnother = touch->finger != std::exchange(follows, touch->finger);
    if (touch->phase == TouchPhase::Began || (isAnother && touch->finger == finger)) {
        start = touch->position;
        began = Time::RealNow();
        return false;
    }
    if (!start) return false;
    Vector2 way = touch->position - *start;
    // The lower bound keeps the division below from a zero time.
    float distance = Inches(way), seconds = std::max(Time::RealNow() - began, 1e-4f);
    if (distance < minimumDistance || distance / seconds < minimumSpeed) return false;
    start.reset();
    focus = touch->position;
    float x = std::abs(way.x), y = std::abs(way.y);
    // At 1.5, a way of (90, 50) is Right, since 90 >= 75; (60, 50) is recognised as Any.
    if (x >= y * directionThreshold)
        direction = way.x > 0 ? SwipeDirection::Right : SwipeDirection::Left;
    else if (y >= x * directionThreshold)
        direction = way.y > 0 ? SwipeDirection::Up : SwipeDirection::Down;
    else
        direction = SwipeDirection::Any;
    return true;
}

GestureImage GestureImage::Of(const std::vector<Vector2>& way) {
    GestureImage image;
    if (way.empty()) return image;
    Bounds box{way[0], {}};
    for (Vector2 point : way) box.Encapsulate(Vector3(point));
    // One scale for both axes keeps the proportions. A way that never left its point has no side
    // to divide by.
    float side = std::max(box.Size().x, box.Size().y);
    if (side == 0) return image;

    auto cell = [](float share) { return std::clamp(int((share + 0.5f) * SIZE), 0, SIZE - 1); };
    for (size_t i = 1; i < way.size(); i++)
        for (int step = 0; step <= SIZE; step++) {
            // A step is at most one cell along each axis, so lines have no gaps.
            Vector2 place = (Lerp(way[i - 1], way[i], float(step) / SIZE) - box.center.XY()) / side;
            image.rows[size_t(cell(place.y))] |= 1u << cell(place.x);
        }
    return image;
}

float GestureImage::ShareNear(const GestureImage& other) const {
    int cells = 0, near = 0;
    for (size_t y = 0; y < SIZE; y++) {
        uint32_t around = other.rows[y];
        if (y > 0) around |= other.rows[y - 1];
        if (y + 1 < SIZE) around |= other.rows[y + 1];
        cells += std::popcount(rows[y]);
        near += std::popcount(rows[y] & (around | around << 1 | around >> 1));
    }
    return cells ? float(near) / float(cells) : 0;
}

bool ImageGesture::Recognized() {
    const Touch* touch = SingleTouch();
    if (!touch || touch->phase == TouchPhase::Began) way.clear();
    // A finger that stays after others lift must not start a figure halfway.
    if (!touch || (way.empty() && touch->phase != TouchPhase::Began)) return false;
    way.insert(way.end(), touch->path.begin(), touch->path.end());
    if (touch->phase != TouchPhase::Ended) return false;

    auto drawn = GestureImage::Of(way);
    float best = minimumLikeness;
    match.reset();
    for (size_t i = 0; i < images.size(); i++) {
        // The smaller share counts: half a figure lies wholly on the image, but the image not on
        // it.
        float likeness = std::min(drawn.ShareNear(images[i]), images[i].ShareNear(drawn));
        if (likeness < best) continue;
        best = likeness;
        match = i;
    }
    focus = touch->position;
    return match.has_value();
}
