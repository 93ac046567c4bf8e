#pragma once

#include "game/foundation/Singleton.h"

// Pauses the scene and lets it go on. Whoever has to stand still meanwhile listens to gamePaused.
class PauseManager : public Singleton<PauseManager> {
public:
    Property<bool> gamePaused{false};

    void PauseGame();  // also opens the sketchbook, unless something else is open
    void ContinueGame() { gamePaused = false; }

    void OnStart() override;

private:
    bool tryingToPause = false;
};
