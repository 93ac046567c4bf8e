#pragma once

#include <map>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/ui/Pointer.h"

class Canvas;
class WorldTaps;

// What the interface's classes know in common. One lives as long as the loop.
struct Interface {
    static Interface& Get();
    Interface();

    static inline unsigned structure = 1;  // changes with every order, activity and group on any canvas
    std::vector<Canvas*> canvases;
    std::vector<WorldTaps*> worldTaps;
    Ref<SceneObject> selected;

    // One for the mouse and for each finger on the screen.
    struct PointerState {
        PointerEvent event;
        std::vector<Ref<SceneObject>> entered;  // the topmost one under it and all above that
        Ref<SceneObject> clicked, dragged;
        Ref<Camera> worldCamera;  // that sees the target, when that is a collider
        bool held = false, mayClick = false;
    };
    std::map<int, PointerState> pointers;

    std::vector<Ref<SceneObject>> Under(Vector2 screenPoint);
    void PassDragOn(const PointerEvent& event, const SceneObject& from);
    void Move(Vector2 direction);

private:
    void Step();
    void StepPointer(PointerState& pointer, const Touch* touch);
    void FindTarget(PointerState& pointer);
    void Hover(PointerState& pointer);
    void Press(PointerState& pointer);
    void Drag(PointerState& pointer);
    void Release(PointerState& pointer, bool canceled);
    void StepKeys();
};
