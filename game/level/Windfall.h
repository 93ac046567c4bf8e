#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

// Whoever taps a tree shakes it: an apple tree drops apples, near or far.
class Windfall : public Component {
public:
    void OnStart() override;

private:
    void Shake(Vector2 screenPoint);
};
