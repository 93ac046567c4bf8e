#pragma once

#include "game/gameplay_ui/HideableUI.h"

// Undo and complete, while the player draws in a level.
class DrawControls : public HideableUI {};
