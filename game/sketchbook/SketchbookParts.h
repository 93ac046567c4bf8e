#pragma once

#include "game/foundation/DrawingTypes.h"
#include "game/foundation/SceneParts.h"

// What the book's classes have in common.

inline bool IsHeroDrawing(DrawingType type) {
    return type == DrawingType::Rararadi || type == DrawingType::RararadiPro;
}
