/*
 * Makes the button's badge known to reflection under its field name.
 */
#include "game/menus/MenuButton.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(MenuButton) { FIELD(messageAlert); }
