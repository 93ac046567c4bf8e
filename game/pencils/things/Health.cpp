/*
 * Keeps hit points and a state that other code can watch. Damage is scaled by the modifiers that
 * match its attributes, then taken off, and a result below 1 leads to Killed, which tells the
 * creature and the statistics. Decay is a timed state that feeds small hits through the same path.
 * Invincible blocks both damage and knockback.
 */
#include "game/pencils/things/Health.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "game/creatures/Creature.h"
#include "game/pencils/things/StatInteractables.h"
#include "game/progress/StatManager.h"

REFLECT(Health::AttributeModifier) {
    FIELD(attribute);
    FIELD(modAmount);
}

REFLECT(Health) {
    FIELD(healthState);
    FIELD(health);
    FIELD(maxHealth);
    FIELD(modifiers);
    OVERLOAD(Hurt, void(float));
    OPERATION(SetAttributes);
    OPERATION(Knockback);
    OPERATION(Heal);
    OPERATION(SetDecay);
    OPERATION(IsWhole);
    OPERATION(WasLastDamageBy);
    OPERATION(SetModifier);
}

void Health::Hurt(float damage) { Hurt(damage, toolAttributes); }

void Health::Hurt(float damage, const std::vector<AttributeType>& attributes) {
    if (healthState.Get() == HealthState::Invincible) return;
    // Matching modifiers multiply: 10 damage with modifiers of 0.5 and 0.5 gives 2.5, and the cut
    // leaves 2. An attribute without a modifier changes nothing.
    for (AttributeType attribute : attributes)
        for (auto& modifier : modifiers)
            if (modifier.attribute == attribute) damage *= modifier.modAmount;
    health = health.Get() - int(damage);
    if (health.Get() < 1) Killed();
    // Must stay last, since the one-argument Hurt passes this very list in by reference.
    toolAttributes.clear();
}

void Health::Killed() {
    // Code that runs later in this frame still sees the old state.
    EveryFrameEnd().Once(this, [this] { healthState = HealthState::Dead; });
    if (!StatManager::Instance().Ready) return;
    if (auto creature = GetComponent<Creature>()) creature->OnKilled();
    if (auto counted = GetComponent<StatInteractables>()) counted->OnKilled();
}

void Health::Knockback(Vector3 origin, float force) {
    auto body = GetComponent<Body>();
    if (!body || healthState.Get() == HealthState::Invincible) return;
    body->AddVelocity((transform.Position() - origin).Normalized() * force);
}

// Kept between 0 and maxHealth: 8 of 10 healed by 5 gives 10.
void Health::Heal(int amount) { health = std::max(0, std::min(health.Get() + amount, maxHealth)); }

void Health::SetDecay(float amount, float time) {
    auto decays = [this] { return healthState.Get() == HealthState::Decay; };
    // Only Decay is undone, so a state set in the meantime, such as Dead, stays.
    auto recover = [=, this] {
        if (decays()) healthState = HealthState::Normal;
    };
    healthState = HealthState::Decay;
    if (time < 1) return recover();
    // A time of 3.7 gives 3 hits. They carry no attributes, so no modifier scales them.
    Interval(1).Take(int(time)).WhenCompleted(recover).Subscribe(this, [=, this] {
        if (decays() && amount > 0) Hurt(amount, {});
    });
}

// No hit is looked up here: the answer comes from the modifier table alone, and a type without an
// entry gives false.
bool Health::WasLastDamageBy(AttributeType type) const {
    auto found = std::ranges::find(modifiers, type, &AttributeModifier::attribute);
    return found != modifiers.end() && found->modAmount > 0;
}

void Health::SetModifier(AttributeType type, float value) {
    auto found = std::ranges::find(modifiers, type, &AttributeModifier::attribute);
    if (found != modifiers.end()) found->modAmount = value;
}
