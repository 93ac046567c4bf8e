/*
 * Shows and hides the display during play, drawing, cutscenes and menus. Two flags, gameUIVisible
 * and drawingUIVisible, record what is meant to be seen; overlays and the scene's own settings
 * decide whether it may be, and RefreshGameUI brings the panels in line. ShowGameUI and HideGameUI
 * also give and take the hero's control, under the same key. The title goes its own way: a goal
 * that was put aside is remembered in titleComesBack and returns some time after the display. Most
 * of these methods do nothing until OnStart has set ready.
 */
#include "engine/core/Log.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/GameScreenLoader.h"
#include "game/appflow/TimeController.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/SketchbookTypes.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "game/gameplay_ui/hud/HubPanel.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/hero/Player.h"
#include "game/level/DungeonManager.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookButtonController.h"

namespace {

constexpr float TITLE_SECONDS = 7, PRIZE_TITLE_SECONDS = 3;
constexpr int DUNGEON_WARNING_SECONDS = 10;

void ShowPanels(const std::vector<Ref<HideableUI>>& panels) {
    for (auto& panel : panels)
        if (panel) panel->Show();
}

void HidePanels(const std::vector<Ref<HideableUI>>& panels) {
    for (auto& panel : panels)
        if (panel) panel->Hide();
}

}  // namespace

bool GamePlayController::IsReadyToShow() const {
    if (!ready.Get())
        ChannelLogger::LogChannel("gameplay", LogSeverity::Warning,
                                  "Game Play Controller RefreshGameUI called before ready");
    return ready.Get();
}

// Behind a book or a menu the title makes room, too; in a flight it stays.
void GamePlayController::FollowOverlays(bool hidden) {
    // Hiding is forced, so the panels go even if the display was already marked as hidden. When
    // the overlay leaves, a player who was drawing gets only the drawing controls back. Otherwise
    // the display returns, and the top right panel with it if the hero is alive.
    bool drawing = DrawingManager::IsPencilInUse();
    if (hidden) {
        if (drawing) DrawingManager::instance->HideDrawControls();
        HideGameUI(true);
        HideTopRightPanel(true);
        if (Overlays::CoverWorld()) SetTitleAside();
    } else if (drawing) {
        DrawingManager::instance->ShowDrawUI(true);  // the player draws on
    } else {
        bool alive = Player::instance && !Player::instance->IsDead;
        if (alive && ShouldShowGameUI()) ShowTopRightPanel();
        ShowGameUI();
    }
}

bool GamePlayController::ShouldShowGameUI() const {
    // Without a loader the answer is no.
    return !doNotShowGameUI && !Overlays::HideDisplay() && GameScreenLoader::instance &&
           !GameScreenLoader::instance->hideGameUI;
}

void GamePlayController::RefreshGameUI(bool totalRefresh) {
    if (!IsReadyToShow()) return;
    if (gameUIVisible)
        ShowGameUI();
    else
        HideGameUI(false);
    if (drawingUIVisible && DrawingManager::IsPencilInUse()) ShowDrawingUI();
    if (pencilBar) pencilBar->Refresh();
    if (toolBar) toolBar->Refresh();
    if (!hubPanel) return;
    hubPanel->Refresh(totalRefresh);
    // After the refresh, so that the panel ends up hidden whatever the refresh did to it.
    if (!gameUIVisible) hubPanel->Hide();
}

// Shows the display in stages, as far as things allow. If it may not be seen now, the hero still
// gets control back, but the panels and gameUIVisible stay as they are.
void GamePlayController::ShowGameUI() {
    auto hero = Player::instance;
    if (!IsReadyToShow() || !hero) return;
    if (!ShouldShowGameUI()) return hero->EnableControl(&object);
    // Set before the check of hero and data: if either is late, the flag stays, and the refresh
    // that follows their arrival shows the display.
    gameUIVisible = true;
    if (!hero->playerSpawned.Get() || !PlayerData::Exists() || !PlayerData::Instance().playerDataLoaded.Get())
        return;

    TimeController::ResumeTime("GamePlayController:ShowGameUI");
    if (toolBar && PlayerData::Instance().DoesPlayerHave(SketchbookObject::Sketchbook))
        toolBar->ShowUI(false);
    ShowSketchbookButton();
    if (pencilBar) pencilBar->ShowUI();
    ShowPanels({heartBar, hubPanel});
    ShowPanels(otherGameUI);
    hero->EnableControl(&object);
    if (sketchbookButtonController) sketchbookButtonController->Show();
    ShowDungeonUI(DungeonManager::IsInDungeon());
    if (titleComesBack)
        After(*titleComesBack).Subscribe(this, [this] {
            // Looked at again when the time is up, as the title may have been shown or hidden, or
            // the display may have gone. If several calls have started a wait, the first to show
            // the title clears the value and the others do nothing.
            if (titleComesBack && gameUIVisible) ShowTitle();
        });
}

