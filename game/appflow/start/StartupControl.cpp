/*
 * Shows the title and picks the scene in which play begins. OnStart waits for three things
 * together: the player's data, the title data and the completed flag of the intro screen. Then a
 * player without a Rararadi drawing goes to the bookshelf cutscene, and the others to a scene
 * derived from stored values. Where a GameScreen exists, it does the loading; without one the
 * scene is loaded directly.
 */
#include "game/appflow/start/StartupControl.h"

#include "engine/core/Scene.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/appflow/start/SplashLoader.h"
#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelStateManager.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/FacebookManager.h"

REFLECT(StartupControl) {
    FIELD(loader);
    FIELD(introScreenController);
}

void StartupControl::OnCreate() { FacebookManager::CreateAndInit(); }

void StartupControl::OnStart() {
    AnalyticsManager::StaticSubFtueEvent(Constants::Analytics_FTUE_Startup_Step::startscene_shown,
                                         AnalyticsManager::Funnel::splash);
    StartRoutine(ShowTitle());
    // The stored values are read in the callback, so both sets of data must have arrived by then,
    // in whatever order the three flags turn true.
    AllTrue({PlayerData::Instance().playerDataLoaded, PlayerTitleData::Instance().dataLoaded,
             introScreenController->completed})
        .OnceTrue(this, [] { CheckForRararadi(); });
    if (auto screen = GameScreen::Instance())
        screen->tryingToLoad.OnceTrue(this, [this] { staying = false; });
    After(0.02f).Subscribe(this, [this] {
        if (loader) loader->SetEnabled(true);
    });
}

Routine StartupControl::ShowTitle() {
    // The title waits for the next frame and then for its end, so that the other components of the
    // scene have had their start before Show is called.
    co_await NextFrame();
    co_await FrameEnd();
    introScreenController->Show();
}

void StartupControl::CheckForRararadi() {
    std::shared_ptr<DrawingData> hero;
    // Only the presence of the drawing counts; the drawing itself is not used.
    if (PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, hero))
        NextScene();
    else
        IntroScene();
}

void StartupControl::IntroScene() {
    if (auto screen = GameScreen::Instance())
        return screen->LoadLevel(Constants::Scene_Bookshelf_Cutscene, false);
    Scenes::Load(Constants::Scene_Bookshelf_Cutscene);
}

static std::string Stored(std::string_view key) {
    return PlayerTitleData::Instance().TryGetPlayerTitleData(key).value_or("");
}

static std::string LastScenePlayed() {
    // The name is put in lower case just for the comparison, so Level_1x1 passes as level_1x1,
    // while the stored spelling is looked up and returned. A name of another kind, or one that is
    // no longer among the scenes, gives the hub.
    std::string scene = Stored(PlayerTitleData::PlayerTitleData_Key_CurrentScene);
    bool playable = ToLower(scene).starts_with("level_") || ToLower(scene).ends_with("hub");
    return playable && Scenes::Exists(scene) ? scene : Constants::Scene_PlayerHub;
}

// They lead into the first level, so a player who never got there sees them again.
static void ForgetHubFlythroughs() {
    for (int index : {0, 1}) {
        auto key =
            Format(Constants::TitleDataKey_SeenCutSceneFlyThrough_NoLevel, Constants::Scene_PlayerHub, index);
        // Writes just to keys that already hold something, so no new entries are made for a player
        // who has not seen the flights.
        if (!Stored(key).empty())
            PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(key, Constants::False);
    }
}

static std::string SceneToContinue() {
    std::string scene = Stored(PlayerTitleData::PlayerTitleData_Key_ContinueStage);
    // Health that was not stored counts as 30, so its absence does not keep a player out of a
    // stage.
    bool alive = PlayerTitleData::Instance().GetPlayerHealthTitleData().value_or(30) >= 1;
    SceneType type = Constants::GetSceneType(scene);
    // A stage needs at least 1 point of health, so a player who left it with 0 continues in the
    // hub. A hub fits at any health, and other kinds of scene are refused.
    bool fits = Constants::IsStage(type) ? alive : type == SceneType::Hub;
    if (!LevelStateManager::Enabled || !fits) return Constants::Scene_PlayerHub;
    LOG_INFO("[LevelStateManager] StartupControl NextScene() curScene: {0}", scene);
    return scene;
}

void StartupControl::NextScene() {
    auto screen = GameScreen::Instance();
    if (!screen) return Scenes::Load(LastScenePlayed());

    std::string prologue = Stored(Constants::TitleDataKey_SeenPrologue);
    // A player who saw the prologue but has not passed the first level goes straight there. This
    // comes before the stored stage is looked at, so it takes precedence over it.
    if (prologue == Constants::True &&
        !PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1))
        return screen->LoadLevel(Constants::Scene_Level_1x1, false);
    if (prologue.empty() || prologue == Constants::False) ForgetHubFlythroughs();
    std::string target = SceneToContinue();
    // A stage is offered in a dialog, which receives the target in place of LoadLevel. Hubs, and
    // stages where there is no dialog controller, load without a question.
    if (Constants::IsStage(Constants::GetSceneType(target)) && screen->dialogController)
        return screen->dialogController->ShowContinueDialog(target);
    screen->LoadLevel(target, false);
}
