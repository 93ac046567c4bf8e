/*
 * Drives the dialog controller through its public calls: a test opens dialogs, presses their
 * buttons by name, lets time run and checks which callbacks ran. Note(word) makes a callback that
 * leaves its word; Heard() returns the words in order and starts afresh, so an extra Heard() in
 * between would swallow words that a later check expects. RatingTest builds on the same device to
 * follow the rating question from one completed stage to the next.
 */
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/Image.h"
#include "game/appflow/LoadingBar.h"
#include "game/gameplay_ui/dialogs/DialogButton.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/menus/account/ConnectDialog.h"
#include "game/progress/StatManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/DialogsDevice.h"

using DialogControllerTest = DialogsDevice;

TEST_F(DialogControllerTest, BoxesTakeTurnsAndOnlyTheShowingOneIsRegistered) {
    // A pressed button runs its own callback first and the box's closing callback after it, hence
    // "a gone ". The second box is requested while the first still shows, so it has to wait and
    // must not take over the entry.
    auto first = dialogs->ShowDialogBox("One", "", nullptr, {{"A", "a", Note("a")}}, Note("gone"));
    auto second = dialogs->ShowDialogBox("Two", "", nullptr, {{"B", "", {}, nullptr, Color{1, 0.6f, 0.6f}}});
    EXPECT_EQ(dialogs->GetOpenDialog(Type::DialogBox), first);
    Press("A");
    EXPECT_EQ(Heard(), "a gone ");
    EXPECT_EQ(dialogs->GetOpenDialog(Type::DialogBox), second);
    auto looks = OnTopDialog<DialogButton>("B");
    EXPECT_FALSE(looks->text->object.IsActive() || looks->icon->object.IsActive());
    EXPECT_EQ(looks->backing->color.Get(), (Color{1, 0.6f, 0.6f}));
    // Drops the entry by hand; CloseDialog then finds nothing to close and returns false.
    EXPECT_TRUE(DialogController::Deregister(Type::DialogBox));
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
    EXPECT_FALSE(dialogs->CloseDialog(Type::DialogBox));
}

TEST_F(DialogControllerTest, EveryDialogHasATemplate) {
    // Fields whose name ends in "Template" are taken as resource paths, so a new field with that
    // ending is checked without touching this test.
    TypeInfo::Of<DialogController>().ForEachField(dialogs.Get(), [](const Field& field, void* owner) {
        Any room;
        std::string path = field.Get(owner, room).Write().AsText();
        if (field.name.ends_with("Template")) EXPECT_TRUE(Resources::Load<Template>(path)) << path;
    });
}

TEST_F(DialogControllerTest, TheMissionsAreTheQuestsInHand) {
    dialogs->ShowMissionDialog(Note("closed"));
    Run(0.5f);
    EXPECT_EQ(WordsOnTopDialog("No quests"), Localization::Get("Dialogs/HubMission_No_NPCQuests_Available"));
    Press("CloseButton");
    EXPECT_EQ(Heard(), "closed ");
}

TEST_F(DialogControllerTest, WhatCannotBeShownLetsTheCallerGoOn) {
    // The caller may be waiting for a callback, so a refused request still has to run one. For the
    // box without buttons it is the last one, "failed", and not "hidden".
    EXPECT_FALSE(dialogs->ShowDialogBox("No buttons", "", nullptr, {}, Note("hidden"), Note("failed")));
    dialogs->missionTemplate = "Interface/Nothing";
    dialogs->ShowMissionDialog(Note("missions"));
    dialogs->ShowLevelDialog(Note("no stage"));
    dialogs->ShowConfirmDialog("", {}, Note("no yes"), true);
    EXPECT_EQ(Heard(), "failed missions no stage no yes ");
    EXPECT_TRUE(Dialogs::All().empty());
}

TEST_F(DialogControllerTest, QuestionsKeepOffOtherDialogsUnlessTheyAreTold) {
    dialogs->ShowRewardedAdHealthDialog(Note("first"));
    dialogs->ShowRewardedAdHealthDialog(Note("second"));
    // With false at the end, a question gives way to a dialog that is already open: it does not
    // appear and its second callback runs at once. With true it opens on top.
    dialogs->ShowConfirmDialog("jump", Note("yes"), Note("no"), false);
    dialogs->ShowQuitDialog(Note("quit"), Note("stay"), false);
    EXPECT_EQ(Heard(), "no stay ");
    dialogs->ShowConfirmDialog("jump", Note("yes"), Note("no"), true);
    EXPECT_EQ(WordsOnTopDialog("Message"), "Do you want to jump?");
    Press("Yes");
    // Yes runs both callbacks, so the second one means that the question is over, not that the
    // answer was no.
    EXPECT_EQ(Heard(), "yes no ");
    dialogs->ShowQuitDialog(Note("quit"), {}, true);
    EXPECT_TRUE(dialogs->HasDialog(Type::QuitDialog));
    Press("No");
    Press("CloseButton");
    EXPECT_EQ(Heard(), "first ");
}

TEST_F(DialogControllerTest, ADialogThatFadesDoesNotTakeItsSuccessorsEntryAlong) {
    auto old = dialogs->ShowConnectDialog(ConnectDialogPage::Waiting, "", Note("old"));
    Run(0.5f);
    // Hiding only starts the fade, so the next dialog registers under the same type while the old
    // object still exists. When the old one goes at last, it must leave an entry that is no longer
    // its own.
    dialogs->HideConnectDialog();
    auto next = dialogs->ShowConnectDialog(ConnectDialogPage::Result);
    Run(1);
    EXPECT_EQ(Heard(), "old ");
    EXPECT_FALSE(old);
    EXPECT_EQ(ConnectDialog::Open(), next);
    next->object.DestroyNow();
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
}

