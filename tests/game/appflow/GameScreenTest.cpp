/*
 * Follows the game screen through changes of scene, failed logins, a start that hangs and stopped
 * time, and checks the helpers that read progress and switch a panel's controls. The tests take
 * the running game from their fixture and define bare scenes as targets, so that a change of scene
 * has somewhere to arrive. Failures are provoked at the backend or by asking for something that is
 * not there, and are then answered by clicking the dialog's own buttons. Several tests depend on
 * exact waits, because an animation or a time limit has to be caught halfway.
 */
#include "engine/services/Hardware.h"
#include "engine/services/HostedBackend.h"
#include "engine/ui/AnimatedElement.h"
#include "game/appflow/LevelLoader.h"
#include "game/appflow/TimeController.h"
#include "game/appflow/UIElementHelpers.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/LoadingProgress.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/progress/NPCRewardItem.h"
#include "tests/game/appflow/RunningGame.h"

using GameScreenTest = RunningGame;

TEST_F(GameScreenTest, AChangeLeadsThroughTheTransitionInItsTimeEvenWhileTheWorldStands) {
    DefineBare("There");
    // The world's time stands at 0 from here on, so the change must run on real time, which is
    // also what is measured.
    TimeController::StopTime("test");
    float start = Time::RealNow();
    GameScreen::Instance()->LoadSceneByDefaults("There");
    ASSERT_TRUE(Reaches("Transition"));
    ASSERT_TRUE(Reaches("There"));
    // The waits add up to 1.35 seconds. The change may not be quicker than that, nor take longer
    // than 1.62, which is a fifth more.
    constexpr float WAITS = 0.5f + 0.5f + 0.25f + 0.1f;
    EXPECT_GE(Time::RealNow() - start, WAITS);
    EXPECT_LE(Time::RealNow() - start, WAITS * 1.2f);
    EXPECT_TRUE(LoadingDialog::Instance());  // until the new scene says that it is ready
}

TEST_F(GameScreenTest, AMissingSceneLeadsToTheTitleWithNothingInFrontOfIt) {
    ExpectedErrors expected{"Tried to load a scene that didn't exist"};
    GameScreen::Instance()->LoadLevel(7, 7, false);
    ASSERT_TRUE(Reaches("Intro"));
    Run(1);
    EXPECT_TRUE(Dialogs::All().empty());
    // An empty list of dialogs is not enough: Play must also be reachable, with nothing lying over
    // it.
    EXPECT_TRUE(Sight::Reachable(*Sight::Require("Play")));
}

TEST_F(GameScreenTest, AFailedLoginIsTriedAgainWhenThePlayerSaysSo) {
    auto& player = PlayerData::Instance();
    // Two logins fail: the first attempt and the first retry. The second click on Retry makes the
    // third attempt, which gets through.
    HostedBackend::Get().MakeFail("Login", ServiceErrorCode::ServiceUnavailable, 2);
    player.playerDataLoaded = false;
    player.StartDefaultLogin();
    for (int failure = 0; failure < 2; failure++) {
        Run(1);
        EXPECT_TRUE(Sight::TextShows("The service is resting. Please try again soon."));
        EXPECT_FALSE(player.playerLogin->loggedIn.Get());
        Click("Retry");
    }
    EXPECT_TRUE(Dialogs::All().empty());
    EXPECT_TRUE(player.playerLogin->loggedIn.Get());
}

TEST_F(GameScreenTest, AnErrorWithoutRetryRestartsAtTheTitleFromWhichTheGameGoesOn) {
    // Play leads to this scene, so it has to be defined before the title is reached.
    DefineBare("BookshelfCutscene");
    // This call is made for the error it brings, one whose dialog offers Restart in place of
    // Retry.
    PlayFabWrapper::Instance().AddFriend(InputFieldType::Password, "x");
    Click("Restart");
    ASSERT_TRUE(Reaches("Intro"));
    EXPECT_FALSE(PlayerData::Instance().playerDataLoaded);
    Click("Play");
    EXPECT_TRUE(Reaches("BookshelfCutscene"));
    EXPECT_GE(RunUntil([] { return Dialogs::All().empty(); }), 0);  // its loading page goes by itself
}

TEST_F(GameScreenTest, AStartThatHangsIsGivenUpAndWrittenDown) {
    auto& watchdog = LoadingProgress::Instance();
    PlayerData::Instance().LoginTagList = {"pending"};
    watchdog.Reset();
    // Progress starts the watch again, as does the internal progress 15 seconds later. After 19
    // further seconds, 34 in all, the start is not given up yet, and after 21 it is. The limit
    // therefore runs from the latest sign of life and not from the beginning.
    watchdog.AddProgress(LoadingProgress::Progress::Platform_Setting, true);
    Run(15);
    watchdog.AddInternalProgress("Still here");
    Run(19);
    EXPECT_FALSE(Dialogs::AnyOpen());
    Run(2);
    // The written entry carries the second at which it was made, here 15.
    EXPECT_THAT(Files::Read("LoadingProgressHang.json").value_or(""), testing::HasSubstr("Still here(15"));
    EXPECT_TRUE(PlayerData::Instance().LoginTagList.empty());
    Click("Re-Login");
    EXPECT_TRUE(Reaches("Intro"));
}

