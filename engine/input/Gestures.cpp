#include "engine/input/Gestures.h"

#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"

static constexpr float SCREEN_INCHES = 3;
static constexpr float TAP_SECONDS = 0.5f, TAP_INCHES = 0.15f;

float Gesture::Inches(Vector2 pixels) { return pixels.Length() / Graphics::ScreenSize().y * SCREEN_INCHES; }

// The only finger, or none.
static const Touch* SingleTouch() {
    auto& touches = Input::Touches();
    return touches.size() == 1 ? &touches[0] : nullptr;
}

bool TapGesture::Recognized() {
    const Touch* touch = SingleTouch();
    if (!touch) {
        if (!Input::Touches().empty()) start.reset(), tapped = 0;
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
    if (!touch) {
        start.reset();
        return false;
    }
    if (touch->phase == TouchPhase::Began) {
        start = touch->position;
        began = Time::RealNow();
        return false;
    }
    if (!start) return false;
    Vector2 way = touch->position - *start;
    float distance = Inches(way), seconds = std::max(Time::RealNow() - began, 1e-4f);
    if (distance < minimumDistance || distance / seconds < minimumSpeed) return false;
    start.reset();
    focus = touch->position;
    float x = std::abs(way.x), y = std::abs(way.y);
    if (x >= y * directionThreshold)
        direction = way.x > 0 ? SwipeDirection::Right : SwipeDirection::Left;
    else if (y >= x * directionThreshold)
        direction = way.y > 0 ? SwipeDirection::Up : SwipeDirection::Down;
    else
        direction = SwipeDirection::Any;
    return true;
}
