/*
 * Opens and closes the books and menus that lie over the world, and answers what is open. Pause,
 * sketchbook and missions all begin with StopWorld, which keeps a single overlay hold in book;
 * HidePauseMenu and HideHubMission put their screens away and then close that hold, which lets the
 * world go on. Taking a pencil is different: ShowingDrawing slows time, and ClosingDrawing resumes
 * it. At the start a routine looks for the canvas and then reports the screen ready. The static
 * questions answer false while there is no game screen.
 */
#include "game/appflow/GameScreen.h"

#include <algorithm>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/services/Hardware.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreenLoader.h"
#include "game/appflow/TimeController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/LoadingProgress.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/gameplay_ui/loadout/LoadoutController.h"
#include "game/hero/Player.h"
#include "game/hero/WalkTarget.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookButtonController.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"

using DialogType = DialogController::DialogType;

REFLECT(GameScreen) {
    FIELD(sketchbookUICamera);
    FIELD(errorPopup);
    FIELD(loadoutTemplate);
    FIELD(bookshelfMenu_Camera);
    FIELD(dialogController);
    FIELD(canvas);
    FIELD(particleObject);
    OPERATION(LoadSceneByDefaults);
    OVERLOAD(LoadLevel, void(std::string, bool));
    OPERATION(RestartLevel);
    OVERLOAD(LoadSceneWithLevelComplete, void(std::string));
    // The name has two static overloads. The cast picks the one that takes a scene name, since the
    // bare address would be ambiguous.
    AddOperation("StaticLoadSceneWithLevelComplete",
                 static_cast<void (*)(std::string)>(&GameScreen::StaticLoadSceneWithLevelComplete));
    OPERATION(StaticLoadSceneWithLoadingScreen);
    OPERATION(IsFurthestStage);
    OPERATION(IsClearedStage);
    OPERATION(AnyDialogsOpen);
    OPERATION(IsPauseMenuOpen);
    OPERATION(ShowPauseMenu);
    OPERATION(HidePauseMenu);
    OPERATION(ShowSketchbook);
    OPERATION(ShowSketchbookAtTab);
    OPERATION(ShowHubMission);
    OPERATION(HideHubMission);
    OPERATION(ShowBookshelfMenu);
    OPERATION(ShowDungeonEntryDialog);
    OPERATION(ShowErrorPopup);
    OPERATION(HideErrorPopup);
    OPERATION(ShowVFX);
}

void GameScreen::OnSingletonAwake() {
    Hardware::Get().runsInBackground = false;
    // The screen comes from a scene of its own, so it is hung beside the loader that brought it
    // in, under the same parent. A loader without a parent leaves it where it is.
    if (auto loader = GameScreenLoader::instance; loader && loader->object.Parent())
        object.SetParent(loader->object.Parent());
    if (sketchbookUICamera) sketchbookUICamera->object.SetActive(false);
}

void GameScreen::OnStart() {
    if (bookshelfMenu_Camera) bookshelfMenu_Camera->SetActive(false);
    StartRoutine(GetReady());
    // Both subscriptions are tied to this object. Of the service's events, those that are not
    // critical errors are dropped here and bring up no dialog.
    PlayFabWrapper::EventStream<LoggablePlayFabEvent>().Subscribe(this, [this](auto& event) {
        if (event->CriticalError()) OnUniversalPlayfabError(*event);
    });
    LoadingProgress::Instance().gaveUp.Subscribe(this, [this] { OnDisconnected(); });
}

// Waits for the end of the frame before it looks for the canvas. The screen becomes ready even if
// none is found; AssignCanvas logs that, and ShowLoadout looks again.
Routine GameScreen::GetReady() {
    co_await FrameEnd();
    AssignCanvas();
    ready = true;
    if (particleObject) particleObject->SetActive(false);
}

// Keeps a canvas that is already set. Otherwise the tagged object comes first, then the roots of
// this object's own scene, where the first root that carries a Canvas itself wins.
void GameScreen::AssignCanvas() {
    if (canvas) return;
    if (auto tagged = Find::ByTag("GameScreenCanvas")) canvas = tagged->GetComponent<Canvas>();
    for (auto& root : object.GetScene()->roots)
        if (!canvas) canvas = root->GetComponent<Canvas>();
    if (!canvas) ChannelLogger::LogChannel("info", LogSeverity::Error, "The game screen has no canvas");
}

bool GameScreen::IsCanvasInitialized(int) { return Instance() && Instance()->canvas; }

void GameScreen::WaitForCanvas(std::function<void()> action) {
    // The condition is asked again until it holds, and First lets a single match through, so the
    // action runs once and not on each later frame.
    NowAndEveryFrame().First([] { return IsCanvasInitialized(); }).Subscribe(std::move(action));
}

