/*
 * Presses the back key, sent as Escape, in running scenes and checks what it closes or opens and
 * whether the world then goes on as it should. Enter brings a stage or the village to the moment
 * when the hero can be moved, and Open writes what lies over the world as one line of text, which
 * the tests compare before and after a press. The time scale and the hero's control are checked as
 * well, since a menu may be gone while the world still stands. The waits between presses matter,
 * because one that follows another too soon is ignored.
 */
#include "engine/core/Template.h"
#include "engine/services/AdNetwork.h"
#include "engine/ui/Overlays.h"
#include "game/appflow/TutorialController.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/menus/hub/HubEditController.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "tests/game/appflow/RunningGame.h"

// A player who presses the back key wherever it may be pressed.
struct BackKeyTest : RunningGame {
    static GameScreen& Screen() { return *GameScreen::Instance(); }
    static DialogController& Boxes() { return *DialogController::GetInstance(); }

    void Enter(const char* scene) {
        // An ASSERT that fails in here leaves only this function, and the calling test goes on.
        // RunUntil answers with a negative number when its time runs out before the condition
        // holds.
        Screen().LoadSceneByDefaults(scene);
        ASSERT_TRUE(Reaches(scene));
        ASSERT_GE(RunUntil(HeroPlays, 40), 0);
        Run(1);
    }
    static bool HeroPlays() {
        // The instance is looked at first because there may be no hero while a scene is still
        // loading.
        return Player::instance && Player::instance->playerSpawned && Player::instance->playerInControl;
    }

    // What lies over the world now, the uppermost last.
    static std::string Open() {
        // The order of the calls below is the order of the names, so a box over the pause menu
        // reads "PauseMenu, Box". An empty text means that nothing covers the world.
        std::string all;
        auto add = [&](bool open, const std::string& name) {
            if (open) all += (all.empty() ? "" : ", ") + name;
        };
        add(GamePlayController::IsCutscenePlaying(), "flight");
        add(DrawingManager::IsPencilInUse(), "pencil");
        add(HubEditController::IsEditing(), "editing");
        add(GameScreen::IsBookshelfOpen(), "bookshelf");
        add(HubMissionMenu::Instance() && HubMissionMenu::Instance()->isHubMissionActive(), "missions");
        add(SketchbookMenu::Instance() && SketchbookMenu::Instance()->isSketchbookActive(), "sketchbook");
        add(TutorialController::AnyTutorialsOpen(), "lesson");
        // A dialog that is fading out or waiting its turn is not counted, so the effect of a press
        // can be read at once, without waiting for the fade.
        for (auto& dialog : Dialogs::All())
            add(!dialog->IsHiding() && !dialog->IsWaiting(), dialog->object.name);
        return all;
    }

    struct Case {
        const char* name;
        // A std::function rather than a plain pointer, as a case may capture something, such as
        // the lesson.
        std::function<void()> open;
        const char *before, *after;
    };
    // Each press is tried at leisure, and again while what it closed still fades.
    void Press(const std::vector<Case>& cases) {
        // Each case is led back to the bare world before the next begins, as they all share one
        // running scene.
        for (auto& [name, open, before, after] : cases) {
            open();
            Run(1);
            EXPECT_EQ(Open(), before) << name;
            Key("Escape");
            EXPECT_EQ(Open(), after) << name;
            Run(0.1f);
            Key("Escape");  // too soon after the first to count
            EXPECT_EQ(Open(), after) << name;
            Run(1);
            // The limit of five presses keeps a menu that will not close from holding up the test
            // for ever; the check after the loop then fails. With the question over the pause
            // menu, the first press leaves "PauseMenu" and one more round clears it.
            for (int more = 0; more < 5 && Open() != ""; more++) {
                Key("Escape");
                Run(1);
            }
            EXPECT_EQ(Open(), "") << name << ": the key leads back to the world";
            EXPECT_EQ(Time::Scale(), 1) << name;
            EXPECT_TRUE(Player::instance->playerInControl) << name;
        }
    }
};

