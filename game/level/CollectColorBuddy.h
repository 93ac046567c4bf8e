#pragma once

#include "game/foundation/PalloColors.h"
#include "game/level/Collectible.h"

// A new colour, to be found in a level.
class CollectColorBuddy : public Collectible {
public:
    static bool DoesPlayerHave(PalloColor color);
};
