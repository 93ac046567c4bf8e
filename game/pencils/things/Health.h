#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/DrawingAttributes.h"

// The hit points of what can be broken or beaten.
class Health : public Component {
public:
    using AttributeType = DrawingAttributes::AttributeType;
    CLASS_ENUM(HealthState, Invincible, Decay, Normal, Dead)
    struct AttributeModifier {
        AttributeType attribute = AttributeType::Unique;
        float modAmount = 0;  // times the damage
    };

    Value<HealthState> healthState{HealthState::Normal};  // Dead comes at the end of the frame
    Property<int> health{0};
    int maxHealth = 0;
    std::vector<AttributeModifier> modifiers;

    // Each hit is cut to a whole number. Without attributes: by those that were set for it.
    void Hurt(float damage);
    void Hurt(float damage, const std::vector<AttributeType>& attributes);
    void SetAttributes(std::vector<AttributeType> attributes) { toolAttributes = std::move(attributes); }
    void Knockback(Vector3 origin, float force);
    void Heal(int amount);
    void SetDecay(float amount, float time);  // so much in each whole second

    bool IsWhole() const { return health >= maxHealth; }
    bool WasLastDamageBy(AttributeType type) const;     // its first modifier lets damage through
    void SetModifier(AttributeType type, float value);  // only one that it has

private:
    void Killed();

    std::vector<AttributeType> toolAttributes;
};
