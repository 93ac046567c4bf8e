/*
 * Holds a scene back until four elements have appeared and report ready, then records the start
 * and lets the waiting actions run. OnStart waits for each element and AddElement collects their
 * streams; once all are true, AllElementsReady sets ready, which is what WhenReadyDoThis waits
 * for. The opening goes through StartOpeningCutscene and ends in BlackoutHideThis, which keeps a
 * single action in callback until the fade is over. hasOpened makes UncoverBehindTitle give way
 * once the opening has begun.
 */
#include "game/appflow/LevelLoader.h"

#include "engine/core/Scene.h"
#include "engine/ui/AnimatedElement.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/gameplay_ui/hud/HubPanel.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"
#include "game/level/RespawnController.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/QuestTypes.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

REFLECT(LevelLoader) {
    FIELD(uiElementCanvas);
    FIELD(blackout);
    FIELD(onLevelLoaded);
    OPERATION(BlackoutShow);
    OPERATION(BlackoutShowThis);
    OVERLOAD(BlackoutHideThis, void());
    OPERATION(BlackOutFadeOutCompleted_WithCallback);
    OPERATION(BlackoutFadeOutComplete);
    OPERATION(CutscenesCompleted);
}

void LevelLoader::OnSingletonAwake() {
    if (blackout) blackout->SetActive(true);
}

template <class Element>
static Stream<bool> ReadinessOf() {
    if constexpr (std::is_same_v<Element, Player>)
        return Player::instance->Ready;
    else
        return Element::Instance()->Ready();
}

template <class Element>
void LevelLoader::Await(const char* name, float progress) {
    Element::WaitFor([=, self = Ref<LevelLoader>(this)] {
        // The element may appear when this loader is already gone. Further down, a progress of 0
        // leaves the loading bar alone.
        if (!self) return;
        LOG_INFO("LevelLoader: {0} REady!", name);
        if (auto page = LoadingDialog::Instance(); page && progress > 0) page->UpdateSlider(progress);
        // The 4 is the number of Await calls in OnStart and must change with it: at 5 nothing
        // would ever begin, at 3 the last element would not be waited for.
        self->AddElement(ReadinessOf<Element>(), 4);
    });
}

void LevelLoader::OnStart() {
    LOG_INFO("LevelLoader: Start!");
    Await<Player>("Player", 0.7f);
    Await<GameScreen>("Gamescreen", 0.8f);
    Await<GamePlayController>("GAMEPLAY Controller", 0.9f);
    Await<RespawnController>("RespawnController", 0);
}

void LevelLoader::AddElement(Stream<bool> isReady, int finalCount) {
    readyElements.push_back(isReady);
    // Only the call that reaches the count exactly sets up the wait, so AllElementsReady is not
    // subscribed twice.
    if (int(readyElements.size()) == finalCount)
        AllTrue(readyElements).OnceTrue(this, [this] { AllElementsReady(); });
}

static void RecordBeginning(const std::string& scene) {
    auto& player = PlayerData::Instance();
    if (Constants::GetActiveSceneType() == SceneType::Hub &&
        player.IsPlayerPassedLevel(Constants::Scene_Level_1x1))
        AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::hub_start);

    auto found = Constants::FindStage(scene);
    if (!found) return;
    auto [level, stage] = *found;
    // Asked before the stage is saved below, so that saving cannot change the answer.
    bool firstTime = !player.HasPlayerPlayedLevel(level, stage);
    AnalyticsManager::LevelStartedEvent(scene, firstTime);
    auto book = LevelDetails::instance;
    if (book && !book->Includes(level)) return;  // the playground is no progress
    if (firstTime) player.SaveFurthestStagePlayed(scene);
    Constants::SetCurrentAndFarthestStageReached(level, stage);
}

void LevelLoader::AllElementsReady() {
    ready = true;
    LOG_INFO("LevelLoader: All elements REady!");
    FixBrokenTutorial();
    const std::string& scene = Scenes::Active().name;
    RecordBeginning(scene);
    if (auto page = LoadingDialog::Instance()) page->Finish();
    // onLevelLoaded waits further, for the hero's controller; without a hero it is not raised from
    // here.
    if (auto hero = Player::instance; hero && hero->pc)
        hero->pc->initialized.Is(true).Subscribe(this, [this] { onLevelLoaded.Raise(); });
    if (scene == Constants::Scene_PlayerHub) VersionManager::Instance().CheckAndHandleForcedUpdate();
}

// A player who left the first level in the middle of a lesson is taught it again, or not twice.
void LevelLoader::FixBrokenTutorial() {
    constexpr int PICKAXE_CUTSCENE = 8, RESCUE_CUTSCENE = 10;
    auto furthest = PlayerTitleData::Instance().TryGetPlayerTitleData(
        PlayerTitleData::PlayerTitleData_Key_FurthestStageReached);
    // Both tests are needed: a player who has got further and replays the first level is left as
    // he is.
    if (!Constants::IsActiveScene1X1() || furthest != Constants::Scene_Level_1x1) return;
    auto& player = PlayerData::Instance();
    // The lesson was broken off: without the blueprint and the seen mark, its cutscene can come
    // again.
    if (player.IncompletedPickaxeTutorial()) {
        player.RemovePickaxeBlueprint();
        player.RemoveSeenCutscene(1, 1, PICKAXE_CUTSCENE);
    }
    // The farmer is already rescued, so the cutscene counts as seen and is not due a second time.
    if (player.GetCurrentRescueStatusFromPlayerTitleData(NPCType::Farmer))
        player.AddSeenCutscene(1, 1, RESCUE_CUTSCENE);
}

