/*
 * Plays the whole display inside a running level and checks that its panels, the hero's control
 * and the menus agree with each other. The fixture starts a player with two pencils, enters the
 * playground and keeps the GamePlayController, through which the tests reach the bars, titles and
 * timers. Most input is a direct click on a named button, while drawing goes through fed touches.
 * Time then has to run before panels are compared, because they move. A test that loads another
 * scene must fetch the controller again.
 */
#include <gmock/gmock.h>

#include "engine/core/Scene.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/input/Input.h"
#include "engine/machines/StateMachine.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Text.h"
#include "engine/walkthrough/Sight.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/PauseManager.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "game/gameplay_ui/hud/HubPanel.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/gameplay_ui/hud/PencilButton.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/gameplay_ui/hud/ToolPanelButton.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/hero/Player.h"
#include "game/level/DungeonManager.h"
#include "game/menus/widgets/TextController.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookController.h"
#include "tests/support/PlayersDevice.h"

using testing::ElementsAre;
using testing::HasSubstr;

// The playground with its display, for a player who owns ice and fire.
class HudInLevel : public PlayersDevice {
public:
    // The pencils are given before the level loads, so the display is built for a player who
    // already has them.
    void SetUp() override {
        auto& player = Start();
        Localization::Import(*Resources::LoadFile("Localization.csv"));
        player.HasPencil(PencilType::Ice, LoadoutState::Has);
        player.HasPencil(PencilType::Fire, LoadoutState::Has);
        Enter("Level_9x1");
    }
    // Waits up to 20 seconds, one at a time, for a hero in control. Player::instance is tested
    // first because HeroIsInControl dereferences it. The controller is fetched after the load so
    // that it belongs to the new scene. A failed assertion leaves just this function, before game
    // is set.
    void Enter(const char* scene) {
        Scenes::Load(scene);
        for (int second = 0; second < 20 && !(Player::instance && HeroIsInControl()); second++) Run(1);
        ASSERT_TRUE(HeroIsInControl());
        game = GamePlayController::Instance();
    }

    static bool HeroIsInControl() { return Player::instance->playerInControl.Get(); }
    // Calls the button itself, so no touch passes through Input and its place on the screen does
    // not matter. The name must exist, as the result of the search is not tested.
    static void Press(const char* name) { Find::ByName(name)->GetComponentInChildren<Button>()->Click(); }
    // Reads one value from each pencil button in the order the children are found, which lets a
    // test compare the whole row at once. It takes a plain function pointer, and T cannot be
    // deduced from a lambda, so callers write a + before theirs to convert it.
    template <class T>
    std::vector<T> OfPencils(T (*read)(PencilButton&)) const {
        std::vector<T> values;
        for (auto& button : game->pencilBar->object.GetComponentsInChildren<PencilButton>())
            values.push_back(read(*button));
        return values;
    }

    Ref<GamePlayController> game;
};

TEST_F(HudInLevel, PencilsStandInOrderAndRememberWhichWasUsed) {
    using enum SelectedPencilState;
    auto states = [this] { return OfPencils(+[](PencilButton& button) { return button.state.Get(); }); };
    // The cloud pencil arrives while the level runs, so the bar has to make room without being
    // told to refresh.
    PlayerData::Instance().HasPencil(PencilType::Cloud, LoadoutState::Has);
    EXPECT_THAT(OfPencils(+[](PencilButton& button) { return button.type; }),
                ElementsAre(PencilType::Cloud, PencilType::Fire, PencilType::Ice))
        << "a new one takes its own place, not the last";
    EXPECT_FALSE(Find::ByName("Rain pencil")->GetComponentInChildren<Button>())
        << "owned, but not taken along";

    Press("Ice pencil");
    Run(0.5f);
    Press("Fire pencil");
    EXPECT_EQ(DrawingManager::instance->currentDrawingType.Get(), DrawingType::Fire);
    // The row is Cloud, Fire, Ice. Fire is in use, and Ice was used before it in the same spell of
    // drawing, so it reads Used instead of None.
    EXPECT_THAT(states(), ElementsAre(None, Selected, Used));
    EXPECT_FALSE(game->pencilBar->Hiding() || HeroIsInControl());

    Press("Stop drawing");
    // Stopping also forgets which pencils were used, and gives the hero back its control.
    EXPECT_THAT(states(), ElementsAre(None, None, None));
    EXPECT_TRUE(HeroIsInControl());
}

