#pragma once

#include "engine/core/SceneObject.h"

// The moment of joy, on the object of a collectible's animator: when that is picked up, it leaps over the
// hero's head and lets its confetti fly.
class Jubilation : public Component {
public:
    Ref<SceneObject> confetti;  // inactive until then

    void OnStart() override;

private:
    void Begin();
};
