/*
 * Turns a goal's light off and on when its status changes, so that OnEnable starts the motion that
 * fits.
 */
#include "game/progress/LightRays.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(LightRays) { FIELD(rayScaleMax); }

void LightRays::Show(AchievementStatus shown) {
    if (shown != status) object.SetActive(false);  // it begins anew when it comes back
    status = shown;
    object.SetActive(status >= AchievementStatus::Completed);
}

void LightRays::OnEnable() {
    // A cancelled pulse may have stopped partway between 1 and rayScaleMax.
    transform.SetLocalScale(Vector3::One);
    if (status == AchievementStatus::Completed)
        motion = Tween::TurnBy(&object, {0, 0, 1}, 180, 10).Loop().OfInterface();
    if (status == AchievementStatus::RewardCollected)
        motion = Tween::Scale(&object, Vector3::One * rayScaleMax, 1).Yoyo().OfInterface();
}
