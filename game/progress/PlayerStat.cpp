/*
 * Describes the four kinds of counter, and the record that holds a list of each kind, to the
 * engine's reflection. The names listed here are the names of the struct members themselves.
 */
#include "game/progress/PlayerStat.h"

#include "engine/core/Reflection.h"

REFLECT(PlayerCreatureStat) {
    FIELD(actionType);
    FIELD(creatureID);
    FIELD(creatureType);
    FIELD(drawingType);
    FIELD(toolType);
    FIELD(stat);
}

REFLECT(PickupStat) {
    FIELD(pickupType);
    FIELD(stat);
}

REFLECT(InteractablesStat) {
    FIELD(interactables);
    FIELD(drawingType);
    FIELD(toolType);
    FIELD(actionType);
    FIELD(additionalAttribute);
    FIELD(stat);
}

REFLECT(DrawingStat) {
    FIELD(drawingType);
    FIELD(stat);
}

REFLECT(PlayerStat) {
    FIELD(creatureStats);
    FIELD(pickupStats);
    FIELD(interactablesStats);
    FIELD(drawingStats);
}