TEST_F(BackKeyTest, InAStageOnePressDoesOneThing) {
    Enter("Level_9x1");
    // The lesson is captured by reference, so it has to live until Press has gone through the
    // cases.
    auto lesson = Resources::Load<Template>("Interface/Tutorials/Walking");
    Press({
        {"nothing is open", [] {}, "", "PauseMenu"},
        {"a question over the pause menu",
         [] {
             Screen().ShowPauseMenu(true, false);
             Boxes().ShowConfirmDialog(
                 "go", [] {}, {}, true);
         },
         "PauseMenu, Box", "PauseMenu"},
        {"the sketchbook", [] { Screen().ShowSketchbook(true); }, "sketchbook", ""},
        {"a pencil", [] { DrawingManager::instance->StartWorldDrawing(DrawingType::Fire); }, "pencil", ""},
        {"a lesson", [&] { TutorialController::ShowTutorialOnGameScreen(lesson, nullptr); }, "lesson", ""},
        {"hearts for a film", [] { Boxes().ShowRewardedAdHealthDialog(); }, "RewardedAdHealth", ""},
        {"the dungeon's question over its entry",
         [] {
             Boxes().ShowDungeonEntryDialog();
             Boxes().ShowAlert("Not enough", "");
         },
         "DungeonEntry, Box", "DungeonEntry"},
    });
}

TEST_F(BackKeyTest, InTheVillageOnePressDoesOneThing) {
    Enter("Level_9x1");                   // which lends a hero
    Store("FurthestStage", "Level_1x2");  // nobody welcomes or thanks the player
    Store(Constants::TitleDataKey_SeenPrologue, Constants::True);
    // The hub is entered after the progress is stored, so that it opens with that progress already
    // in place.
    Enter("PlayerHub");
    // The key opens the settings here, where a stage has its pause menu. With the sketchbook on
    // the bookshelf, one press takes away the upper layer alone.
    Press({
        {"nothing is open", [] {}, "", "Settings"},
        {"the bookshelf", [] { Screen().ShowBookshelfMenu(); }, "bookshelf", ""},
        {"the sketchbook on the bookshelf",
         [] {
             Screen().ShowBookshelfMenu();
             Screen().ShowSketchbook(true);
         },
         "bookshelf, sketchbook", "bookshelf"},
        {"the missions", [] { Screen().ShowHubMission(true); }, "missions", ""},
        {"the editing", [] { HubEditController::Instance()->ShowUI(); }, "editing", ""},
    });
}

TEST_F(BackKeyTest, NothingHappensUnderAFilmToADyingHeroOrWhileTheSceneGoes) {
    Enter("Level_9x1");
    Boxes().ShowRewardedAdHealthDialog();
    AdNetwork::Get().Show(AdKind::Rewarded, "");
    Run(1);
    // What the film shows is noted rather than spelled out, as the test claims only that the key
    // changes nothing about it.
    std::string film = Open();
    Key("Escape");
    EXPECT_EQ(Open(), film);
    EXPECT_EQ(Time::Scale(), 0);
    Run(4);
    // The dialogs are cleared so that Open is empty while the hero is dying; otherwise the check
    // half a second after the blow would see them.
    Dialogs::HideAll(true);

    Player::instance->Hurt(9999, DamageSource::Generic, "");
    // The hero is dying but the death menu is not up yet, and in this gap the key must not open
    // the pause menu.
    Run(0.5f);
    Key("Escape");
    EXPECT_EQ(Open(), "");
    ASSERT_GE(RunUntil([] { return Open() == "DeathMenu"; }), 0);
    Run(1);
    Key("Escape");
    EXPECT_EQ(Open(), "DeathMenu");
    Click("Restart");
    Run(0.4f);
    Key("Escape");
    EXPECT_FALSE(GameScreen::IsPauseMenuOpen());
}

