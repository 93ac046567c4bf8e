/*
 * Turns its object towards the hero at each late frame, by the direction on the terrain map, and
 * leaves it as it is without a hero.
 */
#include "game/creatures/bosses/PointsAtHero.h"

#include <cmath>
#include <numbers>

#include "engine/core/Reflection.h"
#include "engine/terrain/TerrainMap.h"
#include "game/hero/Player.h"

REFLECT(PointsAtHero) {}

void PointsAtHero::OnLateFrame() {
    if (!Player::instance) return;
    Vector2 way = TerrainMap::FromWorld(Player::instance->transform.Position() - transform.Position());
    // A hero up the map gives 0°, one to the right -90°.
    transform.SetRotation(
        Quaternion::Euler(0, 0, std::atan2(-way.x, way.y) * 180 / std::numbers::pi_v<float>));
}
