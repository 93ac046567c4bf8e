#include "game/hero/ToolDrawing.h"

#include "game/foundation/Constants.h"

void ToolDrawing::SetDrawingType(DrawingType type) {
    drawingType = type;
    toolType = Constants::GetToolType(type);
}
