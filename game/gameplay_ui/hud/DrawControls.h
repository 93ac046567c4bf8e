#pragma once

#include "game/gameplay_ui/hud/HideableUI.h"

class Image;

// Undo and done, while the player draws in a level.
class DrawControls : public HideableUI {
public:
    Ref<Image> UndoImage;  // grey while there is nothing to undo
    Ref<Image> DoneImage;  // swells again and again while a drawing only waits for it

    void Complete();
    void Undo();

    void OnCreate() override;
    void OnStart() override;

private:
    void FollowDrawing();
    void RemindOfTick(bool isWaiting);

    float waited = 0;  // real time
};
