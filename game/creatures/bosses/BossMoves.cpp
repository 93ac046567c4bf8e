/*
 * Builds movements that start from where the object is at the time of the call, and returns them
 * so that the caller can cancel them or add a step for their end.
 */
#include "game/creatures/bosses/BossMoves.h"

#include "engine/core/Curve.h"
#include "engine/core/SceneObject.h"
#include "game/foundation/Utilities.h"
#include "game/hero/Player.h"

namespace BossMoves {

Tween Leap(const Ref<SceneObject>& object, Vector3 to, float height, float seconds) {
    Tween leap = Tween::MoveAlong(object, Utilities::Arc(object->transform.Position(), to, height), seconds);
    // Without a hero, or with an empty curve, the leap keeps the tween's own pace.
    if (auto hero = Player::instance; hero && !hero->jumpCurve.IsEmpty()) leap.Ease(hero->jumpCurve);
    return leap;
}

Tween Dive(const Ref<SceneObject>& object, Vector3 to, float seconds) {
    constexpr Vector3 OUT_OF_SIGHT{0, -50, 0};
    Vector3 from = object->transform.Position();
    auto place = [object](Vector3 position) { object->transform.SetPosition(position); };
    // The change of place falls between the halves, when the object is 50 units down. With seconds
    // at 2 the whole dive takes 4.
    return Tween::Sequence(
        {Tween::Value(object, from, from + OUT_OF_SIGHT, seconds, place).Ease(Ease::InBack),
         Tween::Value(object, to + OUT_OF_SIGHT, to, seconds, place).Ease(Ease::OutBack)});
}

}  // namespace BossMoves
