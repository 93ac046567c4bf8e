/*
 * Decides in each frame which touch owns the stroke and collects the places it passed. Touches
 * that land on the surface become candidates, the newest draws for the time being, and the first
 * to move far enough settles it. After that, new touches are ignored until the owner lifts.
 */
#include "engine/input/DrawingFinger.h"

#include <algorithm>

#include "engine/input/Gestures.h"
#include "engine/input/Input.h"

static constexpr float STILL_INCHES = 0.1f;  // a palm never rests entirely

void DrawingFinger::Follow(const Surface& isOnSurface) {
    places.clear();
    beginsStroke = false;
    for (const Touch& touch : Input::Touches())
        if (touch.phase == TouchPhase::Began && isOnSurface(touch.position))
            landed[touch.finger] = touch.position;
    if (!isDown) resting.clear();
    // Landings are kept in this case, so a finger that lands just as the other lifts is not lost.
    bool lifts = isDown && HasLifted();  // then whoever just landed begins in the next frame
    if (!lifts) {
        if (!isDown || !resting.empty()) Choose();
        landed.clear();
    }
    if (!isDown) return;

    auto touch = std::ranges::find(Input::Touches(), finger, &Touch::finger);
    isDown = touch != Input::Touches().end();
    if (!isDown) return;
    position = touch->position;
    for (Vector2 place : touch->path)
        if (places.empty() || !(places.back() == place)) places.push_back(place);
    isDown = !HasLifted();
}

bool DrawingFinger::HasLifted() const {
    return std::ranges::any_of(Input::Touches(), [this](const Touch& touch) {
        return touch.finger == finger &&
               (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled);
    });
}

void DrawingFinger::Choose() {
    for (auto& [who, place] : landed) {
        resting[who] = place;
        Begin(who, place);
    }
    for (const Touch& touch : Input::Touches()) {
        auto rests = resting.find(touch.finger);
        if (rests == resting.end()) continue;
        if (Gesture::Inches(touch.position - rests->second) <= STILL_INCHES) continue;
        // The stroke starts over where this finger landed, not where it was noticed. Suppose 4
        // rests and 7 draws: if 4 is the first to move 0.2 inches, it takes over.
        if (touch.finger != finger) Begin(touch.finger, rests->second);
        // With no candidates left, the choice stands until the finger lifts.
        resting.clear();
        return;
    }
}

void DrawingFinger::Begin(int who, Vector2 place) {
    finger = who;
    isDown = beginsStroke = true;
    places = {place};
}
