#pragma once

#include "game/foundation/Singleton.h"
#include "game/gameplay_ui/PencilBar.h"
#include "game/gameplay_ui/SketchbookButton.h"

// Runs a level's display. There is none outside levels.
class GamePlayController : public WaitForSingleton<GamePlayController> {
public:
    Ref<PencilBar> pencilBar;
    Ref<SketchbookButton> sketchbookButton;

    virtual void ShowGameUI() = 0;
    virtual void RefreshGameUI(bool totalRefresh) = 0;
    virtual void ShowDrawingUI() = 0;
    virtual void HideDrawingUI() = 0;
    virtual void HideTitle() = 0;
    virtual void ShowVersusChallengeUpdateTitle(const std::string& name, float delay) = 0;
};
