#pragma once

#include "game/pencils/WorldDrawing.h"

// Brings plants to life.
class LeafDrawing : public WorldDrawing {};
