/*
 * Makes the list of tutorials already seen known to reflection.
 */
#include "game/playerdata/SeenTutorialData.h"

#include "engine/core/Reflection.h"

REFLECT(SeenTutorialData) { FIELD(OnceTutorials); }
