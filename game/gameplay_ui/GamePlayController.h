#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "game/appflow/IReadyElement.h"
#include "game/foundation/Singleton.h"
#include "game/gameplay_ui/SceneHeading.h"

class HeartBar;
class HideableUI;
class HubPanel;
class PencilBar;
class Player;
class SketchbookButton;
class SketchbookButtonController;
class Text;
class TextController;
class ToolPanel;
class TopTitlePanel;
struct ContinueState;

ENUM(LoadoutType, None, Loadout, AllPencils, AllTools, Everything)

// Leads a level from its opening to the hero's spawn, through deaths and continues, and out again; and shows
// and hides its display. There is one in every scene with a HUD.
class GamePlayController : public WaitForSingleton<GamePlayController>, public IReadyElement {
public:
    using Action = std::function<void()>;
    static constexpr float ExitDialogCloseTime = 0.15f;  // real seconds

    // Set in the scene, which may lack any of them.
    Ref<SketchbookButton> sketchbookButton;
    Ref<HeartBar> heartBar;
    Ref<PencilBar> pencilBar;
    Ref<ToolPanel> toolBar;
    Ref<SketchbookButtonController> topRightPanelController;
    Ref<TextController> topTitlePanel;
    Ref<TopTitlePanel> topTitlePanelHidePanel;
    Ref<HubPanel> hubPanel;
    std::vector<Ref<HideableUI>> otherGameUI, drawingGameUI;
    Ref<SketchbookButtonController> sketchbookButtonController;
    Ref<SceneObject> dungeonTimer, dungeonWarningTimer, skipButton;
    Ref<Text> dungeonTimerTxt, dungeonWarningTimerTxt;

    Value<bool> CutscenePlaying;

    Property<bool>& Ready() override { return ready; }
    static bool IsCutscenePlaying();
    static void OnceNoCutscenePlays(Owner owner, std::function<void()> action);
    bool IsBossLevel() const;
    void OnStart() override;

    // The opening: equipment, the level's name, the flight over it, the hero.
    void StartLevelOpeningSequence();
    void CheckForOpeningSequence();  // only the first call counts
    void StartHubOpeningSequence();
    void ShowLoadout();
    void CheckLoadout(LoadoutType loadout, Action action);
    void CheckForLoadedEquipment(Action action);
    void ReadyToSpawn();
    void ShowLevelDialog(Action callback);
    void StartCutscene(bool setCameraToSpawn, Action onComplete);
    void InitialSpawn();
    void InitialSpawnWithoutLevelDialog();

    void Continue(bool firstSpawn);
    void SpawnPlayer(bool firstSpawn, float respawnHealthMult);  // dropped during a cutscene
    void SetPlayerDead();
    void RestartStage();
    void ContinueStage();
    void ReturnToBookshelf();
    void Hints();
    void Delay(Action action, float delay);  // in real seconds

    // Saving comes first, then the sound of leaving, then the end.
    void QuitGameWaitForSound();
    static void QuitGameWithSave(bool playSound);
    static void QuitGameWithSaveAndSound();
    static void QuitGameWithSound(bool playSound);
    static void QuitGameNoSound();
    static void QuitGame();

    static void ConfirmAction(const std::string& message, Action yesAction, Action noAction);
    static void NotifyComingSoon(Action close);

    // The display as a whole. Hiding it takes the hero's control, and showing gives it back.
    bool ShouldShowGameUI() const;
    bool InDrawingMode() const { return drawingUIVisible; }
    void RefreshGameUI(bool totalRefresh);
    void ShowGameUI();
    void HideGameUI(bool force);
    void DoNotShowGameUI(bool doNot);
    void ShowDrawingUI();
    void HideDrawingUI();
    void PlayerStatus(Ref<Player> player);
    static void PlayerReady(bool playerReady);

    void ShowSketchbookButton();
    void HideSketchbookButton();
    void ShowHubMissionButton();
    void HideHubMissionButton();
    void ShowTopRightPanel();
    void HideTopRightPanel(bool animated);

    void ShowTitle();
    void HideTitle();
    // For a book, a menu or a drawing: a goal comes back with the display, or so much later.
    void SetTitleAside(float secondsLater = 0);
    Rect PlaceOfTitleAside() const;  // in pixels; empty unless it comes back
    void ShowLevelTitle();
    void WriteLevelTitle();  // again when its goal has changed
    void ShowWayOn();  // the stage's task is done: its goal says where to go, and nobody advises any more
    void ShowVersusChallengeUpdateTitle(const std::string& stageTitle, float delay);
    void ShowAndHideVersusChallengeUpdateTitle();

    void ShowDungeonUI(bool show);
    void SetDungeonTimer(int seconds);
    void HideDungeonWarningTimer();

    void ShowSkipButton(bool show);  // it comes after a second, and goes at once
    void ShowSkipButton();
    void OnSkipCutscene();

private:
    void RefreshWhenThingsAreReady();
    float RespawnHealthMult() const;
    ContinueState OfferAfterDeath() const;
    void HoldWorldBehindDeathMenu();
    void ComeBackFromDeathMenu();
    std::string DeathMenuReason() const;

    void FollowOverlays(bool hidden);
    bool IsReadyToShow() const;  // logs when it is not

    bool gameUIVisible = true;      // the display is meant to be seen, if nothing lies over it …
    bool doNotShowGameUI = false;   // … and the scene has one for now
    bool drawingUIVisible = false;  // that of the pencils
    SceneHeading heading;
    std::optional<float> titleComesBack;  // it is aside, until so many seconds after the display's return
    bool openingSequenceStarted = false;
    int continues = 0;
    Subscription deathDisposable;
    Property<bool> ready;
};
