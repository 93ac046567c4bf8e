/*
 * Runs the level scene Level_9x1 and checks how camera flights, tutorials, the back key, music and
 * speech bubbles get along with the hero's arrival and departure. The fixture loads the scene, and
 * Make() builds a one-point path that reports to the shared counter `completions`. Most tests
 * first wait in Spawns() until the hero stands under the player's control, and then trigger a path
 * and let the loop run for a measured time. The lengths of those runs are tuned to the flight, so
 * a change to its speed or to the stay of half a second shifts what they see.
 */
#include "engine/machines/StateMachine.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "game/appflow/LevelLoader.h"
#include "game/appflow/TutorialController.h"
#include "game/appflow/TutorialLoader.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/appflow/cutscenes/HubCameraPath.h"
#include "game/audio/MusicController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/SpeechBubble.h"
#include "tests/game/appflow/RunningGame.h"

struct CutsceneTest : RunningGame {
    // Counts the completions of all paths that Make() built in a test. A path that is triggered
    // but has already been seen adds to it too, so it can be higher than the number of flights.
    int completions = 0;

    CutsceneTest() { Scenes::Load("Level_9x1"); }

    // Builds a path from the template `kind` with a single point at `sight`, without starting it.
    // The identity 9, 1, 7 goes into the key under which the flight is remembered, so two paths
    // made in one test share that memory until a test changes the index.
    Ref<CutSceneCameraPath> Make(const char* kind, Vector3 sight) {
        auto path = Resources::Load<Template>(kind)->Instantiate()->GetComponent<CutSceneCameraPath>();
        path->level = 9, path->stage = 1, path->index = 7;
        path->flythroughPoints = std::vector<CameraPathPoint>(1);
        // This reference stays good because the vector already has its one element and is not
        // resized afterwards.
        auto& point = path->flythroughPoints[0];
        point.flythroughPoint = SceneObject::Create();
        point.flythroughPoint->transform.SetPosition(sight);
        point.flyStayTime = 0.5f;
        // The handler runs long after Make() has returned, hence the copy of `sight`. It expects
        // the camera's position plus its relational offset to lie within 0.1 of the sight. A
        // flight that never reaches its point would not fail here, so the tests count completions
        // as well.
        point.onReachingPoint.Subscribe([sight] {
            auto camera = MainCamera::instance;
            EXPECT_LT((camera->transform.Position() + camera->worldRelationalPosition - sight).Length(),
                      0.1f);
        });
        path->onCompleted.Subscribe([this] { completions++; });
        return path;
    }
    // Asks for the instance first because there may be no hero, for example while a scene changes.
    static bool InControl() { return Player::instance && Player::instance->playerInControl; }
    static bool Flying() { return GamePlayController::IsCutscenePlaying(); }
    // Waits up to the 20 seconds that RunUntil() grants by default, and gives false when the hero
    // has not come by then. After a flight it also serves to wait for its end, since control is
    // withheld while the camera flies.
    bool Spawns() {
        return RunUntil([] { return InControl() && Player::instance->playerSpawned; }) >= 0;
    }
};

TEST_F(CutsceneTest, TheHeroComesAfterTheOpeningFlight) {
    Make("Cutscenes/Opening", {30, 0, 30});
    // Nothing here calls TriggerFlythrough(): the opening path has to set off by itself, before
    // the hero has spawned.
    ASSERT_GE(RunUntil(Flying), 0);
    EXPECT_FALSE(LevelLoader::Instance()->uiElementCanvas->IsVisible());
    EXPECT_FALSE(Player::instance->playerSpawned);
    EXPECT_TRUE(Spawns());
    EXPECT_EQ(completions, 1);
}

