#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "engine/ui/Pointer.h"

// The surface to draw on. The first finger owns it until it lifts; the others are ignored.
class DrawCanvas : public Component, public PointerHover, public PointerPress {
public:
    Property<bool> NotifierIsDrawing{false};

    bool ActiveMousePresent() const { return activePointerId.has_value(); }
    bool IsActiveMousePointer(const PointerEvent& event) const { return activePointerId == event.finger; }
    void SetActiveMousePointer(int pointerId);
    void ClearActiveMousePointer();
    void MoveCurrentDrawing();  // to the canvas

    void OnStart() override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;

private:
    void SetMouseOnCanvas(bool enabled, Vector2 screenPosition);

    std::optional<int> activePointerId;
};
