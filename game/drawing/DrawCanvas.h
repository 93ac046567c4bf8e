#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "engine/ui/Pointer.h"

// The surface to draw on. The first finger owns it until it lifts; the others are ignored. So is a tap that
// was meant for what the page has just covered.
class DrawCanvas : public Component, public PointerHover, public PointerPress {
public:
    Property<bool> NotifierIsDrawing{false};

    bool ActiveMousePresent() const { return activePointerId.has_value(); }
    bool IsActiveMousePointer(const PointerEvent& event) const { return activePointerId == event.finger; }
    void SetActiveMousePointer(int pointerId);
    void ClearActiveMousePointer();
    void MoveCurrentDrawing();  // to the canvas

    void OnEnable() override { seen = 0; }
    void OnStart() override;
    void OnFrame() override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;

private:
    void SetMouseOnCanvas(bool enabled, Vector2 screenPosition);

    std::optional<int> activePointerId;
    float seen = 0;  // seconds that the player has had it before his eyes
};
