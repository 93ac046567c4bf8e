/*
 * Swings the leaf by squeezing its width, with no real turn in space. SetTrigger starts the tween,
 * which calls Swing with an angle from 0 on the right to 180 on the left, or back.
 */
#include "game/sketchbook/spreads/TurningPage.h"

#include <cmath>
#include <numbers>

#include "engine/ui/Image.h"
#include "game/sketchbook/SketchbookMenu.h"

REFLECT(TurningPage) { FIELD(seconds); }

void TurningPage::SetTrigger(std::string_view trigger) {
    float from = trigger == SketchbookMenu::pageTurnRightTrigger ? 0 : 180;
    turn.Cancel();
    object.SetActive(true);
    Swing(from);
    turn = Tween::Value(this, from, 180 - from, seconds, [this](float degrees) { Swing(degrees); });
    turn.Ease(Ease::InOutSine).OfInterface().OnDone([this] { object.SetActive(false); });
}

// Standing up it is nearer to the eye and catches less light.
void TurningPage::Swing(float degrees) {
    float angle = degrees * std::numbers::pi_v<float> / 180, lifted = std::sin(angle);

    // At 90 degrees the width is 0 and the height 1.12; beyond that the cosine is negative and
    // mirrors the leaf.
    transform.SetLocalScale({std::cos(angle), 1 + 0.12f * lifted, 1});
    GetComponent<Image>()->color =
        Color{1 - 0.04f * lifted, 1 - 0.09f * lifted, 1 - 0.18f * lifted, std::min(1.0f, 4 * lifted)};
}
