#pragma once

#include "game/foundation/Enumerations.h"

// What there is to find in a stage, or in a whole level when the stage is below 1.
struct LevelProgress {
    int level = 0, stage = 0;
    ProgressType type = ProgressType::None;
};