// Undo and tick come back when the finger lifts, even where it lifts.
TEST_F(HudInLevel, TheTickGoesWithADrawingThatEndedUnderIt) {
    using enum Input::Happening::Kind;
    auto finger = [this](Input::Happening::Kind does, Vector2 place) {
        Input::Feed({does, Input::MOUSE_FINGER, place});
        loop->Step(0.1f);  // in a frame this long the world makes a step
    };
    Press("Fire pencil");
    Run(1);
    // The place is looked up while the tick can still be reached; value() throws if it cannot.
    Vector2 tick = Sight::Reachable(*Find::ByName("Done")).value();
    finger(TouchDown, Graphics::ScreenSize() / 2);
    finger(TouchMove, tick);
    // The stroke ends exactly on the tick. Lifting must not press it, but the next touch at the
    // same place does, and then both the drawing and the tick are gone.
    finger(TouchUp, tick);
    Run(1);
    finger(TouchDown, tick);
    finger(TouchUp, tick);
    Run(1);
    EXPECT_FALSE(DrawingManager::instance->currentDrawing);
    EXPECT_FALSE(Sight::Reachable(*Find::ByName("Done")));
}

TEST_F(HudInLevel, ThePencilCaseComesBackAsThePlayerLeftIt) {
    // The case starts open. The first round hides and shows the display, finds the case open and
    // closes it with the button. The second round must then find it closed, while the hearts
    // return both times.
    for (bool open : {true, false}) {
        game->HideGameUI(false);
        EXPECT_TRUE(game->pencilBar->Hiding() && game->heartBar->Hiding() && !HeroIsInControl());
        game->ShowGameUI();
        EXPECT_EQ(game->pencilBar->Hiding(), !open);
        EXPECT_TRUE(!game->heartBar->Hiding() && HeroIsInControl());
        Press("Pencil case");
    }
}

TEST_F(HudInLevel, AMenuThatOpensRightAfterTheTickDoesNotBringTheTickBack) {
    Press("Fire pencil");
    Run(0.5f);
    // A short stroke of 80 by 30 pixels, with a pause after each event, gives the tick something
    // to finish.
    Input::Feed({.kind = Input::Happening::TouchDown, .position = {300, 300}});
    Run(0.1f);
    Input::Feed({.kind = Input::Happening::TouchMove, .position = {380, 330}});
    Run(0.1f);
    Input::Feed({.kind = Input::Happening::TouchUp, .position = {380, 330}});
    Run(0.1f);
    Press("Done");
    {
        // The handle lives to the end of this block, so the menu is there for 0.3 seconds, right
        // after the tick. The second that follows gives the drawing panels time to come back
        // wrongly.
        auto menu = Overlays::Open({.name = "a menu", .stopsTime = true, .hidesDisplay = true});
        Run(0.3f);
    }
    Run(1);
    for (auto& panel : game->drawingGameUI) EXPECT_TRUE(panel->Hiding()) << panel->object.name;
}

TEST_F(HudInLevel, AForbiddenDisplayStaysHiddenButFreesTheHero) {
    game->DoNotShowGameUI(true);
    EXPECT_FALSE(HeroIsInControl());
    // With the display forbidden, this call returns control to the hero but leaves the panels
    // hidden.
    game->ShowGameUI();
    EXPECT_TRUE(HeroIsInControl());
    EXPECT_TRUE(game->heartBar->Hiding());
    EXPECT_TRUE(game->pencilBar->Hiding());
}

TEST_F(HudInLevel, APrizeBorrowsTheTitleForThreeSeconds) {
    // Gives an empty string while the panel hides, so that text left over inside it is not taken
    // for a title that shows.
    auto title = [this] {
        return game->topTitlePanelHidePanel->Hiding() ? "" : game->topTitlePanel->text->text.Get();
    };
    // The title is hidden first, so what appears next comes from the prize. It shows at 1.5
    // seconds, is gone at 4.5, and by 13.5 the level's own title is there without the versus icon.
    game->HideTitle();
    game->ShowVersusChallengeUpdateTitle("Well done", 1);
    Run(1.5f);
    EXPECT_EQ(title(), "Well done");
    Run(3);
    EXPECT_EQ(title(), "");
    Run(9);
    EXPECT_THAT(title(), HasSubstr("The playground"));
    EXPECT_FALSE(game->topTitlePanel->iconVS->IsActive());
}

