#pragma once

#include "game/pencils/ComboDrawing.h"

// A hot cloud, as wide as the fire that made it.
class SteamDrawing : public ComboDrawing {
public:
    SteamDrawing() { Become(DrawingType::Steam); }
    void ApplyCombinationDetails() override;
};
