/*
 * Flies a ball along an arc and hurts the hero if he is near where it lands. OnStart fixes both
 * ends of the flight once, and a tween drives the position between them. When it is done, Land
 * makes the splash and the sound, deals the damage and destroys the object.
 */
#include "game/creatures/bosses/InkBall.h"

#include "engine/animation/Tween.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/terrain/TerrainMap.h"
#include "game/audio/FMODController.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/hero/Player.h"

REFLECT(InkBall) {
    FIELD(ring);
    FIELD(splash);
    FIELD(flightTime);
    FIELD(arcHeight);
    FIELD(splashRadius);
    FIELD(damage);
    FIELD(deathSource);
}

void InkBall::OnStart() {
    Vector3 from = transform.Position();
    auto hero = Hazards::Target(from);
    // Without a target the ball is removed before it has flown at all.
    if (!hero) return object.Destroy();
    Vector3 spot = hero->transform.Position() - Vector3::Up * hero->walkTargetOffset;
    auto fly = [=, this](float share) {
        // The added height is 0 at both ends and greatest halfway: with an arcHeight of 10, a
        // share of 0.5 gives 4 * 10 * 0.25 = 10, and 0.25 gives 7.5.
        transform.SetPosition(Lerp(from, spot, share) + Vector3::Up * (4 * arcHeight * share * (1 - share)));
        // Set again at each step, since the ring is a child and moves with the ball.
        ring->transform.SetPosition(spot);
    };
    fly(0);
    Tween::Value(this, 0.0f, 1.0f, flightTime, fly).OnDone([this] { Land(); });
}

void InkBall::Land() {
    constexpr float UNTIL_DRY = 3;
    Vector3 spot = transform.Position();
    if (splash) splash->Instantiate(spot)->DestroyAfter(UNTIL_DRY);
    PlaySoundAt(AudioReference::Level1_Boss_WindAttackHit, &object);
    auto hero = Player::instance;
    // Measured in the terrain map's two dimensions; a hero at exactly splashRadius is spared.
    if (hero && TerrainMap::FromWorld(hero->transform.Position() - spot).Length() < splashRadius)
        hero->Hurt(damage, DamageSource::Generic, deathSource);
    object.Destroy();
}
