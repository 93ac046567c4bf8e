#pragma once

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"

class Text;

// Draws the eye to a text: it turns red and blinks.
class HighlightUI : public Component {
public:
    Ref<Text> text;

    void Highlight(bool on);
    void Blink();
    void EndBlink();

    void OnCreate() override;

private:
    void SetAlpha(float alpha);

    Color defaultColor;
    Tween alphaTween;
};
