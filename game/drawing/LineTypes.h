#pragma once

#include "engine/core/Enumeration.h"

// How drawings are made of lines, and come apart. Names and values are stored.

ENUM(DrawingSplitMode, None, ByInteractable, LineAABB, PerLine, ByIntersection, ByDistance)
ENUM(UndoResult, UndoFailed, LineRemoved, FinalLineRemoved)
ENUM(LineMeshType, XY, XZ, XYZ)

// How a drawn line disappears.
ENUM(LineDeaths, None, Implode, Jaggy, Spin, Melt, SuckTowardsPoint, Pop)
