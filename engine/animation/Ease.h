#pragma once

#include "engine/core/Enumeration.h"

// How a movement gathers and loses speed. Back and Elastic go past their ends on the way.
ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
     InQuart, OutQuart, InOutQuart, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce,
     OutBounce, InOutBounce)

// How far the movement is (0 to 1) when this share of its time has gone.
float Eased(Ease ease, float share);
