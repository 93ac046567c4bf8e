#pragma once

#include "game/gameplay_ui/hud/HideableUI.h"

class TextController;

// The title at the top of the screen.
class TopTitlePanel : public HideableUI {
public:
    Ref<TextController> textController;
    float widest = 0;  // above 0 the panel is as wide as its words, up to this

    void OnCreate() override;
    void OnStart() override;

private:
    void FitToWords();
};
