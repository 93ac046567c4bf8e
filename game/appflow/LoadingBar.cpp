/*
 * Draws loading progress on a slider or a filled image, with a percentage and the current step's
 * name. UpdateValue starts a tween towards a target, the tween passes its values to UpdateFill,
 * and that draws them and signals a full bar. A new tween replaces the one before it, and only
 * Reset moves the bar back.
 */
#include "game/appflow/LoadingBar.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/foundation/LoadingProgress.h"

REFLECT(LoadingBar) {
    FIELD(progressPercentText);
    FIELD(progressStateText);
    FIELD(pctPerSecs);
    FIELD(fastFillMultiplier);
    FIELD(loadingSlider);
    FIELD(fill);
    FIELD(fillPoint);
    FIELD(OnBarFilled);
    OPERATION(Value);
}

void LoadingBar::OnStart() {
    if (!isReset) Reset();
}

void LoadingBar::OnFrame() {
    if (!progressStateText) return;
    std::string step = LoadingProgress::Instance().GetCurrentProgress();
    progressStateText->text = Localization::Find("Dialogs/" + step).value_or(step);
}

void LoadingBar::Reset() {
    // Cancelled first, or the running tween would overwrite the zero.
    activeTween.Cancel();
    UpdateFill(0);
    isReset = true;
}

void LoadingBar::Show() { object.SetActive(true); }
void LoadingBar::Hide() { object.SetActive(false); }

void LoadingBar::UpdateValue(float target, std::optional<float> rate) {
    // The time is that for all that is left to full, not for the way to the target: at 0.5 with a
    // rate of 0.25 it is 2 seconds. A lower target leaves the bar where it stands.
    TweenFill(std::clamp(std::max(target, value), 0.0f, 1.0f), (1 - value) / rate.value_or(pctPerSecs));
}

void LoadingBar::CompletelyFill(bool fillFast) {
    UpdateValue(1, pctPerSecs * (fillFast ? fastFillMultiplier : 1));
}

void LoadingBar::TweenFill(float target, float seconds) {
    isReset = true;  // or a bar that is told to move before its first frame would forget it
    // A load tells its progress every frame, and a tween first moves in the frame after its own.
    if (activeTween.Running() && seconds > 0)
        UpdateFill(value + (target - value) * std::min(Time::RealDelta() / seconds, 1.0f));
    activeTween.Cancel();
    activeTween =
        Tween::Value(this, value, target, seconds, [this](float now) { UpdateFill(now); }).OfInterface();
}

void LoadingBar::UpdateFill(float shown) {
    value = shown;
    if (loadingSlider) {
        loadingSlider->SetValue(value);
    } else {
        if (fill) fill->fill = value;
        if (fillPoint) fillPoint->SetPivot({value, 0.5f});
    }
    UpdatePercentText();
    if (IsFilled()) SignalBarFilled();
}

void LoadingBar::SignalBarFilled() {
    // UpdateFill can come here repeatedly at full; a signal already set up keeps a second from
    // being added.
    if (!fullSignal) fullSignal = EveryFrame().Once(this, [this] { OnBarFilled.Raise(); });
}

void LoadingBar::UpdatePercentText() {
    if (!progressPercentText) return;
    std::string format = Localization::Get("Dialogs/ProgressPercentFormat");
    progressPercentText->text = Format(format.find('{') == format.npos ? "{0}%" : format, value);
}
