#pragma once

#include <vector>

#include "engine/core/Component.h"

// The lava under an arena's floor. As its object rises to the floor it wells up, and its pools spread to
// their full size.
class LavaFlood : public Component {
public:
    std::vector<Ref<SceneObject>> pools;
    float depth = 10;  // so far below a pool it leaves that one dry

    void OnLateFrame() override;
};
