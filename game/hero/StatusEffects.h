#pragma once

#include <array>
#include <limits>

#include "engine/audio/Audio.h"
#include "engine/core/SceneObject.h"
#include "game/hero/HeroTypes.h"

class Player;

// What lingers on the hero: burning, poison, ice, a shock, corruption, and the ground that it stands in.
// Effects of different kinds run side by side; the latest is the current one, and only that is heard.
class StatusEffects : public Component {
public:
    DamageSource Current() const { return current; }
    // Begins its effect, unless that is the current one.
    void CheckForStatusEffect(DamageSource source, bool isShot);
    void EndDamageSource(DamageSource source);
    void StopPreviousStatusEffects();  // all, without a sound

    void OnCreate() override;
    void OnStart() override;

private:
    struct Slot {
        Subscription ticks;
        Ref<SceneObject> look;
        Ref<SceneObject> holder;  // of the hero's control
    };

    Slot& SlotOf(DamageSource source) { return slots[size_t(source)]; }
    void Begin(DamageSource source);
    void Tick(DamageSource source);
    void Finish(DamageSource source);
    bool MayStepAside() const;
    void EndIfCurrent(DamageSource source);
    void SetCurrent(DamageSource source);
    void StandInCorruption(bool stands);

    Ref<Player> hero;
    std::array<Slot, size_t(DamageSource::MAX)> slots;
    DamageSource current = DamageSource::Generic;
    float heldUntil = -std::numeric_limits<float>::infinity();  // by ice or a shock; game time
    EventInstance sound;
    Ref<SceneObject> corruptionPoolLook;
};
