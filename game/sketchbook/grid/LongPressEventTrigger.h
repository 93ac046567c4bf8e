#pragma once

#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/ui/Pointer.h"

// Tells a long press from a click, in real time, and hands drags to the list that it lies in.
class LongPressEventTrigger : public Component, public PointerPress, public PointerHover, public PointerDrag {
public:
    bool longPressEnabled = true;  // else every release is a click
    float durationThreshold = 1;   // seconds
    bool ignoreThisOnDrag = true;
    Event<> onLongPress, onClick;

    void OnStart() override;
    void OnFrame() override;
    void OnPointerDown(const PointerEvent&) override { BeginPress(); }
    void OnPointerUp(const PointerEvent&) override;
    void OnPointerExit(const PointerEvent&) override { isPointerDown = false; }
    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent& event) override;
    void OnDisable() override { isDragging = isPointerDown = false; }  // nobody tells it the end

private:
    bool IsIgnored() const { return isDragging && ignoreThisOnDrag; }
    bool IsPressLong() const;
    void BeginPress();
    void CheckForTouch();
    bool HitThis(const Touch& touch) const;
    void TriggerLongPress();
    void TriggerOnClick();

    Ref<PointerDrag> dragParent;
    float timePressStarted = 0;
    bool isDragging = false, isPointerDown = false, longPressTriggered = false;
};
