#pragma once

#include "game/pencils/WorldDrawing.h"

// Brings plants to life.
class LeafDrawing : public WorldDrawing {
public:
    LeafDrawing() { Become(DrawingType::Leaf); }
};
