/*
 * Shifts its own transform by a random offset, and separately hides a particle system, waits for
 * delayMax and plays it from a coroutine.
 */
#include "game/foundation/ParticleRandomizer.h"

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"

REFLECT(ParticleRandomizer) {
    FIELD(delayMax);
    OPERATION(RandomizePosition);
}

void ParticleRandomizer::OnStart() { ps = GetComponent<ParticleSystem>(); }

void ParticleRandomizer::RandomizePosition() {
    auto offset = [] {
        int sign = Random::Range(0, 2) ? -1 : 1;
        return float(sign * Random::Range(0, 80));
    };
    float x = offset(), y = offset();
    // Moves on from the current place, so repeated calls add up.
    transform.Translate(transform.DirectionToWorld({x, y}));
}

Routine ParticleRandomizer::PlayWithDelay() {
    Ref<ParticleSystem> particles = ps ? ps : GetComponent<ParticleSystem>();  // it may not have started yet
    if (!particles) co_return;
    particles->object.SetActive(false);
    co_await Seconds(delayMax);
    // The particles may have been destroyed during the wait, so the reference is tested again.
    if (!particles) co_return;
    particles->object.SetActive(true);
    particles->Play();
}
