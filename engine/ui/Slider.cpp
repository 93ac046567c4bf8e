/*
 * Turns pointer drags and sideways moves into a number between two ends, and shows that number by
 * moving anchors. Input goes through Follow or OnMove to SetValue, which raises changed only for a
 * different value. SetValueSilently stores the number and redraws. MakeParts builds a bar with a
 * handle where there are no parts yet.
 */
#include "engine/ui/Slider.h"

#include <cmath>

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "engine/ui/Look.h"

float Slider::Allowed(float wanted) const {
    if (wholeNumbers) wanted = std::round(wanted);
    // The ends may be given in reverse, but std::clamp needs its lower bound first.
    return std::clamp(wanted, std::min(minimum, maximum), std::max(minimum, maximum));
}

void Slider::SetValue(float newValue) {
    newValue = Allowed(newValue);
    // Compared after rounding: with whole numbers, going from 3 to 3.3 stays at 3 and raises
    // nothing.
    if (newValue == value) return;
    SetValueSilently(newValue);
    changed.Raise(value);
}

void Slider::SetValueSilently(float newValue) {
    value = Allowed(newValue);
    ShowValue();
}

void Slider::SetRange(float newMinimum, float newMaximum) {
    minimum = newMinimum;
    maximum = newMaximum;
    SetValue(value);
    // SetValue returns early when the value still fits, yet its share has changed: 0.5 is half of
    // 0..1 but a quarter of 0..2.
    ShowValue();
}

void Slider::OnStart() {
    Control::OnStart();
    SetValueSilently(value);  // as the content has it
}

void Slider::ShowValue() {
    // Equal ends would divide by zero, so they show 0.
    float share = maximum == minimum ? 0 : (value - minimum) / (maximum - minimum);
    if (filled) filled->SetAnchors({0, 0}, {share, 1});
    if (handle) handle->SetAnchors({share, handle->AnchorMin().y}, {share, handle->AnchorMax().y});
}

void Slider::Follow(const PointerEvent& event) {
    auto part = handle ? handle : filled;
    auto track = part && part->object.Parent() ? part->object.Parent()->GetComponent<Rectangle>() : nullptr;
    auto point = track ? track->FromScreen(event.position) : std::nullopt;
    if (!CanInteract() || !point || track->Width() <= 0) return;
    float share = Clamp01((point->x - track->Area().x) / track->Width());
    SetValue(minimum + share * (maximum - minimum));
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    Follow(event);
}

void Slider::OnPointerUp(const PointerEvent& event) {
    Control::OnPointerUp(event);
    if (CanInteract()) released.Raise(value);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

bool Slider::OnMove(Vector2 direction) {
    if (direction.x == 0 || !CanInteract()) return false;
    // A tenth of 0..4 would be 0.4, which rounding takes back, so whole numbers move by 1.
    float step = wholeNumbers ? 1 : (maximum - minimum) / 10;
    SetValue(value + (direction.x > 0 ? step : -step));
    return true;
}

void Slider::MakeParts() {
    if (filled || handle || object.GetComponentInChildren<Image>(true)) return;
    constexpr float KNOB = 52, BAR = 16;
    auto part = [](Image& image, float height) -> Rectangle& {
        image.Area().SetAnchors({0, 0.5f}, {1, 0.5f});
        image.Area().SetOffsets({0, -height / 2}, {0, height / 2});
        return image.Area();
    };
    part(*Look::AddImage(object, "Reach", Look::Shape::Bar, Color::Clear), KNOB);  // as high as a finger
    auto bar = Look::AddImage(object, "Bar", Look::Shape::Bar, Look::FAINT_INK);
    // Inset by half a knob, 26, on both sides, which leaves room for the handle at either end.
    part(*bar, BAR).SetOffsets({KNOB / 2, -BAR / 2}, {-KNOB / 2, BAR / 2});
    filled = &Look::AddImage(bar->object, "Filled", Look::Shape::Bar, Look::ACCENT)->Area();
    auto knob = Look::AddImage(bar->object, "Handle", Look::Shape::Knob);
    handle = &knob->Area();
    handle->SetAnchors({0, 0.5f}, {0, 0.5f});
    handle->SetRelativeSize({KNOB, KNOB});
    graphic = knob;
}

REFLECT(Slider) {
    BASE(Control);
    FIELD(changed);
    FIELD(released);
    FIELD(filled);
    FIELD(handle);
    FIELD(minimum);
    FIELD(maximum);
    FIELD(wholeNumbers);
    FIELD(value);
    OPERATION(SetValue);
    OPERATION(SetValueSilently);
}
