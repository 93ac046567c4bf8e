/*
 * Takes the game from its launcher and title to the first scene and checks what may hold it up:
 * permissions, terms, an outdated version, open messages and the back key. OpenTitle() brings up
 * the title with a scene behind Play, and the tests then press buttons and keys. What the device
 * reports is set on the local hardware, and what was saved earlier is written into the player's
 * title data before the start is asked to decide.
 */
#include "engine/services/Hardware.h"
#include "engine/services/RemoteSettings.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Selection.h"
#include "game/appflow/BackKey.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/appflow/start/Orientation.h"
#include "game/appflow/start/PermissionControl.h"
#include "game/appflow/start/StartupControl.h"
#include "game/foundation/AppVersion.h"
#include "game/services/VersionManager.h"
#include "tests/game/appflow/RunningGame.h"

struct StartTest : RunningGame {
    // The cast holds because the tests run on the local hardware, whose fields can be set to play
    // the device's part.
    LocalHardware& device = static_cast<LocalHardware&>(Hardware::Get());

    // Defines the scene that Play leads to before the title opens, and gives the title a second to
    // settle.
    Ref<IntroScreenController> OpenTitle() {
        DefineBare("BookshelfCutscene");
        Scenes::Load("Intro");
        Run(1);
        return Find::First<IntroScreenController>();
    }
};

TEST_F(StartTest, ThereIsNoWayPastAMissingPermission) {
    device.withheld["camera"] = PermissionState::ShouldAsk;
    device.answer = PermissionState::Denied;
    Scenes::Load("Launcher");
    Find::First<PermissionControl>()->permissionList = {"storage", "camera"};
    // The first press asks for the camera and is denied, which does not open the settings yet. The
    // second press does, once.
    Click("1");
    Run(1);
    EXPECT_EQ(device.settingsOpened, 0);
    Click("1");
    Run(0.1f);
    EXPECT_EQ(device.settingsOpened, 1);
    device.inFront = false;
    // The permission is granted while the game is in the background. It must wait there for all of
    // the five seconds and go on when it is in front again.
    device.withheld.clear();
    Run(5);
    EXPECT_EQ(Scenes::Active().name, "Launcher");
    device.inFront = true;
    EXPECT_TRUE(Reaches("Intro"));
}

TEST_F(StartTest, TheFirstSceneFollowsWhatWasSaved) {
    struct Case {
        const char *prologue, *furthest, *stage, *health, *first;  // no first scene: the player is asked
    };
    // The rows show what outranks what. A furthest stage of 1x1 wins over the saved 2x3, and an
    // unseen prologue leads to the hub. A saved stage is offered as a question with health 12, but
    // with health 0 the hub follows without asking. RararadiHub is entered even with health 0,
    // while Dungeon_Castle is not continued at all.
    const Case CASES[] = {
        {"True", "Level_1x1", "Level_2x3", "12", "Level_1x1"},
        {"False", "Level_1x1", "", "12", "PlayerHub"},
        {"True", "Level_2x3", "Level_2x3", "12", ""},
        {"True", "Level_2x3", "Level_2x3", "0", "PlayerHub"},
        {"True", "Level_2x3", "RararadiHub", "0", "RararadiHub"},
        {"True", "Level_2x3", "Dungeon_Castle", "12", "PlayerHub"},
    };
    for (auto& saved : CASES) {
        Store("SeenPrologue", saved.prologue);
        Store("FurthestStage", saved.furthest);
        Store("ContinueStage", saved.stage);
        Store("PlayerHealth", saved.health);
        // Set anew in each round. In the second row, where the prologue is unseen, the start has
        // to turn it to False so that the hub's flight is shown again, and in the others it must
        // stay True.
        Store("SeenCutSceneFlyThrough_PlayerHub_1", "True");
        // Without this, the scene chosen in the round before could pass for the answer of this
        // one.
        NextScene::Clear();
        StartupControl::NextScene();
        EXPECT_EQ(NextScene::nextScene, saved.first) << saved.stage << ' ' << saved.health;
        // The first character of an empty text is zero, so a dialog is expected just where the row
        // names no scene.
        EXPECT_EQ(Dialogs::AnyOpen(), !*saved.first);
        EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("SeenCutSceneFlyThrough_PlayerHub_1"),
                  saved.prologue);
        Scenes::Load("Here");
        // Takes the question away at once, or the next round would find it still open.
        Dialogs::HideAll(true);
    }
}

