#pragma once

#include "engine/core/Component.h"

class ParticleSystem;

// Scatters the sparks of a reward in place and time, so that no two lie on each other.
class ParticleRandomizer : public Component {
public:
    float delayMax = 0.5f;  // seconds of game time
    Ref<ParticleSystem> ps;

    void OnStart() override;
    void RandomizePosition();

    // Hides the object and shows it again, playing. Start it on a component that stays active meanwhile.
    Routine PlayWithDelay();
};
