/*
 * Pulls a landed pickup straight towards a living, active hero within reach, adding 70 to its
 * speed per second and steering anew on each physics step.
 */
#include "game/level/collectibles/Homing.h"

#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/Pickup.h"

REFLECT(Homing) { FIELD(reach); }

void Homing::OnCreate() { pickup = GetComponent<Pickup>(); }

void Homing::OnPhysicsStep() {
    constexpr float ACCELERATION = 70;
    auto hero = Player::instance;
    if (!pickup->HasLanded()) return;
    Vector3 way = hero ? hero->transform.Position() - transform.Position() : Vector3{};
    bool drawn = hero && hero->object.IsActive() && !hero->IsDead && way.Length() < reach;
    // Velocity is written while the pull lasts and once more, as zero, when it ends; a pickup at
    // rest is left alone.
    if (!drawn && speed == 0) return;
    speed = drawn ? speed + ACCELERATION * Time::PhysicsStep() : 0;
    GetComponent<Body>()->SetVelocity(way.Normalized() * speed);
}