TEST_F(StartTest, TheBackKeyDoesNotLeaveThePlayerOnAnEmptyTitle) {
    OpenTitle();
    DialogController::GetInstance()->ShowContinueDialog("Level_9x1");
    // Whether the key closes a box or brings one back, one must be there after both presses. The
    // pauses around the key keep the presses from following too closely.
    for (int press = 0; press < 2; press++) {
        Run(0.5f);
        Key("Escape");
        Run(0.5f);
        ASSERT_EQ(Dialogs::All().size(), 1u);
    }
    Click("Yes");
    EXPECT_EQ(NextScene::nextScene, "Level_9x1");
    EXPECT_FALSE(Dialogs::AnyOpen());
}

TEST_F(StartTest, AnOpenMessageHoldsTheStartBack) {
    auto title = OpenTitle();
    // The start is already under way when the message opens, and must still not complete behind
    // it.
    title->StartGame();
    DialogController::GetInstance()->ShowAlert("Title", "Message");
    Run(25);  // the player reads slowly
    EXPECT_FALSE(title->completed);
    EXPECT_TRUE(Sight::TextShows("Message"));
    Dialogs::HideAll();
    EXPECT_TRUE(Reaches("BookshelfCutscene"));
}

TEST_F(StartTest, WhoDeclinesTheTermsMayQuitOrSeeThemAgain) {
    Settings::SetText("new_player", "");
    PlayerData::Instance().SetAcceptedToS(false);
    auto title = OpenTitle();
    Dialogs::HideAll();
    Click("No");
    EXPECT_EQ(Dialogs::All().size(), 1u);
    // Declining puts one box in front and takes the title's buttons away, so the player cannot
    // start past the terms.
    EXPECT_FALSE(title->buttonsPanel->IsVisible());
    Click("Accept");
    Click("Quit");
    // Quitting is refused as well. The player ends at the title with its buttons, and the game
    // still runs.
    Click("No");
    EXPECT_TRUE(title->buttonsPanel->IsVisible());
    EXPECT_FALSE(loop->Quitting());
}

TEST_F(StartTest, WhoseGameIsTooOldIsToldSoAndStillHasATitle) {
    // Called for its effect: the manager has to exist before the settings are pushed.
    VersionManager::Instance();
    auto& remote = static_cast<LocalRemoteSettings&>(RemoteSettings::Get());
    remote.onServer["ANDROID_VERSION"] = "999.0.0";
    remote.Push();
    OpenTitle();
    // The message is there when the title opens and comes back when Play is clicked. Putting it
    // away leaves the title usable but never completes the start.
    for (int press = 0; press < 2; press++) {
        EXPECT_EQ(Dialogs::All().size(), 1u);
        Dialogs::HideAll();
        Run(0.5f);
        EXPECT_FALSE(Dialogs::AnyOpen());
        Click("Play");
    }
    EXPECT_FALSE(Find::First<IntroScreenController>()->completed);
}

TEST_F(StartTest, OnTheTitleTheBackKeyAsksToQuitAndTakesTheQuestionAway) {
    OpenTitle();
    // The two presses are 0.04 seconds apart. If the second one counted, it would take away the
    // question that the first has raised.
    Key("Escape");
    Key("Escape");  // too soon
    Run(0.5f);
    EXPECT_TRUE(Dialogs::AnyOpen());
    Key("Escape");
    Run(0.5f);
    EXPECT_FALSE(Dialogs::AnyOpen());
    Key("Escape");
    Run(0.5f);
    EXPECT_FALSE(loop->Quitting());
    // Pressed directly, so that the wish to quit is read before the loop runs on.
    Sight::Require("Yes")->GetComponentInParent<Button>()->Click();
    EXPECT_TRUE(loop->Quitting());
}

