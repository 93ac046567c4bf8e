#pragma once

#include "engine/ui/Control.h"

// A control that answers whoever points at it or selects it: with the shared colour, and with a punch whose
// settings are its own.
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
