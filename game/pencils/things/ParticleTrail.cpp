/*
 * Switches particle emission by comparing the object's position with that of the last movement,
 * frame by frame. Moved starts the systems and Rested stops them, if wished after some frames of
 * grace. In slowed time ForceUpdateParticles can push the systems on so that they keep up.
 */
#include "game/pencils/things/ParticleTrail.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"

REFLECT(ParticleTrail) {
    FIELD(RotateTowardPosition);
    FIELD(ignoreTimeScale);
    FIELD(timeScaleSlowDownEffect);
    FIELD(delayShutoff);
    FIELD(delayUpdates);
    OPERATION(ToggleParticles);
    OPERATION(ForceUpdateParticles);
}

void ParticleTrail::OnStart() {
    particles = object.GetComponentsInChildren<ParticleSystem>();
    ToggleParticles(false);
}

void ParticleTrail::OnFrame() {
    // A stopped game does not count as rest, so the delay is not used up during it.
    if (Time::Scale() <= 0) return;
    if (transform.Position() == lastPosition)
        Rested();
    else
        Moved();
    if (ignoreTimeScale && !timeScaleSlowDownEffect) ForceUpdateParticles();
}

void ParticleTrail::Moved() {
    delayCounter = 0;
    // Needs the old lastPosition, so it comes before the update below.
    if (RotateTowardPosition) transform.LookAt(lastPosition);
    if (!emitting) ToggleParticles(true);
    emitting = true;
    if (ignoreTimeScale && timeScaleSlowDownEffect) ForceUpdateParticles();
    lastPosition = transform.Position();
}

void ParticleTrail::Rested() {
    if (!emitting) return;
    // With delayUpdates at 5, five still frames pass and the sixth stops the emission; any
    // movement starts the count anew.
    if (delayShutoff && delayCounter < delayUpdates) {
        delayCounter++;
        return;
    }
    ToggleParticles(false);
    emitting = false;
}

void ParticleTrail::ToggleParticles(bool on) {
    for (auto& system : particles) {
        if (!system) continue;
        if (on) system->Play();
        system->SetEmitting(on);
    }
}

void ParticleTrail::ForceUpdateParticles() {
    if (Time::Scale() <= 0 || Time::Scale() >= 1) return;
    for (auto& system : particles) {
        if (!system) continue;
        // A delta of 0.005 seconds at scale 0.25 becomes a step of 0.02. The check above also
        // keeps the divisor from being zero.
        system->Advance(Time::Delta() / Time::Scale());
        system->Play();
    }
}
