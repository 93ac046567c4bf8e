#pragma once

#include "game/level/Collectible.h"

class DrawingData;

// A drawing by somebody else, to be found in a level.
class CollectDrawing : public Collectible {
public:
    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;
    std::string catalogDrawing;  // the item id in the catalog
    std::shared_ptr<DrawingData> drawing;
};
