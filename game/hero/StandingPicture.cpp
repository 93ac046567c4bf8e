#include "game/hero/StandingPicture.h"

#include "engine/core/Reflection.h"
#include "game/hero/MainCamera.h"

REFLECT(StandingPicture) { FIELD(beside); }

Vector3 StandingPicture::PlaceFor(Vector3 hero) const {
    Vector3 foot = transform.Position();
    if (beside == 0 || !MainCamera::instance) return foot;
    Vector3 right = MainCamera::instance->transform.Right();
    return foot + right * (Dot(hero - foot, right) < 0 ? -beside : beside);
}
