/*
 * Gathers raw input and publishes it as streams. OnFrame handles touches, the stroke, skip keys
 * and gestures; OnPhysicsStep publishes movement, touch state and wheel. OnStart must run before
 * the first frame, because OnFrame uses the tap and swipe gestures without a check, while the two
 * optional ones are checked.
 */
#include "game/hero/Inputs.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"
#include "game/foundation/Utilities.h"
#include "game/hero/LeftJoystick.h"

REFLECT(Inputs) {
    OPERATION(CreateDoubleTapGesture);
    OPERATION(CreateWindPencilGesture);
}

static constexpr float WHEEL_FACTOR = 5;

void Inputs::OnStart() {
    CreateTapGesture();
    CreateSwipeGesture();
}

void Inputs::CreateTapGesture() { tapGesture = std::make_shared<TapGesture>(); }

void Inputs::CreateSwipeGesture() {
    swipeGesture = std::make_shared<SwipeGesture>();
    swipeGesture->minimumDistance = 0.5f;
    swipeGesture->minimumSpeed = 0.25f;
    swipeGesture->directionThreshold = 1.15f;
}

void Inputs::CreateDoubleTapGesture() { doubleTapGesture = std::make_shared<TapGesture>(2); }

// A gust: a line that ends in a curl, blowing in each of the four directions.
void Inputs::CreateWindPencilGesture() {
    std::vector<Vector2> gust{{0, 0}, {8, 0}, {10, 1}, {10, 3}, {8, 4}, {6, 3}};
    windPencilGesture = std::make_shared<ImageGesture>();
    for (int quarter = 0; quarter < 4; quarter++) {
        windPencilGesture->images.push_back(GestureImage::Of(gust));
        // Turns the shape a quarter: (10, 1) becomes (-1, 10). Each image builds on the turn
        // before, and the push comes first so that the unturned gust is among them.
        for (Vector2& point : gust) point = {-point.y, point.x};
    }
}

// The mouse counts only while no finger is down.
static const ::Touch* FirstTouchDown() {
    const ::Touch* mouse = nullptr;
    for (auto& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled) continue;
        if (touch.finger != Input::MOUSE_FINGER) return &touch;
        // Only remembered, as a finger may still follow in the list.
        mouse = &touch;
    }
    return mouse;
}

// One that landed on the interface draws nothing, wherever it goes.
void Inputs::PublishStroke() {
    finger.Follow([](Vector2 place) { return Pointer::Under(place).empty(); });
    const std::vector<Vector2>& places = finger.Places();
    // The start goes out before the places, so a listener can open a stroke before its first point
    // arrives. front needs at least one place whenever BeginsStroke is true.
    if (finger.BeginsStroke()) StrokeBegins.Publish(places.front());
    for (Vector2 place : places) StrokePosition.Publish(place);
    if (places.empty() && finger.IsDown())
        StrokePosition.Publish(finger.Position());  // the camera may move under it
}

void Inputs::OnFrame() {
    if (auto* touch = FirstTouchDown()) InputPosition.Publish(touch->position);
    PublishStroke();
    // Frames add up until a step takes the sum: wheel readings of 0.2 and 0.4 add 1 and 2, and the
    // step publishes 3.
    wheelSinceStep += GetMouseWheelInput();
    SkipPressed.Publish(Input::WentDown("Space") || Input::WentDown("Q"));

    if (tapGesture->Recognized()) SetGestureCallback(GestureType::SingleTap, tapGesture);
    if (doubleTapGesture && doubleTapGesture->Recognized())
        SetGestureCallback(GestureType::DoubleTap, doubleTapGesture);
    if (windPencilGesture) windPencilGesture->Recognized();  // only remembers what it saw
    static const std::map<SwipeDirection, GestureType> SWIPES{
        {SwipeDirection::Down, GestureType::DownSwipe},
        {SwipeDirection::Up, GestureType::UpSwipe},
        {SwipeDirection::Left, GestureType::LeftSwipe},
        {SwipeDirection::Right, GestureType::RightSwipe}};
    // Set before Recognized, so that the swipe is judged by the finger that draws.
    swipeGesture->finger = finger.Finger();
    // Leaves the method, so whatever must run in each frame belongs above.
    if (!swipeGesture->Recognized()) return;
    auto swipe = SWIPES.find(swipeGesture->direction);
    if (swipe != SWIPES.end()) SetGestureCallback(swipe->second, swipeGesture);
}

void Inputs::OnPhysicsStep() {
    Movement.Publish(GetJoystickInput());
    Touch.Publish(GetTouchInput());
    // Taking the sum also zeroes it, so a second step in the same frame publishes 0 instead of
    // repeating the turn.
    MouseWheel.Publish(std::exchange(wheelSinceStep, 0));
}

bool Inputs::GetTouchInput() const {
    return FirstTouchDown() || Input::IsDown("Mouse Right") || Input::IsDown("Mouse Middle");
}

Vector2 Inputs::GetJoystickInput() {
    if (!leftJoystick) return {};
    // Keeps the strength that the returned direction drops: (0.3, 0.4) is stored as it is and
    // returned as (0.6, 0.8).
    leftJoystickInput = leftJoystick->inputVector;
    return leftJoystick->inputVector.Normalized();
}

float Inputs::GetMouseWheelInput() const { return Input::Wheel() * WHEEL_FACTOR; }

bool Inputs::AllowedToMoveHere() const { return !Utilities::IsInputOverUI(); }

void Inputs::SetGestureCallback(GestureType type, const std::shared_ptr<Gesture>& gesture) {
    observableGesture.Publish({type, gesture, gesture->focus});
    LOG_INFO("Gesture callback :{0}", type);
}
