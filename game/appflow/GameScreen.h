#pragma once

#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"

// What the player sees of a playable scene.
class GameScreen : public WaitForSingleton<GameScreen> {
public:
    static bool AnyDialogsOpen() { return Instance() && Instance()->HasOpenDialog(); }
    static bool IsPauseMenuOpen() { return Instance() && Instance()->HasOpenPauseMenu(); }

    virtual void ShowingDrawing() = 0;
    virtual void ClosingDrawing() = 0;
    virtual void ShowSketchbookAtTab(SketchbookDrawingType type) = 0;

protected:
    virtual bool HasOpenDialog() const { return false; }
    virtual bool HasOpenPauseMenu() const { return false; }
};
