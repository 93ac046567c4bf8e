/*
 * Carries the game from one scene to the next in two halves. The first stops sounds and hero,
 * notes the target in NextScene::nextScene, starts the preload, and loads the transition scene
 * after a fade. The second, LoadSceneWithLoadingScreen and LoadScene, loads the target behind the
 * loading page. The ways to ask for a level, a hub or a restart lead through LoadSceneByDefaults.
 * tryingToLoad is set when a half begins its waits and cleared when that half has run through.
 */
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/loading/Preload.h"
#include "engine/machines/StateMachine.h"
#include "engine/services/Hardware.h"
#include "engine/services/HostedBackend.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LevelLoader.h"
#include "game/appflow/TransitionControl.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/audio/FMODController.h"
#include "game/audio/MusicController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/StageLand.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/hero/Player.h"
#include "game/playerdata/PageInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

// The scene's machines halt with it: one of them may be in the middle of carrying it somewhere.
static void DeactivateHero() {
    auto hero = Player::instance;
    if (!hero) return;
    hero->Deactivate();
    // Machines in other loaded scenes keep running; those of the active scene are halted, and only
    // if there is a hero.
    for (auto& machine : Find::All<StateMachine>())
        if (machine->object.GetScene() == &Scenes::Active()) machine->SetEnabled(false);
}

static void CoverScene() {
    if (auto sounds = FMODController::Instance()) sounds->TurnOffSounds();
    LevelLoader::BlackoutShow();
}

// A scene that is about to go takes no more touches: what they opened would outlive it.
static void ShieldScene() {
    if (auto shield = Resources::Load<Template>("Interface/Shield")) shield->Instantiate();
}

static void FadeOutMusic() {
    if (auto music = MusicController::Instance()) music->StopFade();
}

void GameScreen::LoadSceneByDefaults(std::string scene) {
    if (auto sounds = FMODController::Instance()) sounds->StopAllFMODSounds();
    DeactivateHero();
    Visit.clear();
    LOG_INFO("Load scene by default {0} {1}", scene, Hardware::Get().MemorySize());
    LOG_INFO("Load scene by default {0} with Transition", scene);
    LoadSceneWithLoadingScreenAndTransition(std::move(scene));
}

void GameScreen::LoadLevel(std::string levelName, bool showLoadout) {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "LoadLevel {0} {1}", levelName, showLoadout);
    // A name that belongs to a known stage goes by its numbers when the loadout is wanted, which
    // adds the event for the first travel. Any other name is loaded as it stands.
    auto stage = Constants::FindStage(levelName);
    if (showLoadout && stage) return LoadLevel(stage->level, stage->stage, true);
    LoadSceneByDefaults(std::move(levelName));
}

void GameScreen::LoadLevel(int level, int stage, bool) {
    if (level == 1 && stage == 2 && PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1))
        AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::hub_travel);
    LoadSceneByDefaults(Format(Constants::Scene_Level, level, stage));
}

void GameScreen::RestartLevel(bool showLoadout) {
    // The screen goes black at once, ahead of the waits that the change brings.
    LevelLoader::BlackoutShow();
    LoadLevel(Scenes::Active().name, showLoadout);
}

void GameScreen::LoadHub(const std::shared_ptr<PageInfo>& page) {
    auto hub = std::dynamic_pointer_cast<PlayerPageInfo>(page);
    if (!hub) return;
    LoadSceneByDefaults(hub->isRararadi ? Constants::Scene_RararadiHub : Constants::Scene_PlayerHub);
    // Must follow LoadSceneByDefaults, which clears Visit. Set earlier, the title of the village
    // would be lost.
    if (hub->friendInfo) Visit = hub->Title();
}

void GameScreen::LoadSceneWithLevelComplete(int level, int stage) {
    LoadSceneWithLevelComplete(Format(Constants::Scene_Level, level, stage));
}

