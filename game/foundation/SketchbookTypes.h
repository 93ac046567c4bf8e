#pragma once

#include "engine/core/Enumeration.h"

// The sketchbook's pages, and what is done there. Names and values are stored.

ENUM(SketchbookTabType, Paused, Market, Sketches, Settings, Achievements)
ENUM(SketchbookObject, None, Sketchbook)
ENUM(DrawingActionType, Cancel, Select, Edit, Copy, Share, Delete)
ENUM(Facing, Left, Right)
