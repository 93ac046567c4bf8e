#pragma once

#include <map>

#include "game/pencils/WorldDrawing.h"

// What overlapping pencil drawings become together.
class ComboDrawing : public WorldDrawing {
public:
    static inline const std::map<DrawingType, std::vector<DrawingType>> combinations{
        {DrawingType::Storm, {DrawingType::Rain, DrawingType::Wind}}};

    std::vector<Ref<WorldDrawing>> drawingsInCombination;
    DrawingType comboDrawingType = DrawingType::None;

    virtual void ApplyCombinationDetails() = 0;  // takes its members' place and completes itself
};
