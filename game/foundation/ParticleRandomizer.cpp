#include "game/foundation/ParticleRandomizer.h"

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(ParticleRandomizer) { OPERATION(RandomizePosition); }

void ParticleRandomizer::RandomizePosition() {
    auto offset = [] {
        int sign = Random::Range(0, 2) ? -1 : 1;
        return float(sign * Random::Range(0, 80));
    };
    float x = offset(), y = offset();
    transform.Translate(transform.DirectionToWorld({x, y}));
}