void GameScreen::LoadSceneWithLevelComplete(std::string scene) {
    auto& values = PlayerTitleData::Instance();
    // Going to the first level marks the prologue as seen. The value is written when it is not yet
    // true, which spares an update on later visits.
    if (scene == Constants::Scene_Level_1x1 &&
        values.TryGetPlayerTitleData(Constants::TitleDataKey_SeenPrologue) != Constants::True)
        values.AddOrUpdatePlayerTitleData(Constants::TitleDataKey_SeenPrologue, Constants::True);
    // Nothing may kill the hero while the level-complete dialog is up.
    if (auto hero = Player::instance) hero->invincibile = true;
    if (!dialogController) return LoadSceneByDefaults(scene);
    // The scene name is copied, because the dialog answers long after this call has returned. The
    // Ref guards against a screen that is gone by then.
    dialogController->ShowLevelCompleteDialog([self = Ref<GameScreen>(this), scene] {
        if (self) self->LoadSceneByDefaults(scene);
    });
}

void GameScreen::StaticLoadSceneWithLevelComplete(std::string scene) {
    // Instance is asked inside the callback, since there may be no game screen when the wait
    // begins.
    WaitFor([scene] { Instance()->LoadSceneWithLevelComplete(scene); });
}

void GameScreen::StaticLoadSceneWithLevelComplete(int level, int stage) {
    StaticLoadSceneWithLevelComplete(Format(Constants::Scene_Level, level, stage));
}

void GameScreen::StaticLoadSceneWithLoadingScreen(std::string scene) {
    // Done at once, so the hero stands still even while the game screen is being waited for.
    DeactivateHero();
    WaitFor([scene] { Instance()->LoadSceneByDefaults(scene); });
}

// What the scene's own file does not name. The work is done during the waits of the change.
static void PreloadScene(const std::string& scene, Ref<DialogController> dialogs) {
    // The list grows with the scene. The intro gets the sketchbook's folder and, if there are
    // dialogs, their templates; other scenes add the game screen; a level adds its folders, the
    // finds and the end dialogs as well.
    std::vector<std::string> namedByCode;
    auto add = [&](std::initializer_list<std::string> paths) {
        namedByCode.insert(namedByCode.end(), paths);
    };
    add({"Enhancement/"});  // for the sketchbook
    if (dialogs) add({dialogs->loadingTemplate, dialogs->levelTemplate, StageLand::TemplateOf(scene)});
    if (scene != Constants::Scene_Intro)
        add({"scenes/GameScreen", "Prefabs/VORK2ResourceManager", "RararadiProDraws"});
    if (dialogs && scene.starts_with(Constants::Scene_Level_Prefix)) {
        add({"Prefabs/", "Shaders/", "Shaders/Pencils/", "Material/", "Sounds/"});
        add({"Hero/SpeechBubble", "Interface/Shield"});
        add({dialogs->levelCompleteTemplate, dialogs->levelCompleteSprite, dialogs->deathMenuTemplate});
        add({"ProgressTypeDefault_ColorBuddy", "ProgressTypeDefault_HeartCrystal",
             "ProgressTypeDefault_Treasure"});  // the finds, as they are counted at the end
    }
    HostedBackend::Get();  // hears of the first achievement, and reads its tables when first asked for
    Preload::Begin(scene, namedByCode);
}

void GameScreen::LoadSceneWithLoadingScreenAndTransition(std::string scene) {
    AssetBundleManager::Prepare(Constants::Scene_Transition, this, [this, scene] {
        // This runs once the bundle of the transition scene is prepared; until then nothing has
        // changed on the screen.
        tryingToLoad = true;
        leaving = Overlays::Open({.name = "the scene is about to go", .hidesDisplay = true});
        ShieldScene();
        // Has to be set before the routine starts, which gives up on an empty name.
        NextScene::nextScene = scene;
        PreloadScene(scene, dialogController);
        // Half a second here and another half in the routine make one second in all between the
        // prepared bundle and the transition scene. The clock is the real one, as game time may be
        // stopped by a book.
        After(0.5f, ClockKind::Real).Subscribe(this, [this] {
            StartRoutine(LoadTransitionAsyncScene(true));
        });
    });
}

