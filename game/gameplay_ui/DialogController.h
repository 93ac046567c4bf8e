#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "game/foundation/Message.h"

class ConnectDialog;
class DebugDialog;
class Dialog;
class LoadingDialog;
class SettingsDialog;
class Sprite;
enum class ConnectDialogPage : int;
struct ContinueState;
struct DialogRequest;

// Opens the game's dialogs, and knows which are open: at most one of a kind. It lies on the game screen.
//
//   if (auto dialogs = DialogController::GetInstance()) dialogs->ShowAlert(title, message);
//
// An `onHide` runs when the dialog has gone, or at once when it cannot be shown. That of a dialog which was
// open already never runs. Texts are given as the player reads them, not as terms.
class DialogController : public Component {
public:
    CLASS_ENUM(DialogType, LevelDialog, PopupDialog, DialogBox, DrawingAction, DrawingType, LevelComplete,
               LoadingDialog, DeathMenuDialog, ToSDialog, SettingsDialog, DrawingDeleteConfirmDialog,
               ConnectDialog, MessageOfTheDayMenuPanel, PlayerInfoMenuPanel, FriendMenuPanel, DebugDialog,
               PauseMenu = 17, TosConfirmPanel, BookshelfDialog, MissionDialog, QuitDialog, DungeonEntry,
               RewardAdPagesPanel = 24, ClaimRewardDialog, RewardedAdHealthDialog)
    using Action = std::function<void()>;
    using Choice = std::function<bool()>;  // false: refused, the dialog stays

    // What the player has answered when asked to rate the game.
    struct AppRating {
        bool rated = false, denied = false;
        int levelCompleted = 0;
    };

    // Resource paths; a scene may name others.
    std::string levelTemplate = "Interface/Dialogs/LevelTitle";
    std::string dialogBoxTemplate = "Interface/Dialogs/Box";
    std::string drawingActionTemplate = "Interface/Dialogs/DrawingAction";
    std::string drawingDeleteConfirmTemplate = "Interface/Dialogs/DrawingDeleteConfirm";
    std::string levelCompleteTemplate = "Interface/Dialogs/LevelComplete";
    std::string loadingTemplate = "Interface/Dialogs/Loading";
    std::string blackoutTemplate = "Interface/Dialogs/Blackout";
    std::string deathMenuTemplate = "Interface/Dialogs/DeathMenu";
    std::string settingsTemplate = "Interface/Dialogs/Settings";
    std::string settingsInLevelTemplate = "Interface/Dialogs/SettingsInLevel";
    std::string connectTemplate = "Interface/Dialogs/Connect";
    std::string debugTemplate = "Interface/Dialogs/Debug";
    std::string pauseMenuTemplate = "Interface/Dialogs/PauseMenu";
    std::string tosConfirmTemplate = "Interface/Dialogs/TosConfirm";
    std::string bookshelfTemplate = "Interface/Dialogs/Bookshelf";
    std::string missionTemplate = "Interface/Dialogs/Missions";
    std::string claimRewardTemplate = "Interface/Dialogs/ClaimReward";
    std::string rewardedAdHealthTemplate = "Interface/Dialogs/RewardedAdHealth";
    std::string dungeonEntryTemplate = "Interface/Dialogs/DungeonEntry";
    std::string okSprite = "Interface/Kit/Icons/Yes";
    std::string levelCompleteSprite = "Interface/Dialogs/Pictures/Rosette";

    static Ref<DialogController> GetInstance();  // none without a game screen

    // For panels that open themselves.
    static void Register(DialogType type, Ref<Dialog> dialog);
    static bool Deregister(DialogType type);  // also hides it

    void DialogOpened(DialogType type, Ref<Dialog> dialog);
    bool DialogClosed(DialogType type);
    bool CloseDialog(DialogType type);  // whether there was one to hide
    Ref<Dialog> GetOpenDialog(DialogType type) const;
    bool HasDialog(DialogType type) const;
    bool AnyDialogsOpen() const;
    void EnableListenForBackButton(bool isEnabled);

