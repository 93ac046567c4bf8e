/*
 * Eases a heading towards the hero and throws it back on a hit. A contact counts unless the
 * heading points away from him.
 */
#include "game/creatures/bosses/RollingChase.h"

#include <algorithm>

#include "engine/physics/Body.h"

void RollingChase::Step(Body& body, Vector3 wayToHero, float speed, float seconds) {
    direction = Lerp(direction, wayToHero, std::min(seconds, 1.0f));
    body.MoveTo(body.Position() + Vector3{direction.x, 0, direction.z} * speed * seconds);
}

bool RollingChase::Hits(Vector3 wayToHero) {
    constexpr float BOUNCE = 1.5f;  // times his speed, at first
    if (Dot(direction, wayToHero) < 0) return false;
    // With a steady way to the hero, Step brings the factor from -1.5 back to 0 in about 0.9
    // seconds, and until then contacts are refused.
    direction = wayToHero * -BOUNCE;
    return true;
}