void LevelLoader::WhenReadyDoThis(std::function<void()> action) {
    if (action) ready.OnceTrue(this, std::move(action));
}

void LevelLoader::StartOpeningCutsceneWhenReady(bool setCameraToSpawn, std::function<void()> completion) {
    WhenReadyDoThis([=, this] { StartOpeningCutscene(setCameraToSpawn, completion); });
}

static Ref<CutSceneCameraPath> FindOpeningCutscene() {
    auto paths = Find::All<CutSceneCameraPath>();
    std::erase_if(paths, [](auto& path) { return !path->autoStart; });
    // With two candidates neither is played. The caller then treats the level as one without an
    // opening, so it still begins.
    if (paths.size() > 1)
        ChannelLogger::LogChannel("cutscene", LogSeverity::Error,
                                  "More than one cutscene camera path set to show at start");
    return paths.size() == 1 ? paths[0] : nullptr;
}

// The stage's title lies over all for some seconds. When it goes, the place where the stage begins is already
// there behind it, and no blank page.
void LevelLoader::UncoverBehindTitle() {
    constexpr float TITLE_COVERS_ALL = 1;
    After(TITLE_COVERS_ALL, ClockKind::Real).Subscribe(this, [this] {
        WhenReadyDoThis([this] {
            // hasOpened is asked again after each wait, because the opening may have begun
            // meanwhile and then has charge of the camera and the blackout.
            if (hasOpened || !MainCamera::instance) return;
            MainCamera::instance->ResetToSpawn();
            MainCamera::instance->lockedOnPlayer.OnceTrue(this, [this] {
                if (hasOpened) return;
                MainCamera::instance->SetFollowPlayer(false);  // the hero is not there yet
                if (auto game = GamePlayController::Instance(); game && game->hubPanel)
                    game->hubPanel->HideInstant();  // it comes with the hero
                // Goes straight to the canvas and leaves callback alone. Once the canvas is
                // hidden, a later BlackoutHideThis runs its action at once.
                if (uiElementCanvas) uiElementCanvas->Hide(true);
            });
        });
    });
}

void LevelLoader::StartOpeningCutscene(bool setCameraToSpawn, std::function<void()> completion) {
    hasOpened = true;
    auto camera = MainCamera::instance;
    if (setCameraToSpawn && camera) camera->ResetToSpawn();
    auto opening = FindOpeningCutscene();
    if (!opening) {
        HideBlackoutWhenCameraLockedOn(nullptr);
        if (completion) completion();
        return;
    }

    // Subscribed before the cutscene is set up, so that its end cannot be missed.
    if (completion) opening->onCompleted.Once(this, std::move(completion));
    opening->InitCutScene();
    auto fly = [opening] {
        if (opening) opening->TriggerFlythrough();
    };
    if (!setCameraToSpawn) return BlackoutHideThis(fly);
    auto hero = Player::instance;
    auto spawns = RespawnController::Instance();
    if (hero && spawns) hero->SetPositionByForce(spawns->GetActiveSpawnLocation());
    // The hero has been moved since the first reset, so the camera is set anew before its lock is
    // awaited.
    if (camera) camera->ResetToSpawn();
    HideBlackoutWhenCameraLockedOn(fly);
}

void LevelLoader::CutscenesCompleted() {
    if (auto game = GamePlayController::Instance()) game->InitialSpawnWithoutLevelDialog();
}

void LevelLoader::BlackoutShow() {
    if (!Instance()) return;
    Instance()->BlackoutShowThis();
    if (auto game = GamePlayController::Instance()) game->HideTopRightPanel(true);
}

void LevelLoader::BlackoutShowThis() {
    if (uiElementCanvas) uiElementCanvas->Show();
}

void LevelLoader::BlackoutHideThis(std::function<void()> action) {
    // Stored before Hide, so it is there however soon the fade ends. A second call before that
    // replaces the action, and the first one never runs.
    callback = std::move(action);
    if (!uiElementCanvas) return;
    // A blackout that is already hidden has no fade to end, so the completion is called directly.
    if (uiElementCanvas->IsVisible())
        uiElementCanvas->Hide();
    else
        BlackOutFadeOutCompleted_WithCallback();
}

void LevelLoader::HideBlackoutWhenCameraLockedOn(std::function<void()> action) {
    // Without a camera there is no lock to wait for, so the blackout goes right away.
    if (!MainCamera::instance) return BlackoutHideThis(std::move(action));
    MainCamera::instance->lockedOnPlayer.OnceTrue(this, [this, action] { BlackoutHideThis(action); });
}

void LevelLoader::BlackOutFadeOutCompleted_WithCallback() {
    // Emptied before the call, so that the action may set a new one through BlackoutHideThis, and
    // a repeated call finds nothing to run.
    if (auto action = std::exchange(callback, nullptr)) action();
}
