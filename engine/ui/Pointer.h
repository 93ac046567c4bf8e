#pragma once

#include <optional>
#include <vector>

#include "engine/core/Object.h"
#include "engine/core/SceneObject.h"
#include "engine/input/Input.h"

class Camera;
class Rectangle;

// What a finger or the mouse does to the interface.
struct PointerEvent {
    int finger = Input::MOUSE_FINGER;  // the mouse is the default pointer
    Vector2 position;                  // in screen pixels
    Vector2 delta;                     // since the frame before
    Vector2 pressPosition;
    Ref<Camera> camera;        // that saw the press; none on an overlay
    Ref<SceneObject> target;   // topmost under the pointer
    Ref<SceneObject> pressed;  // what got the press
    float scroll = 0;
    bool dragging = false;
};

// Components implement what they want to hear. An event goes to the nearest object, from the topmost one
// under the pointer upwards, that has a listener of its kind. Entering and leaving tells all of them.
// Colliders in the world get these events through a camera with WorldTaps.
class PointerHover {
public:
    virtual ~PointerHover() = default;
    virtual void OnPointerEnter(const PointerEvent&) {}
    virtual void OnPointerExit(const PointerEvent&) {}
};
class PointerPress {
public:
    virtual ~PointerPress() = default;
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}  // also when the pointer has left it
};
class PointerClick {
public:
    virtual ~PointerClick() = default;
    virtual void OnPointerClick(const PointerEvent&) = 0;
};
class PointerDrag {
public:
    virtual ~PointerDrag() = default;
    virtual void OnBeginDrag(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnEndDrag(const PointerEvent&) {}       // after the release
    virtual bool StartsAtOnce() const { return false; }  // else after a few pixels, so that a click stays one
};
class PointerScroll {
public:
    virtual ~PointerScroll() = default;
    virtual void OnScroll(const PointerEvent&) = 0;
};

namespace Pointer {
bool IsOverInterface(int finger = Input::MOUSE_FINGER);
// Everything under a point of the screen, topmost first, over all canvases.
std::vector<Ref<SceneObject>> Under(Vector2 screenPoint);
// A pixel of the area at which a finger meets the object or a part of it; none when it is covered.
std::optional<Vector2> WhereItReaches(const Rectangle& area, const SceneObject& object);

// From inside OnBeginDrag: the rest of this drag goes to the next one above that handles drags.
void PassDragOn(const PointerEvent& event, const SceneObject& from);
}  // namespace Pointer
