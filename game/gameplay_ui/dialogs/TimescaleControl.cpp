/*
 * Changes the game's global time scale in steps and shows the value it has after each. The text is
 * refreshed at the start and after a click here, and not when other code changes the scale.
 */
#include "game/gameplay_ui/dialogs/TimescaleControl.h"

#include <cmath>

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "game/foundation/AppVersion.h"

REFLECT(TimescaleControl) {
    FIELD(scaleInterval);
    FIELD(minusButton);
    FIELD(plusButton);
    FIELD(timeScaleText);
}

void TimescaleControl::OnCreate() {
    if (!FOR_DEVELOPERS) object.SetActive(false);
}

void TimescaleControl::OnStart() {
    // Clicks are dropped while time stands still, so the plus button cannot set a paused game
    // running.
    auto running = [] { return Time::Scale() > 0; };
    minusButton->clicked.Where(running).Subscribe(this, [this] { ChangeTimescale(-scaleInterval); });
    plusButton->clicked.Where(running).Subscribe(this, [this] { ChangeTimescale(scaleInterval); });
    UpdateTimeScaleText();
}

void TimescaleControl::ChangeTimescale(float scale) {
    // Rounding to hundredths keeps float errors from piling up over many clicks, so 1 less 0.1 is
    // shown as 0.9. The floor keeps the scale from going below zero.
    Time::SetScale(std::max(0.0f, std::nearbyint((Time::Scale() + scale) * 100) / 100));
    UpdateTimeScaleText();
}

void TimescaleControl::UpdateTimeScaleText() { timeScaleText->text = ToText(Time::Scale()); }
