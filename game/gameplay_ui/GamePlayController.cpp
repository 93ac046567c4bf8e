/*
 * Runs the course of a level as a chain of callbacks, each step started by the end of the one
 * before. OnStart waits for the player's data and equipment, then come the level dialog, the
 * opening cutscene and Continue, which spawns the hero once hero and camera are ready. A death
 * opens a menu that stops time and leads back to Continue, to a restart or to the hub. Quitting is
 * a chain of its own, through saving and sound. The counter of continues links the deaths: it
 * decides what the menu offers and how much health the hero returns with.
 */
#include "game/gameplay_ui/GamePlayController.h"

#include "engine/data/Localization.h"
#include "engine/services/Application.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LevelLoader.h"
#include "game/appflow/TimeController.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/backend/TitleData.h"
#include "game/creatures/CreatureManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/gameplay_ui/dialogs/DeathMenuDialog.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "game/gameplay_ui/hud/HubPanel.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/gameplay_ui/loadout/LoadoutController.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/level/DungeonManager.h"
#include "game/level/RespawnController.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookButtonController.h"

REFLECT(GamePlayController) {
    FIELD(sketchbookButton);
    FIELD(heartBar);
    FIELD(pencilBar);
    FIELD(toolBar);
    FIELD(topRightPanelController);
    FIELD(topTitlePanel);
    FIELD(topTitlePanelHidePanel);
    FIELD(hubPanel);
    FIELD(otherGameUI);
    FIELD(drawingGameUI);
    FIELD(sketchbookButtonController);
    FIELD(dungeonTimer);
    FIELD(dungeonTimerTxt);
    FIELD(dungeonWarningTimer);
    FIELD(dungeonWarningTimerTxt);
    FIELD(skipButton);
    OPERATION(IsCutscenePlaying);
    OPERATION(IsBossLevel);
    OPERATION(StartLevelOpeningSequence);
    OPERATION(CheckForOpeningSequence);
    OPERATION(StartHubOpeningSequence);
    OPERATION(ShowLoadout);
    OPERATION(ReadyToSpawn);
    OPERATION(InitialSpawn);
    OPERATION(InitialSpawnWithoutLevelDialog);
    OPERATION(Continue);
    OPERATION(SpawnPlayer);
    OPERATION(SetPlayerDead);
    OPERATION(RestartStage);
    OPERATION(ContinueStage);
    OPERATION(ReturnToBookshelf);
    OPERATION(Hints);
    OPERATION(QuitGameWaitForSound);
    OPERATION(QuitGameWithSave);
    OPERATION(QuitGameWithSaveAndSound);
    OPERATION(QuitGameWithSound);
    OPERATION(QuitGameNoSound);
    OPERATION(QuitGame);
    OPERATION(InDrawingMode);
    OPERATION(RefreshGameUI);
    OPERATION(ShowGameUI);
    OPERATION(HideGameUI);
    OPERATION(DoNotShowGameUI);
    OPERATION(ShowSketchbookButton);
    OPERATION(HideSketchbookButton);
    OPERATION(ShowTopRightPanel);
    OPERATION(HideTopRightPanel);
    OPERATION(ShowTitle);
    OPERATION(HideTitle);
    OPERATION(ShowLevelTitle);
    OPERATION(ShowWayOn);
    OPERATION(ShowDungeonUI);
    OVERLOAD(ShowSkipButton, void(bool));
    OPERATION(OnSkipCutscene);
}

static void LogFlow(LogSeverity severity, const char* line) {
    ChannelLogger::LogChannel("gameplay", severity, line);
}

static bool IsInHub() { return Constants::GetActiveSceneType() == SceneType::Hub; }

// Without a sound controller nothing counts as sounding, so a wait for the end of a sound can't
// hang on a controller that has gone.
static bool IsStillSounding(EventInstance sound) {
    auto sounds = FMODController::Instance();
    return sounds && sounds->IsPlaying(sound);
}

// Plays the sound of leaving; the stream tells when it is over.
static Stream<float> PlayExitSound(FMODController& sounds) {
    EventInstance sound;
    sounds.PlayFromAudioReference(AudioReference::ExitGame, sound);
    return EveryLateFrame().First([sound] { return !IsStillSounding(sound); });
}

