/*
 * Moves a strip sideways by one window per press and shows only the arrows that lead somewhere.
 * They are checked each frame, so they also follow a strip that is moved by other means.
 */
#include "game/menus/widgets/StripArrows.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"

REFLECT(StripArrows) {
    FIELD(strip);
    FIELD(back);
    FIELD(onward);
}

void StripArrows::OnCreate() {
    back->clicked.Subscribe(this, [this] { Move(-1); });
    onward->clicked.Subscribe(this, [this] { Move(1); });
}

void StripArrows::OnLateFrame() {
    constexpr float AT_THE_END = 0.01f;
    bool goesOn = strip->HandleShare().x < 1;
    back->object.SetActive(goesOn && strip->Position().x > AT_THE_END);
    onward->object.SetActive(goesOn && strip->Position().x < 1 - AT_THE_END);
}

void StripArrows::Move(float direction) {
    float share = strip->HandleShare().x;
    if (share >= 1) return;
    Vector2 from = strip->Position();
    // Position covers only the hidden part, hence the division: a window showing a quarter moves
    // on by 0.25 / 0.75, a third of the way. A share of 1 would divide by zero and has returned
    // above.
    float to = std::clamp(from.x + direction * share / (1 - share), 0.0f, 1.0f);
    moving.Cancel();
    moving = Tween::Value(this, from.x, to, 0.3f, [this, from](float x) {
                 strip->SetPosition({x, from.y});
             }).OfInterface();
}
