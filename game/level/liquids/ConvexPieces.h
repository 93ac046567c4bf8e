#pragma once

#include <vector>

#include "engine/terrain/Triangulation.h"

// Cuts a flat shape at its notches. The outline may run either way round, and must not cross itself.
std::vector<Outline> ConvexPieces(Outline outline);
