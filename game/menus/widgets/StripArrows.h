#pragma once

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Button;
class ScrollView;

// Shows where a strip goes on beyond its window, and moves it on by what the window shows.
class StripArrows : public Component {
public:
    Ref<ScrollView> strip;
    Ref<Button> back, onward;

    void OnCreate() override;
    void OnLateFrame() override;

private:
    void Move(float direction);

    Tween moving;
};
