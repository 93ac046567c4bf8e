#pragma once

#include <optional>

#include "engine/core/Maths.h"

// What a tap does to a drawing that has no other answer: it swings on its foot, and loses what sits loosely
// on it, such as apples or feathers. A small animal feels it as the event "Nudged".
void NudgeAlong(const Ray& ray);
void RustleAlong(const Ray& ray);  // what wind does to it

// Of a drawing that sheds something and bars no way, such as a hen: nobody wants to stand in that.
std::optional<Vector3> FootOfAnimalAlong(const Ray& ray, float distance);
