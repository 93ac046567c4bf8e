#pragma once

#include "engine/core/Maths.h"

// Whether the player sees water at that point. The look goes on beyond it, to so many times its distance.
bool IsSeenInWater(Vector3 point, float reach);