TEST_F(CutsceneTest, OneIsSeenOnceAndTutorialsWaitForItsEnd) {
    ASSERT_TRUE(Spawns());
    auto path = Make("Cutscenes/Flythrough", {30, 0, 30});
    path->TriggerFlythrough();
    auto sign = SceneObject::Create()->AddComponent<TutorialLoader>();
    sign->tutorialTemplate = Resources::Load<Template>("Interface/Tutorials/Walking");
    // After 2.3 seconds the flight is still on its way, and the tutorial sign made during it has
    // to hold back. One second later, at 3.3, the flight is over and the tutorial may open.
    Run(2.3f);
    EXPECT_TRUE(Flying() && Player::instance->CutSceneInvincible);
    EXPECT_FALSE(InControl() || TutorialController::AnyTutorialsOpen());
    Run(1);
    EXPECT_TRUE(TutorialController::AnyTutorialsOpen());
    // The key is put together from level, stage and index: 9, 1 and 7 give 9x1_7.
    EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("SeenCutSceneFlyThrough_9x1_7"), "True");
    // The open tutorial has to go before the wait below, which needs the hero under control again.
    TutorialController::Instance()->Close();
    ASSERT_TRUE(Spawns());

    // A path that was seen completes without flying, so whoever waits for onCompleted is still
    // served: the count goes from 1 to 2.
    path->TriggerFlythrough();
    EXPECT_FALSE(Flying());
    EXPECT_EQ(completions, 2);
}

TEST_F(CutsceneTest, OneThatAlwaysShowsFliesTheSameWayEachTime) {
    ASSERT_TRUE(Spawns());
    auto path = Make("Cutscenes/Flythrough", {30, 0, 30});
    path->alwaysShow = true;
    // With loadState false, the flights of the first two rounds do not stand in the way of the
    // next one. The third round is the first to heed the memory and still flies. The call after
    // the loop then finds the path seen and completes at once, which makes three flights and four
    // completions.
    for (bool remembered : {false, false, true}) {
        path->loadState = remembered;
        path->TriggerFlythrough();
        EXPECT_TRUE(Flying());
        ASSERT_TRUE(Spawns());
    }
    path->TriggerFlythrough();
    EXPECT_FALSE(Flying());
    EXPECT_EQ(completions, 4);
}

TEST_F(CutsceneTest, SeveralFlyOneAfterAnotherAndEachCanBeSkipped) {
    ASSERT_TRUE(Spawns());
    std::vector<Ref<CutSceneCameraPath>> paths;
    for (float x : {30, 60, -30, 10}) {
        paths.push_back(Make("Cutscenes/Flythrough", {x, 0, 30}));
        // Replaces the index 7 from Make() by 1 to 4, so that the paths are remembered separately.
        paths.back()->index = int(paths.size());
    }
    // The fourth path counts as seen before it is triggered, so the queue also has to cope with
    // one that does not fly.
    paths.back()->SeenCutscene();
    Run(0.1f);
    // All four are triggered in the same frame and have to line up. The count is still 0 after two
    // seconds, so even the seen path does not complete ahead of those before it.
    for (auto& path : paths) path->TriggerFlythrough();
    SceneObject::Create()->AddComponent<TutorialLoader>()->tutorialTemplate =
        Resources::Load<Template>("Interface/Tutorials/Walking");
    Run(2);
    EXPECT_EQ(completions, 0);
    Run(2);
    EXPECT_EQ(completions, 1);
    EXPECT_FALSE(TutorialController::AnyTutorialsOpen());
    // One flight is over and the second is under way when Skip is clicked. The tutorial may open
    // only when the whole queue is empty: 1 completion before the click and 3 after it make 4.
    Click("Skip");
    ASSERT_GE(RunUntil(&TutorialController::AnyTutorialsOpen), 0);
    EXPECT_EQ(completions, 4);
    for (auto& path : paths) EXPECT_TRUE(path->CutsceneHasPlayed());
}

TEST_F(CutsceneTest, OneThatIsStoppedStaysUnseen) {
    ASSERT_TRUE(Spawns());
    auto path = Make("Cutscenes/Flythrough", {30, 0, 30});
    path->TriggerFlythrough();
    Run(0.5f);
    CutSceneCameraPath::StopCurrentCutSceneCameraPath();
    EXPECT_TRUE(Spawns());
    // Long enough for the flight to have ended had it gone on, so a late completion would show up
    // in the count.
    Run(3);
    EXPECT_TRUE(Sight::Named("Skip").empty()) << "there is nothing to skip any more";
    EXPECT_EQ(completions, 0);
    EXPECT_FALSE(path->CutsceneHasPlayed());
}

