#pragma once

#include "engine/core/Component.h"

// A bar as long as a share of something: a boss's health, the way to an achievement.
class HealthBar : public Component {
public:
    Ref<SceneObject> scaleBar;

    void UpdateScale(float current, float maximum);
};
