#pragma once

#include "engine/core/Component.h"

class Button;
class Text;

// Two buttons with which a developer slows the game down and speeds it up.
class TimescaleControl : public Component {
public:
    float scaleInterval = 0.1f;
    Ref<Button> minusButton, plusButton;
    Ref<Text> timeScaleText;

    void OnCreate() override;
    void OnStart() override;
    void ChangeTimescale(float scale);
    void UpdateTimeScaleText();
};
