/*
 * Follows one finger over the canvas and tells the current drawing, if it is a SketchbookDrawing,
 * whether that finger is on it. A press claims the canvas, leaving and entering switch drawing off
 * and on without giving up the claim, and the release of the same finger frees it. The canvas also
 * moves the current drawing to its own place.
 */
#include "game/drawing/DrawCanvas.h"

#include "engine/core/Reflection.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/SketchbookDrawing.h"

REFLECT(DrawCanvas) { OPERATION(MoveCurrentDrawing); }

void DrawCanvas::OnStart() {
    // Waits for the end of the frame, so a current drawing that is set later in this frame is
    // moved too.
    StartRoutine(AfterWait(FrameEnd(), [this] { MoveCurrentDrawing(); }));
}

void DrawCanvas::MoveCurrentDrawing() {
    auto manager = DrawingManager::instance;
    if (manager && manager->currentDrawing)
        manager->currentDrawing->transform.SetPosition(transform.Position());
}

void DrawCanvas::SetMouseOnCanvas(bool enabled, Vector2 screenPosition) {
    auto manager = DrawingManager::instance;
    auto* drawing = manager ? dynamic_cast<SketchbookDrawing*>(manager->currentDrawing.Get()) : nullptr;
    if (drawing) drawing->SetCanvasDrawActive(enabled, screenPosition);
}

void DrawCanvas::SetActiveMousePointer(int pointerId) {
    // The id changes before the property, so whoever reacts to the property already finds the new
    // owner.
    activePointerId = pointerId;
    NotifierIsDrawing = true;
}

void DrawCanvas::ClearActiveMousePointer() {
    activePointerId.reset();
    NotifierIsDrawing = false;
}

void DrawCanvas::OnPointerDown(const PointerEvent& event) {
    if (ActiveMousePresent()) return;
    SetActiveMousePointer(event.finger);
    SetMouseOnCanvas(true, event.position);
}

void DrawCanvas::OnPointerUp(const PointerEvent& event) {
    if (!IsActiveMousePointer(event)) return;
    ClearActiveMousePointer();
    SetMouseOnCanvas(false, event.position);
}

void DrawCanvas::OnPointerEnter(const PointerEvent& event) {
    if (IsActiveMousePointer(event)) SetMouseOnCanvas(true, event.position);
}

void DrawCanvas::OnPointerExit(const PointerEvent& event) {
    if (IsActiveMousePointer(event)) SetMouseOnCanvas(false, event.position);
}
