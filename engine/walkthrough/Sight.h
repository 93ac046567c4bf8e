#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/core/SceneObject.h"

// How a walkthrough finds things. It only looks.
namespace Sight {
// The active objects of that name, and the visible texts with those words. "Dialog/Yes" is a Yes somewhere
// below a Dialog, "Slot#2" the second Slot.
std::vector<Ref<SceneObject>> Named(std::string_view name);
Ref<SceneObject> Require(std::string_view name);  // the first; raises an Error when there is none

bool Shows(const SceneObject& object);  // it is active, and not faded out on its canvas
bool TextShows(std::string_view words);

// The middle of what it is touched by, or else of what is drawn of it.
Bounds BoundsOf(const SceneObject& object);
// None for what lies behind the camera or beside the screen.
std::optional<Vector2> OnScreen(Vector3 point);

// A place of an object. On a canvas the offset counts in shares of its rectangle from the lower left, in the
// world in units along the ground, to the right and up the screen. Without one it is the middle.
struct Spot {
    Ref<SceneObject> object;  // none: the whole screen, in shares
    std::optional<Vector2> offset;

    Vector3 InWorld() const;
    Vector2 Pixel() const;  // raises an Error when it is not on the screen
};

// Where a finger reaches the control or picture; none while it is covered, switched off or out of sight.
std::optional<Vector2> Reachable(const SceneObject& object);
}  // namespace Sight
