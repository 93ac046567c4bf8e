#pragma once

#include "engine/core/Component.h"

class Pickup;

// Lets a pickup that has landed fly to a hero who comes near, ever faster.
class Homing : public Component {
public:
    float reach = 14;

    void OnCreate() override;
    void OnPhysicsStep() override;

private:
    Ref<Pickup> pickup;
    float speed = 0;
};
