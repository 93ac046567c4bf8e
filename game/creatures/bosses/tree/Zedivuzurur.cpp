/*
 * Lists the flower tree's displayState for reflection, beside what TreeBoss lists.
 */
#include "game/creatures/bosses/tree/Zedivuzurur.h"

#include "engine/core/Reflection.h"

REFLECT(Zedivuzurur) {
    BASE(TreeBoss);
    FIELD(displayState);
}
