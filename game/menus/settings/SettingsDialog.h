#pragma once

#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "game/foundation/PointerEnterSettable.h"

class Dialog;
class DialogController;
class Dropdown;
class Rectangle;
class Text;
class TosSubDialog;

// The game's settings window: a few pages in one frame. Every choice takes effect and is stored at once.
// A part that a template lacks switches off only its own feature.
class SettingsDialog : public PointerEnterSettable {
public:
    CLASS_ENUM(AudioChannel, SFX, Music)
    enum Page { RootPage = 0, CreditsPage = 2, HowToPlayPage = 3 };

    static inline Ref<SettingsDialog> Instance;  // the latest

    Ref<DialogController> dialogController;  // else that of the game screen
    Ref<Dialog> notification;                // set by whoever shows it
    Ref<Text> labelTitle, labelUserId, labelBuildVersion;
    Ref<Rectangle> dialogRect;
    std::vector<Ref<SceneObject>> SettingsPages;
    std::vector<Ref<Text>> ButtonLabels;
    Ref<SceneObject> SlashIcon;  // notifications are off
    Ref<SceneObject> CloseButton;
    Ref<Button> DebugButton;
    Ref<TosSubDialog> tosDialog;
    Ref<Button> tosOpenButton, creditsOpenButton, creditsBackButton, htpOpenButton, htpBackButton;
    std::vector<Ref<Text>> Instructions_Text;
    Ref<Text> HowToPlay_TitleText;
    Ref<Dropdown> LanguageSelection, FullScreenSelection, ResolutionSelection, ControlSchemeSelection;
    Ref<Button> supportLinkButton, replayIntroButton;
    Ref<SceneObject> resetButton, deleteAccountButton;  // only in the hub
    std::vector<Ref<SceneObject>> needPlayerData;       // not on the title, where it is not there yet

    void Init();  // fills it anew and opens the first page
    void OpenPage(int index);
    bool IsOpen() const;
    bool HandleBack();  // whether it was open
    void Close();

    void OnGameControlChanged();
    void OnLanguageChanged();
    void OnResolutionChanged();
    void OnFullScreenModeChanged();
    void OnToggleNotification();
    void OnToSLink();
    void OnSupportLink();
    void OnDebug();

    // What acts on the game as a whole. The static ones may be answered when the dialog has gone.
    void OnReplayIntroClicked();
    static void SocialConnection(int button);
    static void ExitGame();
    static void OnQuitGame();
    static void ResetGame();
    static void DeleteAccount();

    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;
    void OnFrame() override { FitFrame(); }

private:
    template <class>
    friend class TypeBuilder;

    void ShowCaptions();
    void ShowIdentity();
    void ShowScreenChoices();
    void UpdateSettingsMenu();
    void FitFrame();
    Routine CloseNextFrame();

    static void DoResetGame();
    static void PostResetGame();
    static void GoBackToTitleWithForceRestartDialog();
    static void DeleteAccountConfirm();
    static void DoDeleteAccount();
    static void DeleteAccountRetry();

    bool pushNotificationAllowed = true;
    int resolutionIndex = 0, controlModeIndex = 0, currPageIndex = RootPage;
};

// Opens the settings, wherever it lies.
class SelfContainedSettingsButton : public Component {
public:
    bool bIngame = false;  // those of a level

    void ShowSettingsUI();
};
