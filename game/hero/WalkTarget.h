#pragma once

#include "engine/core/SceneObject.h"

// The mark on the ground that the hero walks to. Water and kill volumes feel its trigger, and end the walk.
class WalkTarget : public Component {
public:
    static inline Ref<WalkTarget> instance;

    // These do nothing in a scene without one.
    static bool IsShown();  // on a walk that was tapped, until he arrives
    static void Show(bool shown);
    static void MoveTo(Vector3 point);

    void OnCreate() override;
    void OnPhysicsStep() override;
};
