#pragma once

#include "game/pencils/WorldDrawing.h"

// Freezes water and things.
class IceDrawing : public WorldDrawing {
public:
    IceDrawing() { Become(DrawingType::Ice); }
};