bool GamePlayController::IsCutscenePlaying() { return Instance() && Instance()->CutscenePlaying.Get(); }

// Several may wait for the end of one, and the first of them may begin the next.
void GamePlayController::OnceNoCutscenePlays(Owner owner, std::function<void()> action) {
    // With no cutscene, or no controller at all, the action runs at once, inside this call.
    // Otherwise the check is made anew when the scene ends, so a scene begun by an earlier waiter
    // puts this one off again.
    if (!IsCutscenePlaying()) return action();
    Instance()->CutscenePlaying.Is(false).Once(owner, [=] { OnceNoCutscenePlays(owner, action); });
}

bool GamePlayController::IsBossLevel() const {
    return Constants::GetActiveSceneType() == SceneType::PlayableBoss;
}

// The subscriptions come before ready is set, so the combined wait in RefreshWhenThingsAreReady
// can complete on that line. A refresh that arrives earlier is turned away by IsReadyToShow. The
// opening starts after that, because its steps show and hide the display.
void GamePlayController::OnStart() {
    heading.FindVillager();
    if (Player::instance) Player::instance->Initialize();
    Player::playerNotification.Subscribe(this, [this](const Ref<Player>& hero) { PlayerStatus(hero); });
    RefreshWhenThingsAreReady();
    Localization::LanguageChanged().Skip(1).Subscribe(this, [this] { WriteLevelTitle(); });
    Overlays::HideDisplay().Skip(1).Subscribe(this, [this](bool hidden) { FollowOverlays(hidden); });
    ready = true;
    HideTopRightPanel(true);
    ShowLoadout();
    ShowSkipButton(false);
}

// Data, hero and widgets become ready in no fixed order, so each of them asks for a refresh of its
// own. ShowGameUI checks the conditions again, and the last one to arrive gets the display shown.
void GamePlayController::RefreshWhenThingsAreReady() {
    auto refresh = [this] { RefreshGameUI(false); };
    if (PlayerData::Exists())
        PlayerData::Instance().playerDataLoaded.Is(true).Subscribe(this, refresh);
    else
        LogFlow(LogSeverity::Message, "GamePlayController PlayerData instance is null at start");
    if (Player::instance)
        Player::instance->playerSpawned.Is(true).Subscribe(this, refresh);
    else
        LogFlow(LogSeverity::Message, "GamePlayController Player instance is null at start");

    if (!toolBar || !pencilBar)
        return LogFlow(LogSeverity::Error, "GamePlayController toolbar or pencil bar not set up");
    // The controller's own ready flag is among them, since RefreshGameUI does nothing without it.
    // The sketchbook button joins only if the scene has one; a missing one would otherwise block
    // the wait for good.
    std::vector<Stream<bool>> initialized{toolBar->hasInitialized, pencilBar->hasInitialized, ready};
    if (sketchbookButton) initialized.push_back(sketchbookButton->hasInitialized);
    AllTrue(initialized).OnceTrue(this, refresh);
}

void GamePlayController::StartLevelOpeningSequence() { ShowLoadout(); }

// The flag guards this entry alone: ShowLoadout neither reads nor sets it when it is called
// directly.
void GamePlayController::CheckForOpeningSequence() {
    if (openingSequenceStarted) return;
    openingSequenceStarted = true;
    ShowLoadout();
}

// Unlike ShowLoadout it doesn't wait for the player's data: the loadout is filled and ReadyToSpawn
// follows within this call.
void GamePlayController::StartHubOpeningSequence() {
    CheckLoadout(LoadoutType::Everything, [this] { ReadyToSpawn(); });
}

// Every level starts with all that the player owns.
void GamePlayController::ShowLoadout() {
    // Three waits in a row: for PlayerData to exist, for its data to be loaded, and for
    // LoadoutController to finish. Each callback is tied to this controller, so a scene that
    // closes meanwhile isn't spawned into.
    PlayerData::WaitForInstance(WhileAlive(this, [this] {
        PlayerData::Instance().playerDataLoaded.OnceTrue(
            this, [this] { CheckForLoadedEquipment([this] { ReadyToSpawn(); }); });
    }));
}

