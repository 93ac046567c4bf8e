#include "game/creatures/Creature.h"

#include "engine/core/SceneObject.h"
#include "game/pencils/things/Health.h"

void Creature::Hurt(float hurtAmt) {
    if (auto own = GetComponent<Health>()) own->Hurt(hurtAmt, {});
}

void Creature::Die() {
    if (auto own = GetComponent<Health>()) own->health = 0;
}
