/*
 * Falls back on its own object's collider when none is set.
 */
#include "game/hero/PlayerTrigger.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(PlayerTrigger) { FIELD(collider); }

void PlayerTrigger::OnStart() {
    if (!collider) collider = GetComponent<Collider>();
}