TEST_F(HudInLevel, TheGoalComesBackAfterAMenuUnlessItIsReached) {
    auto& title = *game->topTitlePanelHidePanel;
    // Opens the sketchbook and then the mission by their buttons and closes each through the
    // GameScreen method paired with it. The title must be hidden during both; what it does
    // afterwards is left to the caller.
    auto lookIntoTheMenus = [&] {
        for (auto [button, close] : {std::pair{game->hubPanel->SketchbookButton, &GameScreen::HidePauseMenu},
                                     {game->hubPanel->MissionButton, &GameScreen::HideHubMission}}) {
            button->GetComponent<Button>()->Click();
            Run(1);
            EXPECT_TRUE(title.Hiding()) << button->name;
            std::invoke(close, *GameScreen::Instance());
            Run(1);
        }
    };
    lookIntoTheMenus();
    EXPECT_FALSE(title.Hiding());
    // A goal hidden this way counts as reached, so closing a menu must not bring it back.
    // ShowWayOn sets a new title, which returns after menus like the first one.
    game->HideTitle();
    lookIntoTheMenus();
    EXPECT_TRUE(title.Hiding());
    game->ShowWayOn();
    lookIntoTheMenus();
    EXPECT_FALSE(title.Hiding());
    EXPECT_THAT(game->topTitlePanel->text->text.Get(), HasSubstr("Go through the gate"));
}

TEST_F(HudInLevel, TheCountdownWarnsOfItsLastTenSeconds) {
    // Eleven seconds is just above the limit: the plain timer shows and the warning does not. A
    // value below zero is written as 0 in the warning, which goes by itself within 1.1 seconds.
    game->SetDungeonTimer(11);
    EXPECT_EQ(game->dungeonTimerTxt->text.Get(), "11s");
    EXPECT_FALSE(game->dungeonWarningTimer->IsActive());
    game->SetDungeonTimer(-3);
    EXPECT_EQ(game->dungeonWarningTimerTxt->text.Get(), "0");
    EXPECT_TRUE(game->dungeonWarningTimer->IsActive());
    Run(1.1f);
    EXPECT_FALSE(game->dungeonWarningTimer->IsActive());

    auto dungeon = SceneObject::Create()->AddComponent<DungeonManager>();
    // Six seconds lies within the last ten, so the warning is on before the run ends. It is set
    // again below so that InitGame has something to clear as well.
    game->SetDungeonTimer(6);
    dungeon->EndGame(true);
    EXPECT_FALSE(game->dungeonWarningTimer->IsActive()) << "the run was won";
    game->SetDungeonTimer(6);
    dungeon->InitGame();
    EXPECT_FALSE(game->dungeonWarningTimer->IsActive()) << "it begins afresh";
    dungeon->object.DestroyNow();
}

TEST_F(HudInLevel, AToolIsTakenUpAndPutAwayOrAsksToBeDrawn) {
    EXPECT_EQ(game->toolBar->layout->object.ChildCount(), 4u);
    EXPECT_FALSE(Find::ByName("Axe tool")) << "its blueprint is not found yet";
    for (auto [pressed, inHand] : {std::pair{"Pickaxe tool", ToolType::Pickaxe},
                                   {"Sword tool", ToolType::Sword},
                                   {"Sword tool", ToolType::None}}) {
        // Pressing the tool that is already in hand puts it away, so the press is left out when
        // the hand is as wanted. The last case uses this on purpose: a second press on the sword
        // empties the hand.
        if (Player::instance->toolInHand != inHand) Press(pressed);
        Run(0.2f);
        EXPECT_EQ(Player::instance->toolInHand, inHand);
        EXPECT_EQ(game->toolBar->toolPanelButton->toolIconImage->sprite.Get(),
                  Constants::GetSprite(Constants::GetSketchbookDrawingType(inHand)));
    }

    // With the sword's state set to Has, the button shows an alert after the refresh, and a press
    // opens the sketchbook and leaves the hand empty.
    PlayerData::Instance().HasTool(ToolType::Sword, LoadoutState::Has);
    game->RefreshGameUI(false);
    EXPECT_TRUE(game->toolBar->toolPanelButton->isAlert.Get());
    Press("Sword tool");
    Run(1);
    EXPECT_TRUE(SketchbookController::Visible());
    EXPECT_EQ(Player::instance->toolInHand, ToolType::None);
}

TEST_F(HudInLevel, TheToolButtonOnlyClosesAndOpensTheDrawerAlsoBesideAThing) {
    auto scarecrow = Find::ByName("Scarecrow");
    auto hits = [&] { return scarecrow->GetComponent<StateMachine>()->Get<int>("hits"); };
    Press("Sword tool");
    // The hero stands by the scarecrow with a sword in hand, so a press that also swung the tool
    // would raise the scarecrow's count of hits.
    Player::instance->transform.SetPosition(scarecrow->transform.Position() + Vector3(9, 4, 0));
    Run(1);
    // Counted after the hero has settled, so a hit on arrival does not spoil the comparison.
    int before = hits();
    // The drawer starts open, so the first press closes it and the second opens it.
    for (bool isClosed : {true, false}) {
        Press("Tools");
        Run(2);
        EXPECT_EQ(game->toolBar->Hiding(), isClosed);
    }
    EXPECT_EQ(hits(), before);
}

