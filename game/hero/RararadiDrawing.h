#pragma once

#include "game/drawing/SketchbookDrawing.h"

// The player's hero, as drawn. It moves with its rig.
class RararadiDrawing : public SketchbookDrawing {
protected:
    void UpdateLines() override;
};
