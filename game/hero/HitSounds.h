#pragma once

#include <optional>

#include "game/audio/AudioConstants.h"
#include "game/foundation/DrawingTypes.h"

class Interactable;

// How a tool sounds on a thing.
struct HitSounds {
    std::optional<AudioReference> swing, hit;

    static HitSounds Of(ToolType tool, const Interactable* thing);  // the thing may be none
};
