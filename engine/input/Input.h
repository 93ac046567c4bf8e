#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"

// The devices as one snapshot a frame. Positions are screen pixels from the lower left. The mouse also
// counts as a touch (finger MOUSE_FINGER), and the first touch as the pointer. What went down or up is seen
// exactly once by the frames, and exactly once by the physics steps.
ENUM(TouchPhase, Began, Moved, Stationary, Ended, Canceled)

struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position, delta;
    std::vector<Vector2> path;  // every place since the frame before, up to position; empty when it rested
};

namespace Input {
constexpr int MOUSE_FINGER = -1;

const std::vector<Touch>& Touches();
Vector2 PointerPosition();
// Every place that the held pointer passed since the frame before, in order: also where it went down, and
// where it lifted.
const std::vector<Vector2>& PointerPath();
std::optional<Vector2> MousePosition();  // none as long as no mouse has moved
bool PointerDown();                      // held
bool PointerWentDown();
bool PointerWentUp();
float Wheel();

// Keys by their name: "Space", "Escape", "A", "Left" …; game-pad buttons as "Pad A", "Pad Start" …; and
// "Mouse Right", "Mouse Middle".
bool IsDown(std::string_view key);
bool WentDown(std::string_view key);
bool WentUp(std::string_view key);
void UseUp(std::string_view key);   // nobody hears after this that it went down
float Axis(std::string_view name);  // "Horizontal", "Vertical": -1 to 1
std::string TypedText();            // of this frame
void WantText(bool wanted);         // somebody writes: a phone shows its keyboard
bool TextWanted();

// What the devices did since the last frame. The window feeds it, and so do scripts and tests.
struct Happening {
    enum Kind { TouchDown, TouchMove, TouchUp, KeyDown, KeyUp, Text, Wheel, Axis } kind;
    int finger = MOUSE_FINGER;
    Vector2 position;
    std::string name;  // of the key or axis, or the text
    float amount = 0;
};
void Feed(Happening happening);
}  // namespace Input
