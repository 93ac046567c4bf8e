/*
 * Numbers the sounds so code can request them by name, and holds a parameter name.
 */
#pragma once

#include "engine/core/Enumeration.h"

// The game's sounds by name.
class AudioConstants {
public:
    CLASS_ENUM(AudioReference, None, CompleteDrawing = 144, DrawingNoise = 158, Erasing = 160,
               ColorPickerThicknessChanged = 355)
    static constexpr const char* AudioParameter_DrawSpeed = "DrawSpeed";
};
