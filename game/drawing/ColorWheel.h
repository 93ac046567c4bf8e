#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/ui/Pointer.h"

class Image;

// A picture with all colours: the finger takes the one that it touches.
class ColorWheel : public Component, public PointerPress, public PointerDrag {
public:
    Ref<SceneObject> ColorWheelWindow;
    Ref<Image> indicator;  // marks the picked place while that is the brush's colour; there may be none

    Color PickColor(const PointerEvent& event);
    virtual void SetColor(Color color);
    void CloseColorWheelWindow();

    void OnEnable() override;
    void OnPointerDown(const PointerEvent& event) override { SetColor(PickColor(event)); }
    void OnDrag(const PointerEvent& event) override { SetColor(PickColor(event)); }
};
