#pragma once

#include "engine/core/SceneObject.h"

class Player;

// Switches for trying the hero out. Each acts once and springs back.
class PlayerDebugController : public Component {
public:
    Ref<Player> player;  // else the one on its object
    bool damageTrigger = false, healTrigger = false, walkTrigger = false;
    Vector3 walkLocation;

    void OnStart() override;
    void OnFrame() override;
};
