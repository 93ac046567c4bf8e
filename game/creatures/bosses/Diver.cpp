/*
 * Keeps the station and the running dive in step: DiveTo cancels the former dive and records the
 * new station before the movement is built.
 */
#include "game/creatures/bosses/Diver.h"

#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "game/creatures/bosses/BossMoves.h"

bool Diver::RollDive() { return Random::Range(0, 100) < 25; }

void Diver::DiveTo(const Ref<SceneObject>& body, const Ref<SceneObject>& next, float seconds,
                   std::function<void()> surfaced) {
    if (!body) return;
    Cancel();
    station = next;
    // Without a next station the body comes up where it went down.
    dive = BossMoves::Dive(body, (next ? next : body)->transform.Position(), seconds);
    if (surfaced) dive.OnDone(std::move(surfaced));
}

Ref<SceneObject> Diver::Other(const Ref<SceneObject>& a, const Ref<SceneObject>& b) const {
    return station == a ? b : a;
}
