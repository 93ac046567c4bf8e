#pragma once

#include <functional>

#include "game/foundation/PointerEnterSettable.h"

class Button;
class Text;

// The page that a paused level shows: where the player is, and the ways out. Each of them asks first.
class PauseMenu : public PointerEnterSettable {
public:
    static inline Ref<PauseMenu> Instance;  // the latest

    Ref<Text> levelNameTM;
    Ref<Button> quitButton, exitButton, restartButton;

    bool IsOpen() const;
    bool HandleBack();  // whether it was open
    void OpenPauseMenu();
    void ClosePauseMenu();
    void OnClick_ExitMenu();
    void OnClick_ExitGame();
    void OnClick_Restart();
    static void AskToGoHome(std::function<void()> leave);  // a stage that is left begins anew next time
    static void ExitMenu();
    static void Restart();

    void OnCreate() override { Instance = this; }
    void OnEnable() override { Instance = this; }
    void OnStart() override;
};
