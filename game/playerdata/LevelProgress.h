#pragma once

#include <memory>

#include "engine/core/Enumeration.h"

class Sprite;

// The collectibles that a level's progress counts.
ENUM(ProgressType, None, HeartCrystal, Treasure, ColorBuddy)

// What there is to find of one kind in a stage, or in a whole level when the stage is below 1.
struct LevelProgress {
    int level = 0, stage = 0;
    ProgressType type = ProgressType::None;
    std::shared_ptr<Sprite> sprite = {};
    int numberToFind = 0;

    void SetType(ProgressType kind);  // with its icon
};

// A new record with the place of the first. None unless both are there, and of one kind.
std::shared_ptr<LevelProgress> operator+(const std::shared_ptr<LevelProgress>& a,
                                         const std::shared_ptr<LevelProgress>& b);
