#pragma once

#include "engine/core/Component.h"
#include "game/foundation/Enumerations.h"

class PencilEffect;

// Whatever lives in a level. No scene has one yet.
class Creature : public Component {
public:
    CreatureID creatureID = CreatureID::None;
    CreatureType creatureType = CreatureType::None;
    bool enableActions = true;

    virtual void TakeControl() {}  // for a state machine
    virtual void ReturnControl() {}

    void Hurt(float hurtAmt);
    void Die();
    virtual void OnKilled() {}

    void OnPencilEffect(Ref<PencilEffect> effect) {}  // before the reaction
    virtual void LifeInteraction() {}
    virtual void RainInteraction() {}
    virtual void IceInteraction() {}
    virtual void FireInteraction(Ref<PencilEffect> effect) {}
    virtual void WindInteraction(Ref<PencilEffect> effect) {}
    virtual void StormInteraction() {}

    // Told by the patches that it stands in.
    bool inWater = false;
    Property<bool> InCorruptionVolume;
    void HitWater() { inWater = true; }
    void LeftWater() { inWater = false; }
    virtual void CoruptionEnterInteraction() { InCorruptionVolume = true; }
    virtual void CoruptionExitInteraction() { InCorruptionVolume = false; }
};
