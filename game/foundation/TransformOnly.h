#pragma once

#include "engine/core/Component.h"

// Leaves only the place of its object: what marked it for the level's maker goes when the level runs.
class TransformOnly : public Component {
public:
    void OnCreate() override;
};