// An unforced call stops here if the display is already marked as hidden; force runs through the
// panels regardless.
void GamePlayController::HideGameUI(bool force) {
    if (!IsReadyToShow() || (!gameUIVisible && !force)) return;
    gameUIVisible = false;
    LOG_INFO("HideGame UI !!!");
    if (toolBar) toolBar->HideUI();
    if (pencilBar) pencilBar->HideUI();
    HidePanels({hubPanel, heartBar});
    HidePanels(otherGameUI);
    if (auto hero = Player::instance) hero->DisableControl(&object);
    if (sketchbookButtonController) sketchbookButtonController->Hide(true);
    ShowDungeonUI(false);
}

void GamePlayController::DoNotShowGameUI(bool doNot) {
    // Lifting the ban shows nothing by itself. The display was marked as hidden, so a refresh
    // alone won't bring it back either; ShowGameUI does.
    doNotShowGameUI = doNot;
    if (doNot) HideGameUI(true);
}

void GamePlayController::ShowDrawingUI() {
    if (!IsReadyToShow()) return;
    drawingUIVisible = true;
    ShowPanels(drawingGameUI);
}

void GamePlayController::HideDrawingUI() {
    if (!IsReadyToShow() || !drawingUIVisible) return;
    drawingUIVisible = false;
    HidePanels(drawingGameUI);
}

// It takes effect with the next refresh.
void GamePlayController::PlayerStatus(Ref<Player> player) {
    // A hero who may not move yet changes nothing. No hero at all clears both flags, and one who
    // may move sets both; the drawing panels still wait for a pencil in use.
    if (player && !player->AllowMovement()) return;
    gameUIVisible = drawingUIVisible = bool(player);
}

void GamePlayController::PlayerReady(bool playerReady) {
    auto game = Instance();
    auto hero = Player::instance;
    // The absence of a hero is no obstacle here, but a dead one is: the death menu has put display
    // and title away.
    if (!game || (hero && hero->IsDead.Get())) return;
    game->gameUIVisible = playerReady;
    game->ShowLevelTitle();
}

void GamePlayController::ShowSketchbookButton() {
    ChannelLogger::LogChannel("sketchbookbutton", LogSeverity::Message, "ShowSketchbookButton Show");
    if (sketchbookButton) sketchbookButton->Show();
}

void GamePlayController::HideSketchbookButton() {
    ChannelLogger::LogChannel("sketchbookbutton", LogSeverity::Message, "ShowSketchbookButton Hide");
    if (sketchbookButton) sketchbookButton->Hide();
}

void GamePlayController::ShowHubMissionButton() {
    ChannelLogger::LogChannel("hubMissionButton", LogSeverity::Message, "ShowHubMissionButton Show");
}

void GamePlayController::HideHubMissionButton() {
    ChannelLogger::LogChannel("hubMissionButton", LogSeverity::Message, "ShowHubMissionButton Hide");
}

void GamePlayController::ShowTopRightPanel() {
    // A missing loader doesn't forbid this panel, unlike the display in ShouldShowGameUI.
    if (GameScreenLoader::instance && GameScreenLoader::instance->hideTopRightPanel) return;
    if (topRightPanelController && !Overlays::HideDisplay()) topRightPanelController->Show();
}

void GamePlayController::HideTopRightPanel(bool animated) {
    if (topRightPanelController) topRightPanelController->Hide(animated);
}

void GamePlayController::ShowTitle() {
    // Cleared even if an open bookshelf keeps the title away, which also ends a return that
    // ShowGameUI has scheduled.
    titleComesBack.reset();
    if (topTitlePanelHidePanel && !GameScreen::IsBookshelfOpen()) topTitlePanelHidePanel->Show();
}

void GamePlayController::HideTitle() {
    titleComesBack.reset();
    if (topTitlePanelHidePanel) topTitlePanelHidePanel->Hide();
}

void GamePlayController::SetTitleAside(float secondsLater) {
    // A title that is already hiding keeps what was settled before, so a second call can't change
    // its delay or forget its return.
    if (!topTitlePanelHidePanel || topTitlePanelHidePanel->Hiding()) return;
    HideTitle();
    // After HideTitle, which clears the value. A title that would have gone by itself doesn't come
    // back.
    if (heading.OfActiveScene().staysUp) titleComesBack = secondsLater;
}