TEST_F(StartTest, AHotkeyClicksOnlyWhileItsButtonShows) {
    auto title = OpenTitle();
    // The button behind the key is hidden, and two seconds give a start that came about wrongly
    // the time to show.
    title->buttonsPanel->Hide(true);
    Key("Return");
    Run(2);
    EXPECT_FALSE(title->completed);
    title->buttonsPanel->Show(true);
    Click("Open settings");
    // With the close button selected, the same key closes the settings. Had it also reached Play
    // behind them, the game would start, so the buttons have to be visible still before the next
    // press.
    Selection::Select(Sight::Require("CloseButton"), true);
    Key("Return");
    Run(1);
    EXPECT_FALSE(Overlays::CoverWorld());
    EXPECT_TRUE(title->buttonsPanel->IsVisible()) << "the key has closed the settings, and no more";
    Key("Return");
    EXPECT_TRUE(Reaches("BookshelfCutscene"));
}

TEST_F(StartTest, ADevelopersResetKeepsTheOldPlayerBesideTheDataFolder) {
    namespace fs = std::filesystem;
    ASSERT_TRUE(Files::Write("Drawings/hero.png", "picture"));
    OpenTitle()->DebugResetPlayerTemp();
    EXPECT_FALSE(Files::Exists("Drawings/hero.png"));
    int found = 0;
    // Looks among the neighbours of the data folder for one whose name is the folder's own with a
    // dash and something more. The drawing must have moved there exactly once.
    for (auto& entry : fs::directory_iterator(fs::path(Files::Folder()).parent_path())) {
        if (!entry.path().string().starts_with(Files::Folder() + "-")) continue;
        found += fs::exists(entry.path() / "Drawings/hero.png");
        // These folders lie outside the data folder, so the test clears them away itself.
        fs::remove_all(entry);
    }
    EXPECT_EQ(found, 1);
}

TEST_F(StartTest, TheScreenTurnsAsTheDeviceReports) {
    using enum ScreenOrientation;
    // The same device counts as a tablet at 150 dots per inch and no longer at 300, which stays
    // set for the cases below.
    device.dpi = 150;
    EXPECT_TRUE(OrientationManager::IsTablet());
    device.dpi = 300;
    EXPECT_FALSE(OrientationManager::IsTablet());

    struct Case {
        const char *multiWindow, *rotation;
        bool foldable, unfolded;
        ScreenOrientation wanted;
    };
    // In a window beside others the reported rotation decides, and an unknown one leaves the
    // screen free to turn. Otherwise the fold decides: a folded device is held in landscape, and
    // one that lies flat may turn.
    for (auto change : {Case{"1", "ROTATION_90", false, false, LandscapeLeft},
                        {"1", "ROTATION_180", true, false, Portrait},
                        {"1", "ROTATION_UNKNOWN", false, false, AutoRotation},
                        {"0", "ROTATION_0", true, false, LandscapeLeft},
                        {"0", "ROTATION_0", true, true, AutoRotation}}) {
        // The fold has to be set before the change is published, since the message itself speaks
        // only of window and rotation.
        device.foldable = change.foldable;
        device.foldState = change.unfolded ? std::optional<std::string>("FLAT") : std::nullopt;
        // Doubled braces stand for single ones, so the first case sends {"isMultiWindow": "1",
        // "rotation": "ROTATION_90" }.
        device.configurationChanged.Publish(
            Format(R"({{"isMultiWindow": "{0}", "rotation": "{1}" }})", change.multiWindow, change.rotation));
        Run(0.1f);
        EXPECT_EQ(device.orientation, change.wanted) << change.multiWindow << change.rotation;
    }
}

TEST_F(StartTest, OnlyDevelopersFindTheirControlsOnTheTitle) {
    OpenTitle();
    // Searched by name in the scene: the controls have to exist in a build for developers and be
    // absent from others.
    for (const char* control : {"Player id", "Reset", "Reset for now"})
        EXPECT_EQ(bool(Find::ByName(control)), FOR_DEVELOPERS) << control;
}
