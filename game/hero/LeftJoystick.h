#pragma once

#include "engine/ui/Pointer.h"

class Image;

// The joystick on the screen: an image, whose first child is the knob.
class LeftJoystick : public Component, public PointerPress, public PointerDrag {
public:
    bool joystickStaysInFixedPosition = false;  // else it follows a finger that leaves it
    bool joystickHides = false;
    float joystickTimer = 0;         // real seconds for which it stays once shown
    int joystickHandleDistance = 4;  // the knob goes this part of the stick's size
    Vector2 inputVector;             // at most 1 long

    Vector3 GetInputDirection() const { return inputVector; }
    void HideJoystick();
    void ShowJoystick();

    void OnStart() override;
    void OnDisable() override { OnPointerUp({}); }
    void OnPointerDown(const PointerEvent& event) override { OnDrag(event); }
    void OnPointerUp(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    bool StartsAtOnce() const override { return true; }

private:
    void SetShown(bool shown);
    void FollowFinger(Vector2 move);

    Ref<Image> bgImage, joystickKnobImage;
    float shownUntil = -1;
};
