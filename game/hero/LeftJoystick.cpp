/*
 * Turns a finger's place on the stick into inputVector and moves the knob to match. OnStart finds
 * both images and sets the pivot that OnDrag and FollowFinger count from; without the images,
 * dragging does nothing. Showing and hiding switch the images only.
 */
#include "game/hero/LeftJoystick.h"

#include "engine/core/Reflection.h"
#include "engine/core/Time.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Image.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(LeftJoystick) {
    FIELD(joystickStaysInFixedPosition);
    FIELD(joystickHides);
    FIELD(joystickTimer);
    FIELD(joystickHandleDistance);
    OPERATION(HideJoystick);
    OPERATION(ShowJoystick);
}

void LeftJoystick::OnStart() {
    auto background = GetComponent<Image>();
    auto knob = object.ChildCount() ? object.Child(0)->GetComponent<Image>() : nullptr;
    if (!background)
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "There is no joystick image attached to this script.");
    if (!knob)
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "There is no joystick handle image attached to this script.");
    if (!background || !knob) return;

    bgImage = background;
    joystickKnobImage = knob;
    Rectangle& area = bgImage->Area();
    // Read before the pivot and anchor change, then put back as the position, so that the stick
    // stays where it was laid out.
    Vector3 lowerRight = area.Corners()[3];
    area.SetPivot({1, 0});
    area.SetAnchor({0, 0});
    transform.SetPosition(lowerRight);
    joystickHides ? HideJoystick() : ShowJoystick();
}

void LeftJoystick::OnDrag(const PointerEvent& event) {
    if (!bgImage) return;
    Rectangle& area = bgImage->Area();
    auto point = area.FromScreen(event.position);
    if (!point) return;

    // The pivot is the lower right corner, so x runs from -width to 0 and y from 0 to height; both
    // become -1 to 1. At width 200, x = -50 gives 0.5.
    Vector2 pull{2 * point->x / area.Width() + 1, 2 * point->y / area.Height() - 1};
    bool outside = pull.Length() > 1;
    inputVector = outside ? pull.Normalized() : pull;
    joystickKnobImage->Area().SetAnchoredPosition(inputVector * area.Size() / float(joystickHandleDistance));
    if (outside && !joystickStaysInFixedPosition) FollowFinger(event.delta);
}

// It keeps to the left half of the screen.
void LeftJoystick::FollowFinger(Vector2 move) {
    Vector2 screen = Graphics::ScreenSize(), size = bgImage->Area().Size() * transform.Scale().XY();
    Vector3 place = transform.Position() + Vector3(move);
    // The position is the right edge, so at least size.x keeps the left edge on the screen. That
    // bound is applied last and wins where half the screen is narrower.
    place.x = std::max(std::min(place.x, std::floor(screen.x / 2)), size.x);
    place.y = std::max(std::min(place.y, screen.y - size.y), 0.0f);
    transform.SetPosition(place);
}

void LeftJoystick::OnPointerUp(const PointerEvent&) {
    inputVector = {};
    if (joystickKnobImage) joystickKnobImage->Area().SetAnchoredPosition({});
}

void LeftJoystick::HideJoystick() {
    // Before that time the call does nothing and isn't remembered. shownUntil starts at -1, so a
    // stick that has not been shown for a time hides at once.
    if (Time::RealNow() > shownUntil) SetShown(false);
}

void LeftJoystick::ShowJoystick() {
    if (joystickHides) shownUntil = Time::RealNow() + joystickTimer;
    SetShown(true);
}

void LeftJoystick::SetShown(bool shown) {
    for (auto& image : {bgImage, joystickKnobImage})
        if (image) image->SetEnabled(shown);
}
