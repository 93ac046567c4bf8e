#pragma once

#include <initializer_list>

#include "game/foundation/Constants.h"
#include "game/sketchbook/spreads/SketchbookSpread.h"

class Button;
class Text;
class TextController;

// Whose book this is and where the hero stands, with the ways to start again or go home.
class SketchbookSpreadPause : public SketchbookSpread {
public:
    Ref<Text> playerTitleText, playerTitleBottomText;
    Ref<Text> playerTitleBottomText2;  // the level and the stage
    Ref<Text> pauseWelcomeTitleText, pauseBodyText;
    Ref<Button> restartButton, settingsButton, storybookButton, quitButton;
    Ref<TextController> restartButtonTextController;

    static bool ButtonActive(std::initializer_list<SceneType> types);  // in the active scene
    void ActivateButtons(bool active);
    void Refresh() override;
    void OnClickSettingsTab() override;

    void OnStart() override;

private:
    void SetLevelAndStageName();
    bool SetRestartText();  // false outside a stage
};
