#pragma once

#include "game/pencils/StrokeLook.h"

// Whether strokes close as far as one can see: an end of one meets another part of it, or both its ends meet
// other strokes. A child's ring seldom crosses itself.
bool EndsMeet(const std::vector<StrokeLook::Lines>& strokes, Quaternion view);
