#pragma once

#include "game/pencils/WorldDrawing.h"

// Burns what it is drawn on.
class FireDrawing : public WorldDrawing {
public:
    FireDrawing() { Become(DrawingType::Fire); }
};
