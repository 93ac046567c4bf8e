#pragma once

#include <optional>

#include "engine/animation/Tween.h"
#include "engine/core/Event.h"

class Image;
class Rectangle;
class Slider;
class Text;

// How far a load has come, from 0 to 1. Moves in real time, and never back.
class LoadingBar : public Component {
public:
    Ref<Text> progressPercentText, progressStateText;
    float pctPerSecs = 0.1f;  // the usual rate, in bars a second
    float fastFillMultiplier = 4;
    Ref<Slider> loadingSlider;  // or else …
    Ref<Image> fill;
    Ref<Rectangle> fillPoint;  // follows the end of the fill
    Event<> OnBarFilled;       // a frame after it has become full

    float Value() const { return value; }
    bool IsFilled() const { return value >= 1; }

    void Reset();
    void Show();
    void Hide();
    void UpdateValue(float target, std::optional<float> rate = {});  // takes as long as filling it up would
    void CompletelyFill(bool fillFast);
    void TweenFill(float target, float seconds);
    void UpdateFill(float value);
    void SignalBarFilled();
    void UpdatePercentText();

    void OnStart() override;
    void OnFrame() override;

private:
    float value = 0;
    Tween activeTween;
    Subscription fullSignal;
    bool isReset = false;
};
