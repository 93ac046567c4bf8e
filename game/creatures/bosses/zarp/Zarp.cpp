/*
 * Summons one wave per call, placing its creatures evenly in a ring, and steps on to the next.
 */
#include "game/creatures/bosses/zarp/Zarp.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"

REFLECT(Zarp::SpawnObject) {
    FIELD(objToSpawn);
    FIELD(numToSpawn);
}

REFLECT(Zarp::Wave) { FIELD(wave); }

REFLECT(Zarp) {
    BASE(Boss);
    FIELD(waves);
    FIELD(spawnPos);
    FIELD(currentWave);
    OPERATION(SpawnWave);
}

// The kinds are laid into one list first, so they share the spacing: two of one kind and one of
// another stand at 0, 120 and 240 degrees. Entries without a template or with a count below 1 take
// no place.
static void SummonInARing(const Zarp::Wave& wave, const Transform& centre) {
    constexpr float RADIUS = 9;
    std::vector<std::shared_ptr<Template>> summons;
    for (auto& [kind, count] : wave.wave)
        if (kind && count > 0) summons.insert(summons.end(), count, kind);
    for (size_t i = 0; i < summons.size(); i++) {
        Vector3 outwards = Quaternion::Euler(0, 360.0f * i / summons.size(), 0) * centre.Right();
        summons[i]->Instantiate(centre.Position() + outwards * RADIUS, centre.Rotation());
    }
}

void Zarp::SpawnWave() {
    if (currentWave < 0 || currentWave >= std::ssize(waves)) return;
    if (spawnPos) SummonInARing(waves[currentWave], spawnPos->transform);
    // Counts the wave as spent even without a spawnPos.
    currentWave++;
}
