/*
 * Scales each pool by how near the lava has come to it.
 */
#include "game/creatures/bosses/salamander/LavaFlood.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(LavaFlood) {
    FIELD(pools);
    FIELD(depth);
}

void LavaFlood::OnLateFrame() {
    constexpr float SMALLEST = 0.01f;
    for (auto& pool : pools) {
        float below = pool->transform.Position().y - transform.Position().y;
        // With a depth of 10, lava 4 below a pool gives 0.6; lava 10 below gives 0 and hides it.
        float size = std::min(1 - below / depth, 1.0f);
        if (size > SMALLEST) pool->transform.SetLocalScale({size, size, size});
        pool->SetActive(size > SMALLEST);
    }
}