TEST_F(CutsceneTest, TheCameraTurnsToASightAndBackToTheHero) {
    ASSERT_TRUE(Spawns());
    // A reference, so that Forward() and Position() below read the camera as it is at that moment,
    // while `usual` keeps the direction from before the flight.
    Transform& camera = MainCamera::instance->camera->transform;
    Vector3 usual = camera.Forward(), sight{80, 0, -40};
    auto path = Make("Cutscenes/Flythrough", {30, 0, 30});
    auto& point = path->flythroughPoints[0];
    // With a lookAtPoint the camera flies to one place and faces another. The expected direction
    // is the normalized way from the camera's present position to the sight.
    point.lookAtPoint = SceneObject::Create();
    point.lookAtPoint->transform.SetPosition(sight);
    path->TriggerFlythrough();
    // At 2.46 seconds the camera has turned fully to the sight, and at 2.86 it has to face its old
    // way again. Both moments leave little room, so they must follow a change in the flight's
    // timing.
    Run(2.46f);
    EXPECT_LT(Distance(camera.Forward(), (sight - camera.Position()).Normalized()), 0.02f);
    Run(0.4f);
    EXPECT_LT(Distance(camera.Forward(), usual), 0.02f);
}

TEST_F(CutsceneTest, AnAnimatedOneShowsItsStageUntilItIsSkipped) {
    ASSERT_TRUE(Spawns());
    auto path = Make("Cutscenes/Flythrough", {});
    path->useAnimation = true;
    // The stage is a child of the path's object and starts hidden, so that its being active later
    // is the work of the path.
    auto stage = SceneObject::Create("Stage", &path->object);
    stage->SetActive(false);
    Run(0.1f);
    path->TriggerFlythrough();
    // Five seconds outlast the flight of a path without animation, yet this one is still playing:
    // here it is the click on Skip that ends it.
    Run(5);
    EXPECT_TRUE(Flying() && stage->IsActive());
    Click("Skip");
    ASSERT_TRUE(Spawns());
    EXPECT_FALSE(stage->IsActive());
    EXPECT_TRUE(Camera::Main());
    EXPECT_EQ(completions, 1);
}

TEST_F(CutsceneTest, TheTourOfTheVillageFliesOnceAndGivesTheCameraBack) {
    // Two tours are made one after the other. The first has to start within 8 seconds. For the
    // second, RunUntil() has to give -1, because the first has been remembered.
    for (bool first : {true, false}) {
        auto tour = SceneObject::Create()->AddComponent<HubCameraPath>();
        tour->flythroughPoints = std::vector<CameraPathPoint>(1);
        tour->flythroughPoints[0].flythroughPoint = SceneObject::Create();
        EXPECT_EQ(RunUntil(Flying, 8) >= 0, first);
        ASSERT_TRUE(Spawns());
        Run(3);
        EXPECT_TRUE(MainCamera::instance->lockedOnPlayer);
        Vector3 hero = Camera::Main()->WorldToViewport(Player::instance->transform.Position());
        // The hero has to be near the middle of the view. Its own z is used for the expected
        // point, so that the depth cancels out and the distance is measured on the screen alone.
        EXPECT_LT(Distance(hero, {0.5f, 0.5f, hero.z}), 0.3f);
    }
}

