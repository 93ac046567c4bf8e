#include "engine/input/DrawingFinger.h"

#include <algorithm>

#include "engine/input/Gestures.h"
#include "engine/input/Input.h"

static constexpr float STILL_INCHES = 0.1f;  // a palm never rests entirely

void DrawingFinger::Follow(const Surface& isOnSurface) {
    places.clear();
    beginsStroke = false;
    if (!isDown) resting.clear();
    bool mayChange = !isDown || !resting.empty();
    if (mayChange) Choose(isOnSurface);
    if (!isDown) return;

    auto touch = std::ranges::find(Input::Touches(), finger, &Touch::finger);
    isDown = touch != Input::Touches().end();
    if (!isDown) return;
    position = touch->position;
    places.insert(places.end(), touch->path.begin(), touch->path.end());
    isDown = touch->phase != TouchPhase::Ended && touch->phase != TouchPhase::Canceled;
}

void DrawingFinger::Choose(const Surface& isOnSurface) {
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Began) {
            if (!isOnSurface(touch.position)) continue;
            resting[touch.finger] = touch.position;
            Begin(touch);
            continue;
        }
        auto landed = resting.find(touch.finger);
        if (landed == resting.end()) continue;
        if (Gesture::Inches(touch.position - landed->second) <= STILL_INCHES) continue;
        if (touch.finger != finger) {
            Begin(touch);
            places.push_back(landed->second);
        }
        resting.clear();
        return;
    }
}

void DrawingFinger::Begin(const Touch& touch) {
    finger = touch.finger;
    isDown = beginsStroke = true;
}
