#pragma once

#include "game/pencils/WorldDrawing.h"

// Burns what it is drawn on. It falls to the ground, unless it is seen over a thing that asks for fire, such
// as a flower in a high pot.
class FireDrawing : public WorldDrawing {
public:
    FireDrawing() { Become(DrawingType::Fire); }

    bool CanInteractWith(const SceneObject& thing) const override;
};
