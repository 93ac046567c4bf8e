#pragma once

#include "engine/ui/Control.h"

// The same for a toggle or any other control, set in the scene, with a punch of its own.
class OnSelectViewHandler : public Component, public PointerHover, public SelectionListener {
public:
    bool changeColor = true;
    float punchIntensity = 0.1f;
    float animationTime = 0.2f;  // seconds, there and back

    void PlayPunchAnimation();

    void OnStart() override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnSelect(bool byMove) override;
    void OnDisable() override;

private:
    Ref<Control> control;
};