TEST_F(CutsceneTest, TheBackKeyClosesATutorial) {
    ASSERT_TRUE(Spawns());
    TutorialController::ShowTutorialOnGameScreen(Resources::Load<Template>("Interface/Tutorials/Walking"));
    Run(1);
    ASSERT_TRUE(TutorialController::AnyTutorialsOpen());
    Key("Escape");
    Run(1);
    // One press must close the tutorial and go no further, or the pause menu would open behind it
    // and hold the time at 0.
    EXPECT_FALSE(TutorialController::AnyTutorialsOpen() || GameScreen::IsPauseMenuOpen());
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(CutsceneTest, AWindowThatIsResizedLeavesAFlightOnItsWay) {
    ASSERT_TRUE(Spawns());
    auto camera = MainCamera::instance;
    // Unlocked from the hero and 80 units away, the camera stands as it would during a flight. If
    // the resize put it back on the hero, the exact comparison below would fail.
    camera->DisableLockedOnPlayer();
    camera->transform.Translate({80, 0, 0});
    Vector3 place = camera->transform.Position();
    Window::SetResolution({1100, 720}, false);
    Run(0.1f);
    EXPECT_EQ(camera->transform.Position(), place);
}

TEST_F(CutsceneTest, TheBackKeyPausesNeitherATitlePageNorDeathNorAChangeOfScene) {
    // Presses the back key and tells whether the pause menu has come up 0.3 seconds later.
    auto pauses = [this] {
        Key("Escape");
        Run(0.3f);
        return GameScreen::IsPauseMenuOpen();
    };
    // One second after the load the hero has not been waited for yet, so this press falls into the
    // title page.
    Run(1);
    EXPECT_FALSE(pauses());
    ASSERT_TRUE(Spawns());
    GamePlayController::Instance()->SetPlayerDead();
    EXPECT_FALSE(pauses());
    Click("Home");
    Click("Yes");
    // The click on Yes has set off the change to the hub, and the key arrives while it is under
    // way.
    EXPECT_FALSE(pauses());
    ASSERT_TRUE(Reaches("PlayerHub"));
    // The presses must not leave a dialog or a stopped time behind in the next scene.
    EXPECT_GE(RunUntil([] { return !Dialogs::AnyOpen() && Time::Scale() == 1; }), 0);
}

TEST_F(CutsceneTest, AStageThatIsOverHasNoMusicAndNoPause) {
    ASSERT_TRUE(Spawns());
    auto music = MusicController::Instance();
    ASSERT_TRUE(music);
    music->PlayLevelMusicAfterDelay(1);  // as after a boss
    GameScreen::Instance()->LoadSceneWithLevelComplete("PlayerHub");
    // Outlasts the delay of one second, so music that was still due would be playing by now.
    Run(3);
    EXPECT_FALSE(music->LevelEventEmitter->IsPlaying()) << "over the fanfare";
    // Clicked directly and not through Click(), which would run the loop for half a second more
    // before the key could be pressed.
    Sight::Require("Continue")->GetComponentInParent<Button>()->Click();
    Key("Escape");
    EXPECT_FALSE(GameScreen::IsPauseMenuOpen());
    EXPECT_TRUE(Reaches("PlayerHub"));
}

TEST_F(CutsceneTest, NoMachineReachesForAHeroWhoHasLeft) {
    ASSERT_TRUE(Spawns());
    auto machine = Sight::Require("Chest")->GetComponent<StateMachine>();
    ASSERT_TRUE(machine->IsEnabled());
    GamePlayController::Instance()->SetPlayerDead();
    Click("Home");
    Click("Yes");
    // The hero may be destroyed or merely switched off, and both count as having left.
    ASSERT_GE(RunUntil([] { return !Player::instance || !Player::instance->object.IsActive(); }), 0);
    // The reference may be empty by now if the chest went with its scene, which is as good as a
    // disabled machine.
    EXPECT_FALSE(machine && machine->IsEnabled());
}

TEST_F(CutsceneTest, SpeechStaysBelowTheTitle) {
    ASSERT_TRUE(Spawns());
    auto camera = Camera::Main();
    auto game = GamePlayController::Instance();
    // The title panel's lower edge in screen units. The bubble's corners are turned into screen
    // units as well before they are compared.
    float lowest = game->topTitlePanelHidePanel->GetComponent<Rectangle>()->Corners()[0].y;
    for (bool comesBack : {false, true}) {
        // The second round asks for the title to be put aside first, and the bubble has to keep
        // the same limit.
        if (comesBack) game->SetTitleAside();
        Run(1);
        auto bubble = Resources::Load<Template>("Hero/SpeechBubble")
                          ->Instantiate(camera->ViewportToWorld({0.5f, 0.8f, 80}))
                          ->GetComponent<SpeechBubble>();
        bubble->Show();
        Run(1);
        for (Vector3 corner : bubble->background->Area().Corners())
            EXPECT_LE(camera->WorldToScreen(corner).y, lowest + 1) << comesBack;
        bubble->object.Destroy();
    }
}
