/*
 * Makes the inherited DestroyOnSceneChange known to reflection under that name.
 */
#include "game/foundation/DontDestroyOnSceneChange.h"

REFLECT(DontDestroyOnSceneChange) { FIELD(DestroyOnSceneChange); }
