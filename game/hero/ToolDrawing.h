#pragma once

#include "game/drawing/SketchbookDrawing.h"

// A drawn tool that the hero can hold.
class ToolDrawing : public SketchbookDrawing {
public:
    void SetDrawingType(DrawingType type);
    DrawingType GetDrawingType() const { return drawingType; }
    ToolType GetToolType() const { return toolType; }

private:
    ToolType toolType = ToolType::None;
};
