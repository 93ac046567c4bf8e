#pragma once

#include "engine/physics/ContactStreams.h"

// A volume that checkpoints listen to.
class PlayerTrigger : public ContactStreams {
public:
    Ref<Collider> collider;  // else the one on its object
    bool playerIsPresent = false;

    void OnStart() override;
};
