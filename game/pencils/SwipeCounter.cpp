/*
 * Tells which way a drawing was mostly swiped: gestures are narrowed to the four swipes, tallied
 * by kind, and the commonest is turned into a direction as the hero faces when asked.
 */
#include "game/pencils/SwipeCounter.h"

#include "engine/core/SceneObject.h"
#include "game/hero/Player.h"

Stream<Inputs::GestureType> SwipeCounter::Swipes() {
    auto inputs = Inputs::Instance();
    if (!inputs) return {};
    return inputs->observableGesture
        .Select([](const Inputs::GestureCallback& gesture) { return gesture.type; })
        .Where([](Inputs::GestureType type) {
            // Relies on the four swipes standing side by side in the enum, from DownSwipe to
            // RightSwipe.
            return type >= Inputs::GestureType::DownSwipe && type <= Inputs::GestureType::RightSwipe;
        });
}

Vector3 SwipeCounter::DirectionOf(Inputs::GestureType swipe) {
    Quaternion facing = Player::instance ? Player::instance->transform.Rotation() : Quaternion();
    switch (swipe) {
        case Inputs::GestureType::DownSwipe: return facing * Vector3::Back;
        case Inputs::GestureType::UpSwipe: return facing * Vector3::Forward;
        case Inputs::GestureType::LeftSwipe: return facing * Vector3::Left;
        case Inputs::GestureType::RightSwipe: return facing * Vector3::Right;
        default: return {};
    }
}

void SwipeCounter::Count(Inputs::GestureType swipe) {
    auto tally = std::ranges::find(tallies, swipe, &Tally::swipe);
    if (tally == tallies.end())
        tallies.push_back({swipe, 1});
    else
        tally->count++;
}

Vector3 SwipeCounter::Direction() const {
    // Tallies stand in order of first appearance, and max keeps the earliest of equals: Left, Up,
    // Up, Left gives Left.
    return tallies.empty() ? Vector3::Zero : DirectionOf(std::ranges::max(tallies, {}, &Tally::count).swipe);
}
