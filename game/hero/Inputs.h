#pragma once

#include <memory>
#include <vector>

#include "engine/input/DrawingFinger.h"
#include "engine/input/Gestures.h"
#include "game/foundation/Singleton.h"

class LeftJoystick;

// The one place where fingers, mouse, keys, joystick and gestures enter the game. Every stream speaks on
// every tick, whether or not something changed.
class Inputs : public WaitForSingleton<Inputs> {
public:
    static constexpr int ORDER = -100;  // whoever listens acts on this frame's positions

    CLASS_ENUM(GestureType, None, SingleTap, DoubleTap, TripleTap, DownSwipe, UpSwipe, LeftSwipe, RightSwipe,
               ImageGesture, NumberOfGestures)
    struct GestureCallback {
        GestureType type = GestureType::None;
        std::shared_ptr<Gesture> gesture;
        Vector3 point;  // in screen pixels
    };

    Subject<Vector2> Movement;  // of the joystick: a direction or zero
    Subject<bool> Touch;        // something is pressed
    Subject<float> MouseWheel;
    Subject<Vector3> InputPosition;  // each frame while something is pressed, in screen pixels
    // For what draws in the level: every place that the drawing finger passes, the one where it lifts too.
    Subject<Vector3> StrokePosition;
    Subject<Vector3> StrokeBegins;  // just before its first place; a stroke that is still open was a palm's
    Subject<bool> SkipPressed;      // a key for "go on" went down
    Subject<GestureCallback> observableGesture;

    Ref<LeftJoystick> leftJoystick;  // on the screen; there may be none
    Vector3 leftJoystickInput;       // as it was last read

    void SetJoystickInput(Ref<LeftJoystick> joystick) { leftJoystick = joystick; }
    const DrawingFinger& Finger() const { return finger; }  // that draws in the level
    bool GetTouchInput() const;
    Vector2 GetJoystickInput();
    float GetMouseWheelInput() const;
    bool AllowedToMoveHere() const;  // the pointer is not over the interface
    void CreateTapGesture();
    void CreateSwipeGesture();
    void CreateDoubleTapGesture();  // nobody watches for these two unless content asks for it
    void CreateWindPencilGesture();
    std::shared_ptr<const ImageGesture> WindPencilGesture() const { return windPencilGesture; }

    void OnStart() override;
    void OnFrame() override;
    void OnPhysicsStep() override;

private:
    void PublishStroke();
    void SetGestureCallback(GestureType type, const std::shared_ptr<Gesture>& gesture);

    DrawingFinger finger;
    float wheelSinceStep = 0;  // it turns in frames, and not every frame has a step
    std::shared_ptr<TapGesture> tapGesture, doubleTapGesture;
    std::shared_ptr<SwipeGesture> swipeGesture;
    std::shared_ptr<ImageGesture> windPencilGesture;
};
