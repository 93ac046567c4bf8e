#pragma once

#include "engine/core/Maths.h"

// What a tap does to a drawing that has no other answer: it swings on its foot, and loses what sits loosely
// on it, such as apples or feathers. A small animal feels it as the event "Nudged".
void NudgeAlong(const Ray& ray);
void RustleAlong(const Ray& ray);  // what wind does to it
