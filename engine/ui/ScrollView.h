#pragma once

#include "engine/ui/Control.h"

// A window onto something larger, moved by dragging or with the wheel. Switched off, it stands still.
class ScrollView : public Component, public PointerDrag, public PointerScroll {
public:
    Ref<Rectangle> content, viewport;  // the viewport cuts off what lies outside it
    Ref<Rectangle> handle;             // shows where we are and how much of the whole
    bool horizontal = false, vertical = true;
    float wheelStep = 60;
    Event<Vector2> changed;  // the new position
    Event<Vector2> dragEnded;

    // 0 to 1 each way: (0, 0) is the lower left end of the content, (0, 1) the upper left.
    Vector2 Position() const;
    void SetPosition(Vector2 position);
    Vector2 HandleShare() const;  // how much of the content the viewport shows, 0 to 1 each way

    // What it scrolls, with a list that grows; made when there is none, from the children that it has.
    Rectangle& Content();

    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override;
    void OnLateFrame() override;
    void OnBeginDrag(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnEndDrag(const PointerEvent&) override;
    void OnScroll(const PointerEvent&) override;

private:
    Vector2 Offset() const;
    Vector2 Hidden() const;  // how much larger the content is
    void Tell();
    void MoveTo(Vector2 offset);
    void ShowHandle();

    Vector2 speed, told{0, 1};
    bool dragging = false;
};

// Cuts off everything below it that lies outside its rectangle.
class Mask : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;
};
