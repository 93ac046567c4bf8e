#pragma once

#include "engine/core/Component.h"

// Draws its object's material earlier or later than the material says.
class RenderQueueOffset : public Component {
public:
    int offset = 0;

    void OnStart() override;
};