Routine GameScreen::LoadTransitionAsyncScene(bool memCleanBeforeLoad) {
    if (NextScene::nextScene.empty()) co_return;
    CoverScene();
    if (memCleanBeforeLoad) Resources::Forget();
    FadeOutMusic();
    // Leaves the music time to fade before the scene is replaced.
    co_await RealSeconds(0.5f);
    Scenes::Load(Constants::Scene_Transition);
    AnalyticsManager::SetActiveScene(Scenes::Active().name);
    tryingToLoad = false;
}

void GameScreen::LoadSceneWithLoadingScreen(std::string scene, IBlackout*, bool async) {
    if (auto game = GamePlayController::Instance()) game->HideTopRightPanel(true);
    AssetBundleManager::Prepare(scene, this, [=, this] {
        tryingToLoad = true;
        // The scene name and the flag are copied into both callbacks, as they run after this call
        // has returned.
        After(0.25f, ClockKind::Real).Subscribe(this, [=, this] { StartRoutine(LoadScene(scene, async)); });
        AnalyticsManager::LevelLoadEvent(scene);
    });
}

static std::shared_ptr<SceneLoad> LoadAtOnce(const std::string& scene) {
    auto load = std::make_shared<SceneLoad>();
    // The exception becomes an error in the result, so LoadScene can treat both ways of loading
    // alike.
    try {
        Scenes::Load(scene);
        load->done = true;
    } catch (const Error& error) {
        load->error = error.what();
    }
    return load;
}

Routine GameScreen::LoadScene(std::string scene, bool async) {
    LOG_INFO("LoadLog: Load scene {0}", scene);
    if (scene.empty()) co_return;
    CoverScene();
    auto page = dialogController ? dialogController->ShowLoadingDialog() : nullptr;
    // Gives the cover and the loading page a moment to appear, because loading at once blocks the
    // frames that follow.
    co_await RealSeconds(0.1f);

    if (async) LOG_INFO("LoadLog: Load scene async {0}", scene);
    auto load = async ? Scenes::LoadInBackground(scene) : LoadAtOnce(scene);
    if (page) page->UpdateSlider(async ? 0.1f : 0.6f);
    FadeOutMusic();
    // A load at once is finished or failed by now and skips this loop. In the background, a
    // progress of 0.5 puts the slider at 0.5 / 1.25 = 0.4. From 0.9 on the scene counts as read,
    // and the loop ends with the slider at 0.72 without waiting for done.
    while (!load->done && !load->Failed()) {
        bool read = load->progress >= 0.9f;
        if (page) page->UpdateSlider(load->progress / 1.25f);
        LOG_INFO("LoadLog: Load scene async progress {0}{1}", load->progress, read ? " BREAK!" : "");
        if (read) break;
        co_await NextFrame();
    }
    // A scene that cannot be loaded is replaced by the intro, and the page is told to give up,
    // since the level it waits for will not come.
    if (load->Failed()) {
        LOG_ERROR("Tried to load a scene that didn't exist: {0}", load->error);
        Scenes::LoadInBackground(Constants::Scene_Intro);
        if (page) page->Abandon();
        co_return;
    }

    AnalyticsManager::SetActiveScene(scene);
    if (async) {
        if (auto game = GamePlayController::Instance()) game->RefreshGameUI(true);
        LOG_INFO("LoadLog: Load scene async progress activated");
    }
    bool isPictureBook = scene == Constants::Scene_Bookshelf_Cutscene || scene == Constants::Scene_LastPage;
    if (isPictureBook && page) {  // it has no level loader to do that
        // The page is checked again on each frame, because it may vanish while this waits.
        page->Finish();
        while (page && !page->finished) co_await NextFrame();
    }
    tryingToLoad = false;
}

int GameScreen::IsFurthestStage(int level, int stage) {
    if (!PlayerTitleData::Instance().dataLoaded) return -1;
    return PlayerData::FurthestStage() == LevelAndStage{level, stage};
}

bool GameScreen::IsClearedStage(int level, int stage) {
    // The furthest stage itself counts as cleared: if it is level 2, stage 1, then asking for 2
    // and 1 gives true.
    return PlayerData::FurthestStage() >= LevelAndStage{level, stage};
}