// Loadout leaves the choice to the player and hands the action to that screen. The other values go
// on at once: Everything passes both conditions and fills pencils and tools, None passes neither
// and just runs the action.
void GamePlayController::CheckLoadout(LoadoutType loadout, Action action) {
    using enum LoadoutType;
    if (loadout == Loadout) return GameScreen::Instance()->ShowLoadout(action);
    if (loadout == AllPencils || loadout == Everything) LoadoutController::SetAllPencilsInLoadout();
    if (loadout == AllTools || loadout == Everything) LoadoutController::SetAllToolsInLoadout();
    if (action) action();
}

void GamePlayController::CheckForLoadedEquipment(Action action) { LoadoutController::DoComplete(action); }

// The steps are built from the last to the first, since each needs the next as its callback: a
// stage goes through dialog, flight and spawn, the hub starts with the flight. Scenes of other
// types start neither here.
void GamePlayController::ReadyToSpawn() {
    if (auto sounds = FMODController::Instance()) sounds->TurnOnSounds();
    HideTopRightPanel(true);
    auto spawn = WhileAlive(this, [this] { InitialSpawn(); });
    auto fly = WhileAlive(this, [=, this] { StartCutscene(true, spawn); });
    SceneType type = Constants::GetActiveSceneType();
    if (Constants::IsStage(type)) ShowLevelDialog(fly);
    if (type == SceneType::Hub) fly();
}

void GamePlayController::ShowLevelDialog(Action callback) {
    auto dialogs = DialogController::GetInstance();
    // Without dialogs or a loader the callback isn't called, so the opening goes no further than
    // this.
    if (!dialogs || !LevelLoader::Instance()) return;
    dialogs->ShowLevelDialog(callback);
    LevelLoader::Instance()->UncoverBehindTitle();
}

void GamePlayController::StartCutscene(bool setCameraToSpawn, Action onComplete) {
    LevelLoader::WaitFor(WhileAlive(
        this, [=] { LevelLoader::Instance()->StartOpeningCutsceneWhenReady(setCameraToSpawn, onComplete); }));
}

void GamePlayController::InitialSpawn() { Continue(true); }

void GamePlayController::InitialSpawnWithoutLevelDialog() {
    // The hero is moved before the camera is reset, and the spawn waits until the camera has
    // locked on. The count of continues starts again from zero, and the hero gets full health.
    Player::instance->SetPositionByForce(RespawnController::Instance()->GetActiveSpawnLocation());
    MainCamera::instance->ResetToSpawn();
    MainCamera::instance->lockedOnPlayer.OnceTrue(this, [this] {
        continues = 0;
        SpawnPlayer(true, 1);
    });
}

void GamePlayController::Continue(bool firstSpawn) {
    if (auto sounds = FMODController::Instance()) {
        ChannelLogger::LogChannel("FMODController", LogSeverity::Message,
                                  "GamePlayController Continue First Spawn:{0}", firstSpawn);
        sounds->LeaveTransitionEmitterState();
    }
    if (!Player::instance) return;
    // The health share is worked out now and kept in the callback, so it belongs to this continue
    // even if the count changes before the hero appears.
    auto spawn = [this, firstSpawn, health = RespawnHealthMult()] { SpawnPlayer(firstSpawn, health); };
    ShowGameUI();
    // Two waits, one inside the other: the camera is sent to the spawn only when the hero is
    // ready, and the hero respawns only when the camera has locked on.
    Player::instance->playerReady.OnceTrue(this, [this, spawn] {
        MainCamera::instance->ResetToSpawn();
        MainCamera::instance->lockedOnPlayer.OnceTrue(this, spawn);
    });
}

// Full health goes to anyone in the hub, and to beginners, who haven't yet passed the configured
// last easy level. A name that is no valid level turns the beginner rule off. Otherwise the
// configuration is asked for the next continue: with two used up, for the third.
float GamePlayController::RespawnHealthMult() const {
    auto config = TitleData::Instance().GetGameConfig();
    const std::string& lastEasyLevel = config->unlimitedContinuesLevelMax;
    bool beginner =
        Constants::IsValidLevel(lastEasyLevel) && !PlayerData::Instance().IsPlayerPassedLevel(lastEasyLevel);
    return beginner || IsInHub() ? 1 : config->GetContinueHealthMult(continues + 1);
}

