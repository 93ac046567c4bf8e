#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class ParticleSystem;

// Lets the particle systems on and below its object emit while that moves.
class ParticleTrail : public Component {
public:
    bool RotateTowardPosition = false;     // it looks back to where it came from
    bool ignoreTimeScale = true;           // the particles hurry while the game is slowed …
    bool timeScaleSlowDownEffect = false;  // … or only while it moves, too
    bool delayShutoff = false;
    int delayUpdates = 5;  // frames

    void ToggleParticles(bool on);
    void ForceUpdateParticles();

    void OnStart() override;
    void OnFrame() override;

private:
    void Moved();
    void Rested();

    std::vector<Ref<ParticleSystem>> particles;
    Vector3 lastPosition;
    bool emitting = false;
    int delayCounter = 0;
};
