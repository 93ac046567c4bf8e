#pragma once

#include <memory>

#include "engine/core/Component.h"

class DrawingData;

// One drawing in the sketchbook's grid.
class BlueprintGridEntry : public Component {
public:
    virtual void SetDrawing(std::shared_ptr<DrawingData> drawing) = 0;
    virtual void SetupDrawing(std::shared_ptr<DrawingData> drawing) = 0;
};
