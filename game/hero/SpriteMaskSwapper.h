#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"

class Sprite;
class SpriteMask;

// Makes the edge of a mask boil, by giving it one picture after another.
class SpriteMaskSwapper : public Component {
public:
    Ref<SpriteMask> mask;
    std::vector<std::shared_ptr<Sprite>> spritesToMaskWith;
    float swapFrequency = 0.25f;  // seconds

    void OnStart() override;

private:
    size_t index = 0;
};
