/*
 * Steps a mask through its list of sprites on a timer that starts with the component.
 */
#include "game/hero/SpriteMaskSwapper.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/render/Renderer.h"

REFLECT(SpriteMaskSwapper) {
    FIELD(mask);
    FIELD(spritesToMaskWith);
    FIELD(swapFrequency);
}

void SpriteMaskSwapper::OnStart() {
    auto canSwap = [this] { return mask && !spritesToMaskWith.empty(); };
    Interval(swapFrequency).TakeWhile(canSwap).Subscribe(this, [this] {
        // Stepping comes first, so picture 1 is the first one set.
        index = (index + 1) % spritesToMaskWith.size();
        mask->sprite = spritesToMaskWith[index];
    });
}