TEST_F(GameScreenTest, TimeStaysStoppedWhileADialogIsOpenUnlessForced) {
    TimeController::SlowTime("test");
    EXPECT_FLOAT_EQ(Time::Scale(), 0.33f);
    TimeController::StopTime("test");
    DialogController::GetInstance()->ShowAlert("Title", "Message");
    // Neither slowing nor resuming may move the time while the alert is open. The forced call gets
    // through although the alert has not been closed.
    TimeController::SlowTime("test");
    TimeController::ResumeTime("test");
    EXPECT_EQ(Time::Scale(), 0);
    TimeController::ResumeTime("test", true);
    EXPECT_EQ(Time::Scale(), 1);
}

// IsFurthestStage() has three answers: 1 for yes, 0 for no and -1 while the player's data is not
// loaded.
TEST_F(GameScreenTest, StagesUpToTheFurthestAreCleared) {
    EXPECT_FALSE(GameScreen::IsClearedStage(2, 1));
    struct Case {
        const char* furthest;
        int isFurthest;
        bool cleared;
    };
    // Stage 2x1 is asked about throughout. It counts as cleared when it is itself the furthest,
    // and when 2x4 or 3x1 is. With 1x5 it does not, since the first number decides before the
    // second. A text that cannot be read as a stage clears nothing.
    for (auto [furthest, isFurthest, cleared] : {Case{"Level_2x1", 1, true},
                                                 {"Level_2x4", 0, true},
                                                 {"Level_3x1", 0, true},
                                                 {"Level_1x5", 0, false},
                                                 {"?", 0, false}}) {
        Store("FurthestStage", furthest);
        EXPECT_EQ(GameScreen::IsFurthestStage(2, 1), isFurthest) << furthest;
        EXPECT_EQ(GameScreen::IsClearedStage(2, 1), cleared) << furthest;
    }
    PlayerTitleData::Instance().dataLoaded = false;
    EXPECT_EQ(GameScreen::IsFurthestStage(2, 1), -1);
}

TEST_F(GameScreenTest, WhoLeftBeforeDrawingThePickaxeIsTaughtAgain) {
    auto& player = PlayerData::Instance();
    NPCRewardItem blueprint;
    blueprint.item.SetItemByItemId("Blueprint", "PickaxeToolBlueprint");
    // Receiving the blueprint is what leaves the pickaxe tutorial incomplete, as the next line
    // makes sure.
    blueprint.GiveItemToPlayer(CurrencyType::None);
    ASSERT_TRUE(player.IncompletedPickaxeTutorial());
    Store("FurthestStage", "Level_1x1");
    player.AddSeenCutscene(1, 1, 8);

    DefineBare("Level_1x1");
    // The level has to be the active scene before the repair is called.
    Scenes::Load("Level_1x1");
    LevelLoader::FixBrokenTutorial();
    EXPECT_FALSE(player.IncompletedPickaxeTutorial());
    // The mark that AddSeenCutscene(1, 1, 8) left is taken back, so that the flight which begins
    // the lesson can be shown again.
    EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("SeenCutSceneFlyThrough_1x1_8"), "False");
}

using PanelHelpersTest = RunningGame;

TEST_F(PanelHelpersTest, ControlsListenOnlyWhileTheirPanelStandsStill) {
    auto holder = SceneObject::Create("Panel", Find::ByName("Canvas"));
    auto panel = holder->AddComponent<AnimatedElement>();
    // Half a second for both ways, so that 0.2 seconds fall into the movement and one second lies
    // beyond it.
    panel->showing.seconds = panel->hiding.seconds = 0.5f;
    auto ornament = SceneObject::Create();
    auto button = SceneObject::Create()->AddComponent<Button>();
    auto activator = holder->AddComponent<UIElementObjectActivator>();
    activator->activatedObjects = {ornament};
    activator->selectables = {button};
    // Gives first whether the ornament is there and then whether the button can be used.
    auto after = [&](float seconds) {
        Run(seconds);
        return std::pair<bool, bool>(ornament->IsActive(), button->interactable);
    };
    EXPECT_EQ(after(1), std::pair(true, true));
    panel->Hide();
    // The two part here: the ornament stays visible until the panel has gone, while the button is
    // off as soon as the panel moves.
    EXPECT_EQ(after(0.2f), std::pair(true, false));
    EXPECT_EQ(after(1), std::pair(false, false));
    panel->Show();
    EXPECT_EQ(after(0.2f), std::pair(true, false));
    EXPECT_EQ(after(1), std::pair(true, true));
    // Hidden at once, without the animation, so 0.1 seconds are enough for both to be off.
    panel->Hide(true);
    EXPECT_EQ(after(0.1f), std::pair(false, false));
}

using FocusTest = RunningGame;

TEST_F(FocusTest, TheGameWaitsWhileAnotherWindowIsInFront) {
    for (bool focused : {false, true}) {
        // Tells the components of the loop what the platform would report. The loss of focus comes
        // first, so the test ends with the time running again.
        loop->ForEachComponent([&](Component& component) { component.OnApplicationFocus(focused); });
        EXPECT_EQ(Hardware::Get().TimeStandsStill(), !focused);
    }
}
