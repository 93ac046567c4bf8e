#pragma once

#include "engine/core/Maths.h"

// Lets a drawing squat and swing back on its foot, as paper does that somebody has nudged.
class Spring {
public:
    void Nudge();
    bool IsAtRest() const;
    Matrix Stretch(float height) const;  // of a drawing so high, in its own measures

private:
    float begun = -1;  // game time; below 0: never
};
