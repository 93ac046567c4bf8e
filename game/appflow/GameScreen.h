#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/ui/Overlays.h"
#include "game/appflow/IReadyElement.h"
#include "game/foundation/DrawingTypes.h"
#include "game/foundation/Singleton.h"

class Camera;
class Canvas;
class DialogController;
class IBlackout;
class LoggablePlayFabEvent;
class PageInfo;
class Template;

// What lies over every scene: it leads to other scenes, opens the books and menus while the world waits,
// and tells the player when the hosted service fails. Playable scenes bring it in by a GameScreenLoader.
class GameScreen : public WaitForSingleton<GameScreen>, public IReadyElement {
public:
    Ref<Camera> sketchbookUICamera;
    Ref<SceneObject> errorPopup;
    std::shared_ptr<Template> loadoutTemplate;
    Ref<SceneObject> bookshelfMenu_Camera;  // active while the bookshelf is open
    Ref<DialogController> dialogController;
    Ref<Canvas> canvas;               // that screens are placed on
    Ref<SceneObject> particleObject;  // holds the particles of ShowVFX
    Property<bool> tryingToLoad{false};
    static inline bool IsRestart = false;
    static inline std::string Visit;  // the title of the friend's village where the hero is, or is going

    // Every change of scene leads through "Transition", which loads the target behind the loading page.
    // All its waits are in real time.
    void LoadSceneByDefaults(std::string scene);
    void LoadLevel(std::string levelName, bool showLoadout);
    void LoadLevel(int level, int stage, bool showLoadout);
    void RestartLevel(bool showLoadout);
    void LoadHub(const std::shared_ptr<PageInfo>& page);
    void LoadSceneWithLevelComplete(std::string scene);  // after the level-complete dialog
    void LoadSceneWithLevelComplete(int level, int stage);
    // These wait until there is a game screen.
    static void StaticLoadSceneWithLevelComplete(std::string scene);
    static void StaticLoadSceneWithLevelComplete(int level, int stage);
    static void StaticLoadSceneWithLoadingScreen(std::string scene);

    // The halves of a change: into the transition scene, and out of it.
    void LoadSceneWithLoadingScreenAndTransition(std::string scene);
    Routine LoadTransitionAsyncScene(bool memCleanBeforeLoad);
    void LoadSceneWithLoadingScreen(std::string scene, IBlackout* blackout, bool async);
    Routine LoadScene(std::string scene, bool async);

    static int IsFurthestStage(int level, int stage);  // 1 or 0; -1 before the player's values are there
    static bool IsClearedStage(int level, int stage);

    static bool AnyDialogsOpen();  // also the missions menu and the bookshelf
    static bool IsPauseMenuOpen();
    static bool IsSketchBookMenuOpen();
    static bool IsBookshelfOpen();
    bool pauseMenuVisible() const;  // the sketchbook is open or still closing

    void ShowPauseMenu(bool showSketchbookButton, bool justPauseGame);
    void HidePauseMenu();
    void ShowSketchbook(bool showSketchbookButton);
    void ShowSketchbookAtTab(SketchbookDrawingType type);
    void ShowHubMission(bool showHubMissionButton);
    void HideHubMission();
    void ShowingDrawing();  // the player has taken a pencil
    void ClosingDrawing();
    void ShowBookshelfMenu();
    void ShowLoadout(std::function<void()> action);
    static int ShowDungeonEntryDialog();
    void ShowErrorPopup() { SetErrorPopup(true); }
    void HideErrorPopup() { SetErrorPopup(false); }
    void ShowVFX();  // a short celebration

    static bool IsCanvasInitialized(int frames = 0);
    static void WaitForCanvas(std::function<void()> action);
    void AssignCanvas();

    void OnUniversalPlayfabError(const LoggablePlayFabEvent& event);
    void OnDisconnected();  // the start of the game hangs

    Property<bool>& Ready() override { return ready; }
    void OnStart() override;

protected:
    void OnSingletonAwake() override;

private:
    Routine GetReady();
    void StopWorld(void (GameScreen::*back)());
    void SetErrorPopup(bool shown);

    Property<bool> ready{false};
    Overlays::Hold book;     // the pause, the sketchbook or the missions
    Overlays::Hold leaving;  // the scene is about to go
};
