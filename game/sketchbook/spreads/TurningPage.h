#pragma once

#include <string_view>

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"

// A leaf that swings over the book's spine, in real time. At rest it would lie on the right page.
class TurningPage : public Component {
public:
    float seconds = 0.55f;

    void SetTrigger(std::string_view trigger);  // "PageRight" turns to a later page, "PageLeft" back

private:
    void Swing(float degrees);

    Tween turn;
};
