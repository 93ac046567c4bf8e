/*
 * Casts a ray from the main camera through the point; with a reach of 2, a point 10 units away is
 * tested for water up to 20 units.
 */
#include "game/creatures/Water.h"

#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/foundation/Constants.h"

bool IsSeenInWater(Vector3 point, float reach) {
    auto camera = Camera::Main();
    if (!camera) return false;
    Vector3 eye = camera->transform.Position(), way = point - eye;
    return Physics::Raycast({eye, way.Normalized()}, way.Length() * reach, LayerMaskConstants::Water)
        .has_value();
}