TEST_F(HudInLevel, ADungeonHasTheTitleOfItsKindAndKeepsIt) {
    // The dungeon reuses the playground's scene file under another name, since the titles under
    // test come from DungeonName.
    Scenes::Define("Dungeon_Castle", [] {
        SceneFile::Build(*Json::Parse(*Resources::LoadFile("scenes/Level_9x1.json")), "Dungeon");
    });
    Enter("Dungeon_Castle");
    auto dungeon = SceneObject::Create()->AddComponent<DungeonManager>();
    dungeon->SetEnabled(false);  // so that it loads no area
    const struct {
        const char *name, *title, *goal;
    } CASES[] = {{"TimeAttack_3", "Race the clock", "Reach the chest"},
                 {"TimeAttack_2", "The crystal caves", "Reach the chest"},
                 {"Maze_1", "Dungeon", "Find a button"}};
    for (auto [name, title, goal] : CASES) {
        // The first case becomes "Dungeon_Castle_TimeAttack_3_Easy_3". The number after the kind
        // matters too: TimeAttack_3 and TimeAttack_2 share a goal but not a title.
        DungeonManager::DungeonName = Format("Dungeon_Castle_{0}_Easy_3", name);
        game->ShowLevelTitle();
        Run(9);
        EXPECT_TRUE(Sight::TextShows(title)) << name;
        EXPECT_TRUE(Sight::TextShows(goal)) << name;
    }
    // The menu hides the title, so the goal of the last case has to return once the menu closes.
    Press("Pause");
    Run(1);
    GameScreen::Instance()->HidePauseMenu();
    Run(1);
    EXPECT_TRUE(Sight::TextShows("Find a button")) << "after a pause";
    // The name is static and would otherwise reach the tests that run after this one.
    DungeonManager::DungeonName.clear();
}

TEST_F(HudInLevel, ASceneCanDoWithoutTheDisplayFromItsStart) {
    auto heartsShow = [this] { return Sight::Shows(game->heartBar->object) && !game->heartBar->Hiding(); };
    EXPECT_TRUE(heartsShow());
    Scenes::Define("Level_9x2", [] {
        SceneFile::Build(*Json::Parse(*Resources::LoadFile("scenes/Level_9x1.json")), "Playground");
        // A second, small scene is added to the level. Its controls call the operation by name at
        // startup, so no test code touches the display.
        SceneFile::Build(*Json::Parse(R"({ "objects": [{ "LevelSpecificControls":
            { "onStartup": [{ "target": ".", "operation": "DoNotShowGameUI" }] } }] })"),
                         "Controls");
    });
    Scenes::Load("Level_9x2");
    Run(10);
    ASSERT_TRUE(HeroIsInControl());
    // Enter is not used here, so the controller of the new scene has to be fetched by hand.
    game = GamePlayController::Instance();
    EXPECT_FALSE(heartsShow());
    EXPECT_TRUE(game->pencilBar->Hiding());
}

TEST_F(HudInLevel, TheErrorPageShowsUntilItIsTakenAway) {
    GameScreen::Instance()->ShowErrorPopup();
    Run(0.1f);
    EXPECT_TRUE(Sight::TextShows("Something went wrong"));
    GameScreen::Instance()->HideErrorPopup();
    Run(0.1f);
    EXPECT_FALSE(Sight::TextShows("Something went wrong"));
}

TEST_F(HudInLevel, PausingStopsTheWorldAndOpensTheMenuOnce) {
    Run(4);  // the stage's name has gone
    PauseManager::Instance()->PauseGame();
    Run(1);
    // A second pause must not stack another menu or another stop of time: a single "Go on" brings
    // the scale back to 1.
    PauseManager::Instance()->PauseGame();
    Run(1);
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_TRUE(GameScreen::IsPauseMenuOpen());
    EXPECT_TRUE(game->topTitlePanelHidePanel->Hiding());
    Press("Go on");
    Run(1);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FALSE(game->topTitlePanelHidePanel->Hiding());

    // From here on the menu is opened directly, and closing it must respect what was hidden
    // before: first the title, then the whole display.
    game->HideTitle();  // its goal is reached
    GameScreen::Instance()->ShowPauseMenu(true, false);
    Run(1);
    Press("Go on");
    Run(1);
    EXPECT_TRUE(game->topTitlePanelHidePanel->Hiding());

    game->DoNotShowGameUI(true);  // as in a flight over the stage
    GameScreen::Instance()->ShowPauseMenu(true, false);
    Run(1);
    Press("Go on");
    Run(1);
    EXPECT_TRUE(game->sketchbookButton->Hiding());
}
