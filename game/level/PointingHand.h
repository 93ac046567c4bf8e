#pragma once

#include "engine/core/Component.h"

// Points at what the hero can do from where he is: the hand shows only while a way leads there.
class PointingHand : public Component {
public:
    Ref<SceneObject> hand;

    void OnStart() override;

private:
    bool IsWithinReach() const;
};
