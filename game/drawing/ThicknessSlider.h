#pragma once

#include "engine/core/Component.h"

class Image;
class Slider;

// How thick the line is, with a picture that grows along.
class ThicknessSlider : public Component {
public:
    Ref<Image> image;
    Property<float> thickness{0};

    void Initialize();
    void UpdateSliderValue(float value);  // what the slider's change is bound to

    void OnStart() override { Initialize(); }

private:
    void Show(float value);

    Ref<Slider> slider;
};
