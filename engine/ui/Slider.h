#pragma once

#include "engine/ui/Control.h"

// A value between two ends, set by dragging.
class Slider : public Control, public PointerDrag {
public:
    Event<float> changed;
    Event<float> released;          // the pointer let go of it
    Ref<Rectangle> filled, handle;  // follow the value, inside their parents
    bool wholeNumbers = false;

    float Value() const { return value; }
    void SetValue(float value);  // tells when it is another one
    void SetValueSilently(float value);
    void SetRange(float minimum, float maximum);

    void OnStart() override;
    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    bool StartsAtOnce() const override { return true; }
    bool OnMove(Vector2 direction) override;
    void OnConfirm() override { TakeConfirm(); }

protected:
    void MakeParts() override;

private:
    template <class>
    friend class TypeBuilder;

    float Allowed(float value) const;
    void Follow(const PointerEvent& event);
    void ShowValue();

    float value = 0, minimum = 0, maximum = 1;
};
