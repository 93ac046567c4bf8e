#pragma once

#include "engine/core/Component.h"

class Creature;
class Player;

// A place that is the end of whoever enters it.
class KillTrigger : public Component {
public:
    // Disabled, it spares the hero, but no creature.
    void Enable() { killsHero = true; }
    void Disable() { killsHero = false; }
    static void DisableKillTrigger();  // all of them

    void KillPlayer(Player& player);
    void KillCreature(Creature& creature);

    void OnCreate() override;
    void OnStart() override;

private:
    void Entered(Collider& other);

    bool killsHero = true;
};

// Spreads a kill volume under the whole level, for whatever falls off it.
class KillVolumeLoader : public Component {
public:
    float killVolumeYPos = -10;

    void OnStart() override;
};

// Only a mark for content.
class FallingNegateVolume : public Component {};
