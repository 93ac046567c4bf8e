#pragma once

#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"

// What the player sees of a playable scene.
class GameScreen : public WaitForSingleton<GameScreen> {
public:
    virtual void ShowingDrawing() = 0;
    virtual void ClosingDrawing() = 0;
    virtual void ShowSketchbookAtTab(SketchbookDrawingType type) = 0;
};
