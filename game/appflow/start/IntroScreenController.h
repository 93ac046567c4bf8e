#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "game/foundation/PointerEnterSettable.h"

class AnimatedElement;
class Button;
class InputField;
class LoadingBar;

// The title: the terms for a new player, the start button, and the bar while the player's data come.
class IntroScreenController : public PointerEnterSettable {
public:
    static inline bool ForceRestartRequired = false;  // a setting wants the program to be started anew

    Ref<LoadingBar> loadingBar;
    Ref<AnimatedElement> buttonsPanel;
    Ref<SceneObject> restartText, portraitBackground;
    Ref<Button> startGame, connectToExistingAccount, settingButton;
    Ref<InputField> playFabID;  // these are for development builds only
    Ref<Button> resetPlayer, debugResetPlayer;
    Value<bool> completed{false};

    virtual void Show();
    void Hide();
    void StartGame();
    void Quit();
    void ConnectExistingGame();
    void SetLanguage(std::string name);
    void DialogCallback();
    void EnablePortraitBackground(bool enable);

    void PlayFabInputSet(std::string value);
    void ResetPlayer();
    void DebugResetPlayerTemp();  // moves the player's files into a folder beside the data folder

    void OnStart() override;

protected:
    virtual void Init();
    virtual void Reset();

    Ref<AnimatedElement> myPanel;

private:
    void Open();
    Routine StartSequence();
    void AskForTerms();
    std::string TypedId() const;

    RoutineHandle startSequence;
};
