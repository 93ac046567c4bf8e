/*
 * Turns lava balls into pools, and pools and heat zones into flags on the hero. A ball that hits
 * terrain leaves a pool, which spreads from nothing to its initial size and then loses one
 * increment per tick until it is gone. Further balls that enter it make it grow towards maxSize.
 * Changes of scale go through Resize, so one tween at most is under way.
 */
#include "game/pencils/things/Lava.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/physics/Collider.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"

REFLECT(LavaBall) { FIELD(lavaPool); }

REFLECT(LavaPool) {
    FIELD(initialSize);
    FIELD(maxSize);
    FIELD(increment);
    OPERATION(Grow);
    OPERATION(Shrink);
    OPERATION(OverrideInitialSize);
    OPERATION(OverrideMaxSize);
}

REFLECT(HeatZone) {}

static constexpr float POOL_SPREAD_TIME = 2.5f, POOL_SHRINK_TIME = 0.1f;

void LavaBall::OnCollisionEnter(const Collision& collision) {
    if (collision.other.object.layer != LayerConstants::Terrain) return;
    // Emptying lavaPool on first use keeps a second contact, before the ball is gone, from making
    // another pool.
    if (auto pool = std::exchange(lavaPool, nullptr)) pool->Instantiate(transform.Position());
    object.Destroy();
}

void HeroZone::OnTriggerEnter(Collider& other) {
    if (auto hero = other.GetComponent<Player>()) flag.Raise(hero);
}

void HeroZone::OnTriggerExit(Collider& other) {
    if (other.GetComponent<Player>()) flag.Lower();
}

// One that goes reports no exit.
void HeroZone::OnDisable() { flag.Lower(); }

HeatZone::HeatZone() : HeroZone(&Player::InHeatZone) {}

LavaPool::LavaPool() : HeroZone(&Player::TakingLavaDamage) {}

void LavaPool::OnStart() {
    transform.SetLocalScale({});
    OverrideInitialSize(initialSize);
    Interval(POOL_SHRINK_TIME).Subscribe(this, [this] {
        if (reachedInitialSize && !growing) Shrink();
    });
}

void LavaPool::OnTriggerEnter(Collider& other) {
    if (other.object.tag == "LavaBall") {
        Grow();
        other.object.Destroy();
    }
    // This override replaces the base handler, which must still be called or the hero's flag would
    // not be raised.
    HeroZone::OnTriggerEnter(other);
}

Tween& LavaPool::Resize(Vector3 size, float seconds) {
    // A growth that is replaced no longer counts as one. Grow therefore sets the flag again after
    // its call to Resize, not before.
    growing = false;
    resizing.Cancel();
    resizing = Tween::Scale(&object, size, seconds);
    return resizing;
}

void LavaPool::Grow() {
    if (!reachedInitialSize || growing) return;
    Vector3 size = transform.LocalScale(), grown = size + increment;
    // Each axis is capped by itself. Below the cap, the default increment gives a change about
    // 0.14 long, and so takes 0.14 seconds. At the cap nothing is started, and shrinking goes on.
    Vector3 target{std::min(grown.x, maxSize.x), std::min(grown.y, maxSize.y), std::min(grown.z, maxSize.z)};
    if (target == size) return;
    Resize(target, (target - size).Length()).OnDone([this] { growing = false; });
    growing = true;
}

void LavaPool::Shrink() {
    Vector3 smaller = transform.LocalScale() - increment;
    // With the defaults, a width of 5 loses 0.1 per step, so an unfed pool lasts for about 50
    // steps, or five seconds.
    if (smaller.x < 0) return object.Destroy();
    Resize(smaller, POOL_SHRINK_TIME);
}

void LavaPool::OverrideInitialSize(Vector3 newSize) {
    initialSize = newSize;
    // Read before Resize replaces the tween: a new size given 1 second into the first spread has
    // the remaining 1.5 seconds to be reached.
    float left = std::max(0.0f, POOL_SPREAD_TIME - resizing.Elapsed());
    Resize(newSize, left).OnDone([this] { reachedInitialSize = true; });
}

void LavaPool::OverrideMaxSize(Vector3 newSize) {
    growing = false;
    resizing.Cancel();
    // Only a pool at the old limit moves to the new one, at four units per second. The comparison
    // needs the old maxSize, which is why that is assigned last.
    if (transform.LocalScale() == maxSize)
        Resize(newSize, (newSize - maxSize).Length() / 4).OnDone([this] { reachedInitialSize = true; });
    maxSize = newSize;
}
