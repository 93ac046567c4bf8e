#pragma once

#include "engine/core/Component.h"

// A small animal that harms nobody.
class Critter : public Component {
public:
    bool inWater = false;

    void HitWater() { inWater = true; }
    void LeftWater() { inWater = false; }
};