    // Dialogs with a template of their own. With `justPauseGame` one counts as open without being seen.
    Ref<ConnectDialog> ShowConnectDialog(ConnectDialogPage page, const std::string& message = {},
                                         Action onHide = {});
    void HideConnectDialog();
    Ref<LoadingDialog> ShowLoadingDialog(Action onHide = {});
    Ref<LoadingDialog> ShowLoadingDialogComingSoon(const std::string& sceneName, Action onHide = {});
    Ref<Dialog> ShowBlackout(float time = -1, Action onHide = {});  // does not count as open
    void ShowLevelDialog(Action onHide = {});
    void ShowLevelCompleteDialog(Action onHide = {});
    void ShowDeathMenuDialogBox(const std::string& title, const std::string& message,
                                const ContinueState& continueState, Choice onLevelContinue,
                                Choice onLevelRestart, Choice onLevelExit, Action onDialogShow,
                                Action onDialogHide, bool FTUEFlag);
    void ShowMissionDialog(Action onHide = {}, bool justPauseGame = false);
    void ShowPauseMenu(Action onHide = {}, bool justPauseGame = false);
    Ref<SettingsDialog> ShowSettingsDialog(Action onHide = {}, bool inGame = false,
                                           bool justPauseGame = false);
    Ref<DebugDialog> ShowDebugDialog(Ref<SettingsDialog> parentDialog, Action onHide = {});
    void ShowTosConfirmPanel(Action onHide = {});
    void ShowBookshelfDialog(Action onHide = {});
    void ShowDungeonEntryDialog(Action onHide = {});
    void ShowClaimRewardDialog(const std::string& rewardId, Action onHide = {});
    void ShowRewardedAdHealthDialog(Action onHide = {});

    // Standard boxes, shown one after another.
    Ref<Dialog> ShowDialogBox(const std::string& title, const std::string& message,
                              std::shared_ptr<Sprite> icon, std::vector<DialogButtonGroup> buttons,
                              Action onHide = {}, Action onFailure = {}, bool hideOnClick = true);
    Ref<Dialog> DoShowDialogBoxUsingStandardDialog(DialogType type, bool addToQueue, const std::string& title,
                                                   const std::string& message, std::shared_ptr<Sprite> icon,
                                                   std::vector<DialogButtonGroup> buttons, Action onHide,
                                                   Action onFailure, bool hideOnClick);
    void ShowAlert(const std::string& title, const std::string& message, Action yesAction = {});
    void ShowConfirmationBoxWithTitle(const std::string& title, const std::string& message, Action yesAction,
                                      Action noAction = {}, std::optional<Color> yesColor = {});
    // In these three the last action runs on its button, and again whenever the box goes: also after a yes.
    void ShowNotificationDialog(const std::string& title, const std::string& message, Action hideAction = {});
    void ShowConfirmDialog(const std::string& message, Action yesAction, Action noAction, bool ignoreDialogs);
    void ShowQuitDialog(Action yesAction, Action noAction, bool fromSettings);
    void ShowUnlockStageUnavailable();
    void ShowUnlockStageAvailable(Action unlockAction, const std::string& unlockLevel, int unlockCost);
    void ShowContinueDialog(const std::string& curScene);
    void ShowContinueConfirmDialog(const std::string& curScene);

    // Asking for a rating, between a completed level and what follows it.
    static AppRating GetAppRating();
    static void SetAppRating(bool rated, bool denied, int levelCompleted);
    static void ResetAppRating();
    static void SetRatingAvailable();  // after the next level that may ask
    void ShowRatingDialogStep1();
    void ShowRatingDialogStep2();
    void OpenContactDialog();
    void RateGame();
    void Later();
    void DisableRatingGame();

private:
    using OpenedHook = std::function<void(Dialog&)>;

    Ref<Dialog> Open(DialogType type, const std::string& path, DialogRequest request,
                     const OpenedHook& whenNew = {});
    Ref<Dialog> Open(DialogType type, Action onHide, const OpenedHook& whenNew = {});
    Ref<LoadingDialog> OpenLoadingDialog(const std::string& details, Action onHide);
    Action Closing(DialogType type, std::shared_ptr<Ref<Dialog>> dialog, Action onHide);
    Action WithRatingPrompt(int level, int stage, Action onHide);
    void ShowRatingBox(const char* title, const char* message, std::vector<DialogButtonGroup> buttons);
    void LeaveRating();

    std::map<DialogType, Ref<Dialog>> currentDialogs;
    Action onHideLevelComplete;  // held back while the player is asked for a rating
};
