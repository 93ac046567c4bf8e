#pragma once

#include "engine/core/Component.h"

// Turns the oozes and goats that come into its trigger green; of the oozes only the large green one survives.
class CleansingTree : public Component {
public:
    void OnTriggerEnter(Collider& other) override;
};
