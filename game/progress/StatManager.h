#pragma once

#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"

// Counts what the player does.
class StatManager : public Quenlo::Singleton<StatManager> {
public:
    virtual void OnNewDrawing(DrawingType type) = 0;
};
