/*
 * Scales a bar along x by current / maximum: 30 of 120 gives 0.25, a zero maximum 0.
 */
#include "game/gameplay_ui/hud/HealthBar.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(HealthBar) {
    FIELD(scaleBar);
    OPERATION(UpdateScale);
}

void HealthBar::UpdateScale(float current, float maximum) {
    if (scaleBar) scaleBar->transform.SetLocalScale({maximum == 0 ? 0 : current / maximum, 1, 1});
}
