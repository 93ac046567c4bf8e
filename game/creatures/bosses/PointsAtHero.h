#pragma once

#include "engine/core/Component.h"

// Turns the top of a cut-out that lies on the ground towards the hero: the way that an attack will take.
class PointsAtHero : public Component {
public:
    void OnLateFrame() override;
};
