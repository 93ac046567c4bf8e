/*
 * Times a press and raises onLongPress while it is still held, or onClick on its release. A press
 * begins in the pointer handler or in CheckForTouch, and both use BeginPress, so they share one
 * set of timing state. The frame update and the release both ask IsPressLong, so a press that
 * raised onLongPress gives no click.
 */
#include "game/sketchbook/grid/LongPressEventTrigger.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

REFLECT(LongPressEventTrigger) {
    FIELD(longPressEnabled);
    FIELD(durationThreshold);
    FIELD(ignoreThisOnDrag);
    FIELD(onLongPress);
    FIELD(onClick);
}

void LongPressEventTrigger::OnStart() {
    // The search starts at the parent because this component is a PointerDrag too, and would
    // otherwise find itself and forward drags to itself.
    if (auto parent = object.Parent()) dragParent = parent->GetComponentInParent<PointerDrag>();
}

void LongPressEventTrigger::OnFrame() {
    if (IsIgnored() || !longPressEnabled) return;
    CheckForTouch();
    TriggerLongPress();
}

bool LongPressEventTrigger::IsPressLong() const {
    return Time::RealNow() - timePressStarted > durationThreshold;
}

void LongPressEventTrigger::BeginPress() {
    timePressStarted = Time::RealNow();
    isPointerDown = true;
    longPressTriggered = false;
}

void LongPressEventTrigger::OnPointerUp(const PointerEvent&) {
    isPointerDown = false;
    TriggerOnClick();
}

void LongPressEventTrigger::OnBeginDrag(const PointerEvent& event) {
    isDragging = true;
    if (dragParent) dragParent->OnBeginDrag(event);
}

void LongPressEventTrigger::OnDrag(const PointerEvent& event) {
    // Movement ends a pending long press, even when ignoreThisOnDrag is false.
    isPointerDown = false;
    if (dragParent) dragParent->OnDrag(event);
}

void LongPressEventTrigger::OnEndDrag(const PointerEvent& event) {
    isDragging = false;
    if (dragParent) dragParent->OnEndDrag(event);
}

// For one that stands in the world with a collider: it can be pressed long, but clicks come by the pointer.
void LongPressEventTrigger::CheckForTouch() {
    if (Input::Touches().empty()) return;
    const Touch& touch = Input::Touches().front();
    if (touch.phase == TouchPhase::Began && HitThis(touch)) BeginPress();
    if (touch.phase == TouchPhase::Ended) isPointerDown = false;
}

bool LongPressEventTrigger::HitThis(const Touch& touch) const {
    auto camera = Camera::Main();
    if (!camera) return false;
    auto hit = Physics::Raycast(camera->ScreenToRay(touch.position));
    return hit && hit->object.Get() == &object;
}

void LongPressEventTrigger::TriggerLongPress() {
    // The flag holds until the next BeginPress, so one press raises the event once.
    if (!isPointerDown || longPressTriggered || !IsPressLong()) return;
    longPressTriggered = true;
    onLongPress.Raise();
}

void LongPressEventTrigger::TriggerOnClick() {
    // With a threshold of 1, a release after 0.4 s clicks and one after 1.5 s does not, unless
    // long presses are off.
    if (!IsIgnored() && !(longPressEnabled && IsPressLong())) onClick.Raise();
}
