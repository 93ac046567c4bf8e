#include "game/hero/Inputs.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "game/foundation/Utilities.h"
#include "game/hero/LeftJoystick.h"

REFLECT(Inputs) {}

static constexpr float WHEEL_FACTOR = 5;

void Inputs::OnStart() {
    tapGesture = std::make_shared<TapGesture>();
    swipeGesture = std::make_shared<SwipeGesture>();
    swipeGesture->minimumDistance = 0.5f;
    swipeGesture->minimumSpeed = 0.25f;
    swipeGesture->directionThreshold = 1.15f;
}

void Inputs::CreateDoubleTapGesture() { doubleTapGesture = std::make_shared<TapGesture>(2); }

static const ::Touch* FirstTouchDown() {
    for (auto& touch : Input::Touches())
        if (touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled) return &touch;
    return nullptr;
}

void Inputs::OnFrame() {
    if (auto* touch = FirstTouchDown()) InputPosition.Publish(touch->position);
    SkipPressed.Publish(Input::WentDown("Space") || Input::WentDown("Q"));

    if (tapGesture->Recognized()) SetGestureCallback(GestureType::SingleTap, tapGesture);
    if (doubleTapGesture && doubleTapGesture->Recognized())
        SetGestureCallback(GestureType::DoubleTap, doubleTapGesture);
    static const std::map<SwipeDirection, GestureType> SWIPES{
        {SwipeDirection::Down, GestureType::DownSwipe},
        {SwipeDirection::Up, GestureType::UpSwipe},
        {SwipeDirection::Left, GestureType::LeftSwipe},
        {SwipeDirection::Right, GestureType::RightSwipe}};
    if (!swipeGesture->Recognized()) return;
    auto swipe = SWIPES.find(swipeGesture->direction);
    if (swipe != SWIPES.end()) SetGestureCallback(swipe->second, swipeGesture);
}

void Inputs::OnPhysicsStep() {
    Movement.Publish(GetJoystickInput());
    Touch.Publish(GetTouchInput());
    MouseWheel.Publish(GetMouseWheelInput());
}

bool Inputs::GetTouchInput() const { return FirstTouchDown() != nullptr; }

Vector2 Inputs::GetJoystickInput() {
    if (!leftJoystick) return {};
    leftJoystickInput = leftJoystick->inputVector;
    return leftJoystick->inputVector.Normalized();
}

float Inputs::GetMouseWheelInput() const { return Input::Wheel() * WHEEL_FACTOR; }

bool Inputs::AllowedToMoveHere() const { return !Utilities::IsInputOverUI(); }

void Inputs::SetGestureCallback(GestureType type, const std::shared_ptr<Gesture>& gesture) {
    observableGesture.Publish({type, gesture, gesture->focus});
    LOG_INFO("Gesture callback :{0}", type);
}