TEST_F(DialogControllerTest, OneLoadingPageServesTwoScenesAndTakesItsBlackoutAlong) {
    auto page = dialogs->ShowLoadingDialog(Note("loaded"));
    EXPECT_NE(page->hintText->text.Get(), "");
    Enter("Elsewhere");
    EXPECT_EQ(dialogs->ShowLoadingDialogComingSoon(""), page);
    EXPECT_EQ(Dialogs::All().size(), 2u);
    // The target creeps from 0.5 to 0.549 within one second, and the bar has to keep climbing
    // although it gets a new target in each frame.
    for (int frame = 0; frame < 50; frame++) {  // a load tells its progress every frame
        page->UpdateSlider(0.5f + frame * 0.001f);
        Run(0.02f);
    }
    EXPECT_GT(page->loadingBar->Value(), 0.4f);
    page->UpdateSlider(1);
    Run(12);
    EXPECT_NEAR(page->loadingBar->Value(), 0.95f, 0.001f);
    EXPECT_EQ(page->hintText->text.Get(), Localization::Get("Dialogs/Loading_ComingSoon"));
    page->Finish();
    Run(1);
    EXPECT_EQ(Heard(), "loaded ");
    EXPECT_TRUE(Dialogs::All().empty());

    dialogs->ShowLoadingDialog()->Abandon();
    EXPECT_TRUE(Dialogs::All().empty());
}

TEST_F(DialogControllerTest, TheLevelsNameShowsForThreeSeconds) {
    Enter("Level_1x1");
    dialogs->ShowLevelDialog(Note("read"));
    EXPECT_EQ(WordsOnTopDialog("Message"), "Stage 1: " + Localization::Get("LevelDetails/Title_Stage_1x1"));
    Run(2.9f);
    EXPECT_EQ(Heard(), "");
    Run(0.5f);
    EXPECT_EQ(Heard(), "read ");
}

TEST_F(DialogControllerTest, WhoDoesNotWantToContinueIsAskedAgainAndMayGoBack) {
    dialogs->ShowContinueDialog("Level_2x3");
    std::string question = WordsOnTopDialog("Message");
    EXPECT_THAT(question, testing::HasSubstr("2-3"));
    Press("No");
    EXPECT_NE(WordsOnTopDialog("Message"), question);
    Press("No");
    EXPECT_EQ(WordsOnTopDialog("Message"), question);
}

TEST_F(DialogControllerTest, AnOldVersionIsSentToTheStoreByOneBoxAtATime) {
    auto& version = Fetch(R"({"ANDROID_VERSION": "999.0.0", "GP_URL": "the store"})");
    ASSERT_FALSE(version.isLatest);
    // Two checks while the box is open must not stack two boxes. After Ok the next check opens it
    // again, so one answer does not settle the matter.
    EXPECT_FALSE(version.CheckAndHandleForcedUpdate());
    EXPECT_FALSE(version.CheckAndHandleForcedUpdate());
    EXPECT_EQ(Dialogs::All().size(), 1u);
    EXPECT_EQ(WordsOnTopDialog("Title"), Localization::Get("Dialogs/Forced_Update_Title"));
    Complaints refused;  // it is no web address, so no browser opens
    Press("Ok");
    EXPECT_THAT(refused.Take(), testing::Contains(testing::HasSubstr("the store")));
    EXPECT_TRUE(Dialogs::All().empty());
    EXPECT_FALSE(version.CheckAndHandleForcedUpdate());
    EXPECT_EQ(Dialogs::All().size(), 1u);
}

// Completes stages with a rating level already fetched. The word "next" tells when the game goes
// on, which a rating question between the stage and the next one delays.
struct RatingTest : DialogsDevice {
    RatingTest() { Fetch(R"({"ANDROID_RATING_LEVEL": 1, "GP_URL": "the store"})"); }
    void Complete(const char* stage) {
        Enter(stage);
        dialogs->ShowLevelCompleteDialog(Note("next"));
        Press("Continue");
    }
    static std::string Record() { return WriteRecord(DialogController::GetAppRating()); }
};

TEST_F(RatingTest, TheFirstTwoStagesOnlyCount) {
    Complete("Level_1x1");
    Complete("Level_1x2");
    EXPECT_EQ(Heard(), "next next ");
    EXPECT_EQ(Record(), R"({"rated":false,"denied":false,"levelCompleted":2})");
    // Two stages are on record, so the third brings up the question. Closing the box without an
    // answer must still let the caller go on.
    Complete("Level_1x3");
    EXPECT_EQ(Heard(), "");
    dialogs->CloseDialog(Type::DialogBox);  // as the back key does
    Run(1);
    EXPECT_EQ(Heard(), "next ");
}

TEST_F(RatingTest, EveryAnswerIsKeptAndLetsTheGameGoOnOnce) {
    // Later sets neither flag, RateNow sets rated, and both ways of refusing set denied. The count
    // is expected to be 0 in each row.
    const struct {
        const char *first, *second;
        bool rated, denied;
    } CASES[] = {{"No", "Ok", false, true},
                 {"Yes", "NoThanks", false, true},
                 {"Yes", "Later", false, false},
                 {"Yes", "RateNow", true, false}};
    for (auto [first, second, rated, denied] : CASES) {
        DialogController::ResetAppRating();
        Complete("Level_2x1");
        Press(first);
        EXPECT_EQ(Heard(), "") << second;
        Press(second);
        EXPECT_EQ(Heard(), "next ") << second;
        EXPECT_EQ(Record(), WriteRecord(DialogController::AppRating{rated, denied, 0})) << second;
    }
    // The last row left rated set, so this stage brings no question.
    Complete("Level_2x2");
    EXPECT_EQ(Heard(), "next ");
}
