/*
 * Registers itself with its nest, if it has one.
 */
#include "game/pencils/Hatchable.h"

#include "engine/core/Reflection.h"
#include "game/pencils/Nest.h"

REFLECT(Hatchable) { FIELD(nest); }

void Hatchable::OnStart() {
    if (nest) nest->hatchable = this;
}