void GamePlayController::SpawnPlayer(bool firstSpawn, float respawnHealthMult) {
    if (CutscenePlaying.Get()) return;
    if (!Player::instance)
        return LogFlow(LogSeverity::Error,
                       "GamePlayController Continue tried to continue without a player instance");
    auto spawns = RespawnController::Instance();
    // The respawn waits for the spawn points, but the rest of the method does not: a dungeon game
    // is set up and started in this same call, perhaps before the hero stands there.
    spawns->Ready().OnceTrue(this, [=] {
        Player::instance->Respawn(spawns->GetActiveSpawnLocation(), firstSpawn, respawnHealthMult);
    });
    // This frame has enough to do. Later the title comes back by itself, unless a fight had hidden it.
    if (firstSpawn) EveryFrame().Once(this, [this] { ShowLevelTitle(); });
    if (!DungeonManager::IsInDungeon()) return;
    DungeonManager::Instance()->InitGame();
    DungeonManager::Instance()->StartGame();
}

// Puts display and title away, then opens the death menu with one callback for each way out. What
// happens once the menu has gone is settled in the hidden callback, not by the buttons.
void GamePlayController::SetPlayerDead() {
    auto dialogs = DialogController::GetInstance();
    if (dialogs->HasDialog(DialogController::DialogType::LevelComplete)) return;  // with its last step
    HideGameUI(false);
    SetTitleAside();
    Player::instance->RespawnHealth = 0;
    Player::instance->SaveForNextStart();
    // Wraps an action as a menu choice that reports true. If the controller is gone by then, the
    // action is skipped but the choice still counts as handled.
    auto choice = [this](Action action) -> DialogController::Choice {
        return [action = WhileAlive(this, action)] {
            action();
            return true;
        };
    };
    // Shared, because the callbacks outlive this method: the leaving buttons write it and the
    // hidden callback reads it.
    auto isLeaving = std::make_shared<bool>(false);  // by restart or exit: the hero does not come back
    auto leaveBy = [&](void (GamePlayController::*way)()) {
        return choice([this, way, isLeaving] {
            *isLeaving = true;
            (this->*way)();
        });
    };
    // The menu may close after the controller has gone, so the callback holds a reference it can
    // test and its own copy of the reason. Time must be resumed under the very reason it was
    // stopped with. When the hero comes back, that is left to ComeBackFromDeathMenu.
    auto hidden = [self = Ref<GamePlayController>(this), isLeaving, reason = DeathMenuReason()] {
        LOG_INFO("DeathMenu Hide");
        if (self && !*isLeaving) return self->ComeBackFromDeathMenu();
        TimeController::ResumeTime(reason, !Overlays::StopTime());
    };
    dialogs->ShowDeathMenuDialogBox(
        Localization::Get("Dialogs/DeathMenu_Title"), Localization::Get("Dialogs/DeathMenu_Message"),
        OfferAfterDeath(), choice([this] { continues++; }), leaveBy(&GamePlayController::RestartStage),
        leaveBy(&GamePlayController::ReturnToBookshelf),
        WhileAlive(this, [this] { HoldWorldBehindDeathMenu(); }), hidden,
        !PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1));
}

// In the hub reviving is free, heals fully and is the only way on. Elsewhere it is refused in a
// boss level unless the remote settings allow it, or when the limit is reached: with a limit of 3,
// the offer ends once three continues are used. A limit of zero or less means none. The first
// level can't be left for the hub until it has been passed once.
ContinueState GamePlayController::OfferAfterDeath() const {
    auto config = TitleData::Instance().GetGameConfig();
    bool hub = IsInHub(), ads = config->IsAdPlatform();
    bool bossForbids = IsBossLevel() && !VersionManager::Instance().RemoteSettingsBossLevelRespawn;
    bool usedUp = config->continues > 0 && continues >= config->continues;
    bool firstLevel = Constants::IsActiveScene1X1() &&
                      !PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1);
    return {.contiuneCount = continues,
            .reviveMode = !hub && (bossForbids || usedUp) ? ReviveMode::None : ReviveMode::Free,
            .useInk = !ads,
            .useAd = ads,
            .reviveFullHeal = hub,
            .blockRestartLevel = hub,
            .blockExitToHub = hub || firstLevel};
}

std::string GamePlayController::DeathMenuReason() const { return object.name + ":SetPlayerDead"; }

