#pragma once

#include "engine/ui/Control.h"

// Lets a button answer alike however it is reached: the pointer selects it, and a selection by keys or a pad
// plays what the pointer's entry would have played.
class CursorPointerHandler : public Component, public PointerHover, public SelectionListener {
public:
    void Init(const Ref<Control>& control);
    void ReturnScale();  // also in the middle of a punch

    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerExit(const PointerEvent&) override { isPointerOver = false; }
    void OnSelect(bool byMove) override;
    void OnDeselect() override { ReturnScale(); }
    void OnDisable() override;

private:
    Ref<Control> control;
    bool isPointerOver = false;
};
