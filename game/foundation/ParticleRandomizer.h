#pragma once

#include "engine/core/Component.h"

// Scatters the sparks of a reward, so that no two lie on each other.
class ParticleRandomizer : public Component {
public:
    void RandomizePosition();
};