// Runs when the menu shows. Creatures and camera are reset out of sight behind it, and time then
// stands still until the reason is lifted.
void GamePlayController::HoldWorldBehindDeathMenu() {
    LOG_INFO("DeathMenu Show");
    CutSceneCameraPath::StopCurrentCutSceneCameraPath();
    if (auto creatures = CreatureManager::Instance()) creatures->ResetCreatures();
    MainCamera::instance->ResetToSpawn();
    TimeController::StopTime(DeathMenuReason());
}

void GamePlayController::ComeBackFromDeathMenu() {
    Continue(false);
    // Time stays stopped until the camera is on the hero, so nothing moves during the way back.
    // The subscription is kept so that RestartStage can drop it.
    deathDisposable = MainCamera::instance->lockedOnPlayer.OnceTrue(
        this, [this] { TimeController::ResumeTime(DeathMenuReason(), !Overlays::StopTime()); });
}

void GamePlayController::RestartStage() {
    // A return still waiting for the camera must not resume time in a level that is being
    // restarted.
    deathDisposable.Dispose();
    ContinueStage();
}

void GamePlayController::ContinueStage() {
    if (Player::instance) Player::instance->ResetMaxHealth();
    // The dungeon notes its area before the restart is asked for.
    if (auto dungeon = DungeonManager::Instance()) dungeon->KeepAreaForRestart();
    GameScreen::Instance()->RestartLevel(false);
}

void GamePlayController::ReturnToBookshelf() {
    AnalyticsManager::LevelQuitEvent();
    GameScreen::Instance()->LoadSceneByDefaults(Constants::Scene_PlayerHub);
}

void GamePlayController::Hints() {
    LogFlow(LogSeverity::Message, "Hints Pressed, no functionality yet implemented.");
    Continue(false);
}

void GamePlayController::Delay(Action action, float delay) {
    // Real seconds go on while game time is stopped, as it is behind the death menu.
    StartRoutine(AfterWait(RealSeconds(delay), std::move(action)));
}

void GamePlayController::QuitGameWaitForSound() {
    auto sounds = FMODController::Instance();
    if (!sounds) return QuitGameWithSave(false);
    // This wait belongs to the controller and ends with it; the later steps of quitting are static
    // and have no owner, so they go on without it.
    PlayExitSound(*sounds).Subscribe(this, [] { QuitGameWithSaveAndSound(); });
}

void GamePlayController::QuitGameWithSave(bool playSound) {
    LogFlow(LogSeverity::Warning, "Starting a Quit Subscription");
    // Subscribed before the save is started, so that an early finish isn't missed. If no save was
    // started there will be no event to wait for: the subscription is dropped, lest a later save
    // quit the game again, and quitting goes on directly.
    auto saved = PlayFabWrapper::EventStream<TitleDataUpdateFinishedEvent>().Once({}, [playSound] {
        LogFlow(LogSeverity::Warning, "Quit from Subscription");
        QuitGameWithSound(playSound);
    });
    if (PlayerTitleData::Instance().ForceSavePlayerTitleData()) return;
    saved.Dispose();
    QuitGameWithSound(playSound);
}

void GamePlayController::QuitGameWithSaveAndSound() { QuitGameWithSave(true); }

void GamePlayController::QuitGameWithSound(bool playSound) {
    auto sounds = FMODController::Instance();
    if (!playSound || !sounds) return QuitGameNoSound();
    PlayExitSound(*sounds).Subscribe([] { QuitGameNoSound(); });
}

void GamePlayController::QuitGameNoSound() {
    // Counted in real time, so a stopped game still closes.
    After(ExitDialogCloseTime, ClockKind::Real).Subscribe([] { QuitGame(); });
}

void GamePlayController::QuitGame() {
    AnalyticsManager::LevelQuitEvent();
    // The flush follows the quit event so that it is sent along with the rest before the
    // application ends.
    AnalyticsManager::Flush();
    Application::Quit();
}

void GamePlayController::ConfirmAction(const std::string& message, Action yesAction, Action noAction) {
    // Without dialogs nothing is asked, and neither action runs.
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowConfirmDialog(message, yesAction, noAction, false);
}

void GamePlayController::NotifyComingSoon(Action close) {
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowNotificationDialog(Localization::Get("Dialogs/ComingSoon_Title"),
                                        Localization::Get("Dialogs/ComingSoon_Message"), close);
}
