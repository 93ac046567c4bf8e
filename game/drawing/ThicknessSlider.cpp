/*
 * Keeps a slider, a picture's scale and an observable thickness in step: the slider's change sets
 * the property, and the property's subscription moves slider and picture.
 */
#include "game/drawing/ThicknessSlider.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "game/audio/FMODController.h"
#include "game/drawing/TexturePainter.h"

REFLECT(ThicknessSlider) {
    FIELD(image);
    FIELD(thickness);
    OPERATION(UpdateSliderValue);
}

static constexpr float THINNEST = TexturePainter::THINNEST, THICKEST = TexturePainter::THICKEST;

void ThicknessSlider::Initialize() {
    // Makes repeated calls harmless, so others may call this before OnStart without a second
    // subscription.
    if (slider) return;
    slider = object.GetComponentInChildren<Slider>(true);
    if (!slider) return;
    float wanted = thickness;
    slider->SetRange(THINNEST, THICKEST);  // which may tell of another value
    thickness = wanted;
    thickness.Subscribe(this, [this](float value) { Show(value); });
}

void ThicknessSlider::Show(float value) {
    // A thickness of 0 is shown as 0.2, though the property keeps its 0.
    value = std::clamp(value, THINNEST, THICKEST);
    slider->SetValue(value);
    if (image) image->transform.SetLocalScale({value, value, value});
}

void ThicknessSlider::UpdateSliderValue(float value) {
    // Once both values agree, the round from property to slider and back ends here, without a
    // sound.
    if (value == thickness) return;
    if (auto sounds = FMODController::Instance())
        sounds->PlayFromAudioReference(AudioConstants::AudioReference::ColorPickerThicknessChanged);
    thickness = value;
}
