#pragma once

#include <limits>

#include "engine/core/Component.h"

// A place near which the music swells: an enemy's camp, the way to a boss.
class MusicTrigger : public Component {
public:
    float TriggerRadius = 40;
    float MinimumIntensity = 0;  // at the edge
    float MaximumIntensity = 50;
    bool ScaleIntensityByDistance = true;
    Ref<SceneObject> PlayerTransform;   // else the object tagged "Player"
    float distanceRefreshRate = 0.25f;  // seconds between two looks at the hero

    bool IsInTrigger() const { return lastDistanceCalculated < TriggerRadius; }
    float CalculateTriggerIntensity() const;
    void TryAssignPlayerTransform();

    void OnStart() override;
    void OnFrame() override;

private:
    static constexpr float NO_HERO = std::numeric_limits<float>::max();

    Routine MeasureDistance();

    float lastDistanceCalculated = NO_HERO;
};