bool GameScreen::AnyDialogsOpen() {
    auto screen = Instance();
    // Without a dialog controller the answer is false before the missions and the bookshelf are
    // even looked at.
    if (!screen || !screen->dialogController) return false;
    if (auto missions = HubMissionMenu::Instance(); missions && missions->isHubMissionActive()) return true;
    if (screen->bookshelfMenu_Camera && screen->bookshelfMenu_Camera->IsActiveSelf()) return true;
    return screen->dialogController->AnyDialogsOpen();
}

bool GameScreen::IsPauseMenuOpen() {
    auto screen = Instance();
    if (!screen) return false;
    // On the bookshelf the sketchbook stands for the pause menu, so its visibility is the answer
    // there. Elsewhere the open PauseMenu dialog decides.
    if (Scenes::Active().name == Constants::Scene_Bookshelf_Menu) return screen->pauseMenuVisible();
    return screen->dialogController && screen->dialogController->GetOpenDialog(DialogType::PauseMenu);
}

bool GameScreen::IsBookshelfOpen() {
    return Instance() && Instance()->bookshelfMenu_Camera && Instance()->bookshelfMenu_Camera->IsActive();
}

bool GameScreen::IsSketchBookMenuOpen() { return Instance() && Instance()->pauseMenuVisible(); }

bool GameScreen::pauseMenuVisible() const {
    auto book = SketchbookMenu::Instance();
    // A book that is still closing counts as visible, so callers do not take the screen for free
    // during its closing.
    return book && (book->isSketchbookActive() || book->isSketchbookClosing());
}

// What every book begins with.
void GameScreen::StopWorld(void (GameScreen::*back)()) {
    // One member holds whichever book is open, so opening another replaces the hold. The member
    // function given as back is how the overlay closes the book; it has to be one that closes this
    // hold, or the world would stay stopped.
    book = Overlays::Open({.name = "a book is open",
                           .stopsTime = true,
                           .hidesDisplay = true,
                           .takesControl = true,
                           .back = [this, back] { (this->*back)(); }});
    if (sketchbookUICamera) sketchbookUICamera->object.SetActive(true);
}

static Ref<SketchbookButtonController> TopRightPanel() {
    auto game = GamePlayController::Instance();
    return game ? game->topRightPanelController : nullptr;
}

static void ResetTopRightPanel() {
    if (auto panel = TopRightPanel()) panel->ResetButton();
}

static bool PausesWithSettings(const std::string& scene) {
    return scene == Constants::Scene_Bookshelf_Menu || scene == Constants::Scene_PlayerHub ||
           scene == Constants::Scene_Bookshelf_Cutscene || scene == Constants::Scene_LastPage;
}

static void CloseHubMission() {
    if (auto missions = HubMissionMenu::Instance(); missions && missions->isHubMissionActive())
        missions->ToggleActive(false);
}

void GameScreen::ShowPauseMenu(bool showSketchbookButton, bool justPauseGame) {
    LOG_INFO("[BACK][TRACE] GameScreen.ShowPauseMenu called.");
    if (dialogController && dialogController->HasDialog(DialogType::LevelComplete)) return;  // it leads on
    CloseHubMission();  // or it would lie alone over the world when the pause ends
    auto game = GamePlayController::Instance();
    // Asked before StopWorld, because the hold taken there hides the display.
    bool hasDisplay = game && game->ShouldShowGameUI();  // a film has none
    StopWorld(&GameScreen::HidePauseMenu);
    if (hasDisplay && showSketchbookButton) game->ShowSketchbookButton();
    // The world is already stopped at this point. These cases get no menu on top, and the pause
    // lasts until HidePauseMenu is called.
    if (justPauseGame || SketchbookController::Visible() || !dialogController) return;

    Ref<GameScreen> self = this;
    // The dialogs keep this callback and may call it after the screen is gone, so it holds a Ref
    // and checks it.
    auto goOn = [self] {
        if (self) self->HidePauseMenu();
    };
    // These scenes show the settings in place of the pause menu. Closing them runs goOn, which
    // ends the pause in the same way.
    if (PausesWithSettings(Scenes::Active().name)) {
        dialogController->ShowSettingsDialog(goOn);
        return;
    }
    if (auto panel = TopRightPanel(); panel && panel->sketchbookButton)
        panel->sketchbookButton->HideInstant();
    // A second call while the menu is up must not stack another one.
    if (IsPauseMenuOpen()) return;
    dialogController->ShowPauseMenu(goOn);
    // Back on the menu has to end the whole pause. Hiding the dialog alone would leave the hold in
    // book and the world stopped.
    if (auto menu = dialogController->GetOpenDialog(DialogType::PauseMenu)) menu->onBackKey = goOn;
}