// It hides a little above its place.
Rect GamePlayController::PlaceOfTitleAside() const {
    if (!titleComesBack || !topTitlePanelHidePanel) return {};
    auto corners = topTitlePanelHidePanel->GetComponent<Rectangle>()->Corners();
    Rect strip = Rect::FromCorners(corners[0].XY(), corners[2].XY());
    // Twice the height, to take in both the strip where it hides and its place beside it: a strip
    // at y 500 and 40 high gives 460 to 540.
    return {strip.x, strip.y - strip.height, strip.width, 2 * strip.height};
}

void GamePlayController::WriteLevelTitle() {
    if (!topTitlePanel) return;
    topTitlePanel->SetTitle(heading.OfActiveScene().Text());
}

void GamePlayController::ShowWayOn() {
    // The task is marked as done before the title is written, since the heading takes its words
    // from that.
    heading.SetTaskDone();
    StateMachine::Broadcast("TaskDone");
    WriteLevelTitle();
    if (gameUIVisible) return ShowTitle();
    // Behind a hidden display the new goal waits for its return. A delay that was already set is
    // kept; otherwise it comes at once with the display.
    titleComesBack = titleComesBack.value_or(0);
}

// Writes and shows the heading of the active scene, or hides the title if there is none. The icon
// is switched off because a versus title may have left it on. A goal stays up, other titles go
// after seven seconds.
void GamePlayController::ShowLevelTitle() {
    if (!IsReadyToShow() || !topTitlePanel) return;
    auto words = heading.OfActiveScene();
    if (words.title.empty()) return HideTitle();
    WriteLevelTitle();
    topTitlePanel->ShowVSIcon(false);
    ShowTitle();
    if (!words.staysUp) After(TITLE_SECONDS).Subscribe(this, [this] { HideTitle(); });
}

void GamePlayController::ShowVersusChallengeUpdateTitle(const std::string& stageTitle, float delay) {
    if (!IsReadyToShow() || !topTitlePanel || stageTitle.empty()) return;
    // The words are set now but shown only after the delay.
    topTitlePanel->SetTitle(stageTitle);
    topTitlePanel->ShowVSIcon(true);
    After(delay).Subscribe(this, [this] { ShowAndHideVersusChallengeUpdateTitle(); });
}

void GamePlayController::ShowAndHideVersusChallengeUpdateTitle() {
    ShowTitle();
    // The prize title stays for three seconds, and a second after it goes the level's own title
    // returns. With a delay of 2 it shows at 2, hides at 5 and makes way at 6.
    After(PRIZE_TITLE_SECONDS).Subscribe(this, [this] { HideTitle(); });
    After(PRIZE_TITLE_SECONDS + 1).Subscribe(this, [this] { ShowLevelTitle(); });
}

void GamePlayController::ShowDungeonUI(bool show) {
    if (dungeonTimer) dungeonTimer->SetActive(show);
}

void GamePlayController::SetDungeonTimer(int seconds) {
    // A time below zero counts as zero. At 11 only the plain timer changes, from 10 down the
    // warning shows as well, and at zero it stays one more second.
    seconds = std::max(seconds, 0);
    if (dungeonTimerTxt) dungeonTimerTxt->text = Format(Localization::Get("Hud/Seconds"), seconds);
    if (seconds > DUNGEON_WARNING_SECONDS) return;
    if (dungeonWarningTimer) dungeonWarningTimer->SetActive(true);
    if (dungeonWarningTimerTxt) dungeonWarningTimerTxt->text = ToText(seconds);
    if (seconds == 0) After(1).Subscribe(this, [this] { HideDungeonWarningTimer(); });
}

void GamePlayController::HideDungeonWarningTimer() {
    if (dungeonWarningTimer) dungeonWarningTimer->SetActive(false);
}

void GamePlayController::ShowSkipButton(bool show) {
    // Hiding doesn't cancel a wait that is under way; the check at its end keeps the button from
    // appearing after the cutscene.
    if (show)
        After(1).Subscribe(this, [this] {
            if (CutscenePlaying.Get()) ShowSkipButton();  // a short one is over by now
        });
    else if (skipButton)
        skipButton->SetActive(false);
}

void GamePlayController::ShowSkipButton() {
    if (skipButton) skipButton->SetActive(true);
}

void GamePlayController::OnSkipCutscene() { CutSceneCameraPath::SkipCutscene(); }
