#pragma once

#include "game/gameplay_ui/hud/HideableUI.h"

class TextController;

// The title at the top of the screen.
class TopTitlePanel : public HideableUI {
public:
    Ref<TextController> textController;

    void OnCreate() override;
};
