#pragma once

#include "engine/core/Component.h"
#include "game/foundation/Enumerations.h"

// A drawn tool that the hero can hold.
class ToolDrawing : public Component {
public:
    void SetDrawingType(DrawingType type);
    DrawingType GetDrawingType() const { return drawingType; }
    ToolType GetToolType() const { return toolType; }

private:
    DrawingType drawingType = DrawingType::Rararadi;
    ToolType toolType = ToolType::None;
};