// The opening: the flight, the hero's arrival, and every moment between them.
TEST_F(BackKeyTest, APauseAtAnyMomentOfAStagesOpeningHoldsTheWorld) {
    // Enter is not used here, because it waits until the hero can be moved, and by then the
    // opening would be over.
    Scenes::Load("Level_9x1");
    auto path =
        Resources::Load<Template>("Cutscenes/Opening")->Instantiate()->GetComponent<CutSceneCameraPath>();
    path->flythroughPoints = std::vector<CameraPathPoint>(1);
    path->flythroughPoints[0].flythroughPoint = SceneObject::Create();
    path->flythroughPoints[0].flyToTime = 3;

    int pauses = 0;
    // The limit is in real time because game time stands still during a pause and could not end
    // the loop. A round that pauses runs for 0.3 + 0.6 + 0.3 = 1.2 seconds, so twenty of them take
    // 24 of the 30.
    for (float start = Time::RealNow(); Time::RealNow() - start < 30 && pauses < 20;) {
        Run(0.3f);
        Key("Escape");
        // At some moments the key may open nothing; such a round is not counted, and the key is
        // tried again 0.3 seconds later.
        if (!GameScreen::IsPauseMenuOpen()) continue;
        pauses++;
        // Time, camera and flight are noted just after the menu opens and must be exactly the same
        // 0.6 seconds later.
        float now = Time::Now();
        Vector3 camera = MainCamera::instance->transform.Position();
        bool flying = GamePlayController::IsCutscenePlaying();
        Run(0.6f);
        EXPECT_EQ(Time::Now(), now) << pauses;
        EXPECT_EQ(Time::Scale(), 0) << pauses;
        EXPECT_EQ(GamePlayController::IsCutscenePlaying(), flying) << pauses;
        if (flying) EXPECT_EQ(MainCamera::instance->transform.Position(), camera) << pauses;
        EXPECT_FALSE(Player::instance->playerInControl) << pauses;
        // While the display is hidden, the sketchbook button must be hidden too, even with the
        // pause menu open.
        EXPECT_FALSE(Overlays::HideDisplay() && !GamePlayController::Instance()->sketchbookButton->Hiding());
        Key("Escape");
        Run(0.3f);
    }
    // Fewer would mean that the loop ran out of time, and that the checks inside it had seen less
    // of the opening than intended.
    EXPECT_EQ(pauses, 20);
    Run(3);
    EXPECT_TRUE(Player::instance->playerSpawned && Player::instance->playerInControl);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(BackKeyTest, WhoDiesAsAMenuOpensIsToldWhenItHasClosed) {
    Enter("Level_9x1");
    Screen().ShowPauseMenu(true, false);
    Player::instance->Hurt(9999, DamageSource::Generic, "");
    // The death menu would have had time to come up by now, but it has to wait until the pause
    // menu is closed.
    Run(4);
    EXPECT_EQ(Open(), "PauseMenu");
    Key("Escape");
    Run(1.5f);
    EXPECT_EQ(Open(), "DeathMenu");
    // The closing pause menu must not set the world going again under the death menu.
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_TRUE(GamePlayController::Instance()->sketchbookButton->Hiding());
}

TEST_F(BackKeyTest, AFlightOverADrawingPlayerLeavesThePencilInHand) {
    Enter("Level_9x1");
    auto& display = *GamePlayController::Instance();
    DrawingManager::instance->StartWorldDrawing(DrawingType::Fire);
    Run(0.3f);
    auto path =
        Resources::Load<Template>("Cutscenes/Opening")->Instantiate()->GetComponent<CutSceneCameraPath>();
    path->flythroughPoints = std::vector<CameraPathPoint>(1);
    path->flythroughPoints[0].flythroughPoint = SceneObject::Create();
    path->flythroughPoints[0].flyToTime = 2;
    // Naming the base class calls its own version of the flight, even where CutSceneCameraPath
    // overrides it.
    path->CameraPath::TriggerFlythrough();
    Run(1);
    EXPECT_TRUE(Overlays::HideDisplay());
    EXPECT_TRUE(display.heartBar->Hiding() && display.pencilBar->Hiding());
    ASSERT_GE(RunUntil([] { return !Overlays::HideDisplay(); }), 0);
    Run(0.5f);
    EXPECT_EQ(Open(), "pencil");
    // Time runs at a third while a pencil is in hand. The flight has to give back this speed and
    // not the usual 1, which returns when the pencil is put away.
    EXPECT_FLOAT_EQ(Time::Scale(), 0.33f);
    EXPECT_FALSE(display.heartBar->Hiding() || display.pencilBar->Hiding());
    Key("Escape");
    Run(1);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_TRUE(Player::instance->playerInControl && !display.sketchbookButton->Hiding());
}

TEST_F(BackKeyTest, AHeroOnASwingingVineHangsThereAsBeforeThePause) {
    Enter("Level_9x1");
    auto vine = SceneObject::Create("Vine");
    vine->transform.SetPosition(Player::instance->transform.Position());
    Player::instance->PM_AttachToSwingingVine(vine);
    Run(1);
    vine->transform.SetRotation(Quaternion::Euler(0, 0, 30));
    // Directions are compared rather than quaternions, since a quaternion and its negative stand
    // for the same rotation.
    Vector3 up = Player::instance->transform.Rotation() * Vector3::Up;
    Key("Escape");
    Run(0.5f);
    Key("Escape");
    Run(1);
    // For directions of length 1 this allows about 0.6 degrees. Losing the vine's tilt of 30
    // degrees would give a distance of about 0.52.
    EXPECT_LT(Distance(Player::instance->transform.Rotation() * Vector3::Up, up), 0.01f);
}

TEST_F(BackKeyTest, WhoPausesOnAClimbGetsPencilsAndToolsAtTheTop) {
    Enter("Level_9x1");
    auto& display = *GamePlayController::Instance();
    auto bothHide = [&] { return display.pencilBar->Hiding() && display.toolBar->Hiding(); };
    // Sixty units up make the climb long enough to be still going on after the half seconds
    // before, during and after the pause.
    Vector3 top = Player::instance->transform.Position() + Vector3(0, 60, 0);
    Player::instance->PM_ClimbVines(top, top, true);
    Run(0.5f);
    EXPECT_TRUE(bothHide());
    Key("Escape");
    Run(0.5f);
    Key("Escape");
    Run(0.5f);
    // Closing the menu must not hand over control that the climb itself had taken away; it comes
    // back at the top.
    EXPECT_FALSE(Player::instance->playerInControl);
    EXPECT_TRUE(bothHide());
    ASSERT_GE(RunUntil(HeroPlays), 0);
    EXPECT_FALSE(display.pencilBar->Hiding() || display.toolBar->Hiding());
}

TEST_F(BackKeyTest, EveryWayOutOfAMenuLeadsToAWorldThatRuns) {
    Store("FurthestStage", "Level_1x2");
    Store(Constants::TitleDataKey_SeenHubFlythrough, Constants::True);
    Store(Constants::TitleDataKey_SeenPrologue, Constants::True);
    auto pause = [this] { Key("Escape"); };
    auto die = [this] {
        Player::instance->Hurt(9999, DamageSource::Generic, "");
        ASSERT_GE(RunUntil([] { return Open() == "DeathMenu"; }), 0);
        Run(1);
    };
    // A null answer means that the button acts without asking. The last field is what the back key
    // opens in the scene arrived at.
    struct Way {
        std::function<void()> menu;
        const char *button, *answer, *scene, *backOpens;
    };
    for (auto& [menu, button, answer, scene, backOpens] :
         {Way{pause, "Restart", "Yes", "Level_9x1", "PauseMenu"},
          {pause, "Home", "Yes", "PlayerHub", "Settings"},
          {die, "Restart", nullptr, "Level_9x1", "PauseMenu"},
          {die, "Home", "Yes", "PlayerHub", "Settings"}}) {
        Enter("Level_9x1");
        // This reference turns empty when the old scene's controller is destroyed. A restart leads
        // to a scene of the same name, so the name alone would seem right before anything had
        // happened.
        Ref<GamePlayController> before = GamePlayController::Instance();
        menu();
        Click(button);
        if (answer) Click(answer);
        ASSERT_GE(RunUntil([&] { return !before && Scenes::Active().name == scene; }), 0) << button;
        ASSERT_GE(RunUntil(HeroPlays, 40), 0) << button;
        Run(1);
        EXPECT_EQ(Open(), "") << button;
        EXPECT_EQ(Time::Scale(), 1) << button;
        Key("Escape");
        EXPECT_EQ(Open(), backOpens) << button;
        Run(1);
        Key("Escape");
        Run(1);
        EXPECT_EQ(Open(), "") << button;
        EXPECT_TRUE(Player::instance->playerInControl) << button;
    }

    // Quitting comes last because it ends the loop on which the other ways depend.
    Enter("Level_9x1");
    pause();
    Click("Quit");
    Click("Yes");
    EXPECT_GE(RunUntil([this] { return loop->Quitting(); }), 0);
}

TEST_F(BackKeyTest, APictureBookWaitsForTheSettings) {
    // Enter is not used, as its wait for a hero has no place here; reaching the scene and running
    // for three seconds is enough.
    for (const char* scene : {Constants::Scene_Bookshelf_Cutscene, Constants::Scene_LastPage}) {
        Screen().LoadSceneByDefaults(scene);
        ASSERT_TRUE(Reaches(scene));
        Run(3);
        EXPECT_EQ(Open(), "") << scene;
        Key("Escape");
        Run(1);
        EXPECT_EQ(Open(), "Settings") << scene;
        EXPECT_EQ(Time::Scale(), 0) << scene;
        Key("Escape");
        Run(1);
        EXPECT_EQ(Open(), "") << scene;
        EXPECT_EQ(Time::Scale(), 1) << scene;
        EXPECT_EQ(Scenes::Active().name, scene);
    }
    Key("Escape");
    Click("Leave");
    Click("Yes");
    EXPECT_GE(RunUntil([this] { return loop->Quitting(); }), 0);
}