// Serves every way of pausing: it closes the sketchbook, the pause menu or both, whichever is
// open. The hold goes last, so the world starts again after the menus have been told to close.
void GameScreen::HidePauseMenu() {
    LOG_INFO("[BACK][TRACE] GameScreen.HidePauseMenu called.");
    PlayerData::Instance().SetDrawingSelections();
    if (sketchbookUICamera) sketchbookUICamera->object.SetActive(false);
    if (IsSketchBookMenuOpen()) SketchbookMenu::Instance()->ToggleActive(false);
    if (IsPauseMenuOpen() && dialogController) dialogController->CloseDialog(DialogType::PauseMenu);
    ResetTopRightPanel();
    book.Close();
}

void GameScreen::ShowSketchbook(bool showSketchbookButton) {
    // HidePauseMenu closes the sketchbook too, so it also serves as the way back from here.
    StopWorld(&GameScreen::HidePauseMenu);
    if (auto game = GamePlayController::Instance(); game && showSketchbookButton)
        game->ShowSketchbookButton();
    if (auto book = SketchbookMenu::Instance()) book->ToggleActive(true);
}

void GameScreen::ShowSketchbookAtTab(SketchbookDrawingType type) {
    ShowPauseMenu(true, false);
    if (auto book = SketchbookMenu::Instance()) book->SetTabActiveBySketchbookDrawingType(type);
}

void GameScreen::ShowHubMission(bool showHubMissionButton) {
    StopWorld(&GameScreen::HideHubMission);
    if (auto game = GamePlayController::Instance(); game && showHubMissionButton)
        game->ShowHubMissionButton();
    if (auto missions = HubMissionMenu::Instance()) missions->ToggleActive(true);
}

void GameScreen::HideHubMission() {
    CloseHubMission();
    ResetTopRightPanel();
    book.Close();
}

void GameScreen::ShowingDrawing() {
    constexpr float SECONDS_OF_MAGIC = 5;  // the goal covers neither the pencil nor what it does
    // Time is slowed here, not stopped by a hold as in StopWorld.
    TimeController::SlowTime("GameScreen:ShowingDrawing");
    if (auto game = GamePlayController::Instance()) {
        // The whole game UI is hidden first, then the hearts and the pencils are brought back. In
        // the other order they would be hidden with the rest.
        game->HideGameUI(false);
        if (game->heartBar) game->heartBar->ShowInstant();
        game->HideTopRightPanel(true);
        game->SetTitleAside(SECONDS_OF_MAGIC);
        if (game->pencilBar) game->pencilBar->Show();
    }
    if (auto marker = WalkTarget::instance) marker->object.SetActive(false);
    // The hero drops what he was doing, and the marker of his walk goes with it.
    if (auto hero = Player::instance) hero->CancelAction();
}

void GameScreen::ClosingDrawing() {
    auto game = GamePlayController::Instance();
    if (game) game->ShowTopRightPanel();
    // With the sketchbook active, time and the game UI stay as they are. The top right panel and
    // the pencil buttons are put back in either case.
    if (auto book = SketchbookMenu::Instance(); !book || !book->isSketchbookActive()) {
        TimeController::ResumeTime("GameScreen:ClosingDrawing");
        if (game) game->ShowGameUI();
    }
    if (game && game->pencilBar) game->pencilBar->UnSelectButtons();
}

void GameScreen::ShowBookshelfMenu() {
    if (!bookshelfMenu_Camera) return;
    if (PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1))
        AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::hub_map);
    bookshelfMenu_Camera->SetActive(true);
}

void GameScreen::ShowLoadout(std::function<void()> action) {
    if (!loadoutTemplate) return;
    auto loadout = LoadoutController::instance;
    // An existing loadout is shown again. Otherwise one is made from the template under the
    // canvas, or under any canvas that can be found when the screen has none.
    if (!loadout) {
        AssignCanvas();
        if (!canvas) canvas = Find::First<Canvas>();
        loadout = loadoutTemplate->Instantiate(canvas ? &canvas->object : nullptr)
                      ->GetComponent<LoadoutController>();
    }
    // The template gave no loadout, so the action runs at once; whoever waits for the player's
    // choice would otherwise wait for good.
    if (!loadout) {
        if (action) action();
        return;
    }
    if (action) loadout->onCompleteAction = std::move(action);
    loadout->Show();
}

int GameScreen::ShowDungeonEntryDialog() {
    if (auto dialogs = DialogController::GetInstance()) dialogs->ShowDungeonEntryDialog();
    return 0;
}

void GameScreen::SetErrorPopup(bool shown) {
    // The sketchbook menu is switched off while the popup shows and on again when it goes, so the
    // two are not active together.
    if (auto book = SketchbookMenu::Instance()) book->object.SetActive(!shown);
    if (errorPopup) errorPopup->SetActive(shown);
}

void GameScreen::ShowVFX() {
    if (particleObject) StartRoutine(HubMissionMenu::Celebrate(particleObject));
}
