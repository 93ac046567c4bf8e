/*
 * Opens the game's dialogs and checks what they change outside themselves: the purse, the saved
 * player data, the time scale, the sound and the tokens at the service. A test sets up the shared
 * singletons first, opens a dialog through the controller or from its template, presses buttons by
 * name and lets time run. Start() stands for a new launch of the program, so a value read after it
 * shows what was really kept. AllowAds and LogIn prepare the ad network and the service for the
 * tests that need them.
 */
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/services/AdNetwork.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "game/appflow/IBlackout.h"
#include "game/audio/FMODController.h"
#include "game/backend/DropsManager.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/AppVersion.h"
#include "game/gameplay_ui/dialogs/Blackout.h"
#include "game/gameplay_ui/dialogs/DebugDialog.h"
#include "game/gameplay_ui/dialogs/DialogBox_AssetBundle.h"
#include "game/gameplay_ui/dialogs/EscapeCaster.h"
#include "game/gameplay_ui/dialogs/LevelCompleteDialog.h"
#include "game/gameplay_ui/dialogs/TimescaleControl.h"
#include "game/gameplay_ui/dialogs/TogglePause.h"
#include "game/gameplay_ui/dialogs/TosDialogs.h"
#include "game/level/DungeonManager.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/UntakenLoot.h"
#include "game/services/VersionManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/DialogsDevice.h"

struct GameDialogsTest : DialogsDevice {
    // DungeonName is static and outlives the test, so a name left here would still be there for
    // the next one.
    ~GameDialogsTest() override { DungeonManager::DungeonName.clear(); }

    static int Owned(CurrencyType type) { return PlayerData::Instance().currencyManager->Balance(type); }
    void LogIn() {
        PlayerData::Instance().playerLogin->WhenLoggedInToService([] {});
        Run(2);
    }
    // Asks the service itself, not the purse, so that the two can be compared. Without an answer
    // within 0.2 seconds the result stays -1, which no expected balance equals.
    int TokensAtTheService() {
        int tokens = -1;
        PlayFabWrapper::Instance().GetRechargableCurrency(
            [&](auto& result) { tokens = result.VirtualCurrency.at("TO"); }, {});
        Run(0.2f);
        return tokens;
    }
    // A film lasts three seconds here, so tests that wait for its end run four seconds or more.
    LocalAdNetwork& AllowAds() {
        auto& network = AdNetwork::Use<LocalAdNetwork>();
        network.cardSeconds = 3;
        PlayerData::Instance().SaveFurthestStageReached("Level_2x1");
        Fetch();
        return network;
    }
};

TEST_F(GameDialogsTest, AChestPaysOnceHoweverItIsClosed) {
    DropsManager::Instance().Init();
    dialogs->ShowClaimRewardDialog("AdPages");
    EXPECT_FALSE(OnTopDialog<Button>("Claim"));
    Press("Chest");
    std::string shown = WordsOnTopDialog("Amount");
    Press("Claim");
    EXPECT_EQ(ToText(Owned(CurrencyType::PG)), shown);
    EXPECT_FALSE(dialogs->AnyDialogsOpen());

    // A table that is not known still pays 30 IK. The three rounds leave the chest unopened and
    // end by hiding, by quitting and by a kill, and the balance climbs 30, 60, 90: a lower sum
    // would mean a lost reward, a higher one a reward paid twice.
    dialogs->ShowClaimRewardDialog("No such table");
    Run(0.1f);
    Dialogs::HideAll();
    Run(1);
    EXPECT_EQ(Owned(CurrencyType::IK), 30);

    dialogs->ShowClaimRewardDialog("No such table");
    Run(0.1f);
    loop->Quit();
    loop->Step(0.02f);
    Start();
    EXPECT_EQ(Owned(CurrencyType::IK), 60);

    AddDialogScreen()->ShowClaimRewardDialog("No such table");
    Run(0.1f);
    // This start comes without an orderly end, so the reward has to come from what UntakenLoot
    // kept, and it is paid by Credit.
    Start();  // killed
    UntakenLoot::Credit();
    EXPECT_EQ(Owned(CurrencyType::IK), 90);
}

TEST_F(GameDialogsTest, UnlockingAStageNamesItsPriceAndWaitsForTheAnswer) {
    int unlocks = 0;
    // Cancel must leave the counter alone, so the two rounds add up to one unlock.
    for (const char* answer : {"Cancel", "Confirm"}) {
        dialogs->ShowUnlockStageAvailable([&] { unlocks++; }, "2.1", 30);
        EXPECT_NE(WordsOnTopDialog("Message").find("30"), std::string::npos);
        EXPECT_NE(WordsOnTopDialog("Message").find("2.1"), std::string::npos);
        Press(answer);
    }
    EXPECT_EQ(unlocks, 1);
    dialogs->ShowUnlockStageUnavailable();
    Press("Cancel");
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
}

TEST_F(GameDialogsTest, AFilmForHealthBeginsACooldownThatIsKept) {
    auto& network = AllowAds();
    VersionManager::Instance().RemoteSettingsRewardAdHealthCooldown = 2.5f;
    // Without an ad the failure box opens over the health dialog. Time has to stay at 0 after that
    // box closes, because the health dialog is still open beneath it and is used for the second
    // try.
    network.hasAds = false;
    dialogs->ShowRewardedAdHealthDialog();
    Press("Watch");
    EXPECT_EQ(WordsOnTopDialog("Title"), Localization::Get("Dialogs/DeathMenu_AdFail_Title"));
    Press("OK");
    EXPECT_EQ(Time::Scale(), 0) << "nothing may hurt the hero meanwhile";
    network.hasAds = true;
    Press("Watch");
    Run(4);
    EXPECT_EQ(WordsOnTopDialog("Message"), Localization::Get("Dialogs/Rewarded_Ad_Health_Complete"));
    Press("OK");
    EXPECT_EQ(Time::Scale(), 1);

    dialogs->ShowRewardedAdHealthDialog();
    EXPECT_FALSE(OnTopDialog<Button>("Watch")->CanInteract());
    // The cooldown of 2.5 hours reads 02:30:00; the pattern allows for up to ten seconds since the
    // film.
    EXPECT_THAT(WordsOnTopDialog("Clock"), testing::MatchesRegex("02:30:00|02:29:5."));
    Press("CloseButton");
    EXPECT_EQ(Time::Scale(), 1);

    constexpr const char* IN_A_THOUSAND_YEARS = "32503680000";
    // The stored end lies further ahead than a cooldown of 2.5 hours could put it, so it is not
    // honoured and the button stays usable.
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData("AdHealthCooldown", IN_A_THOUSAND_YEARS);
    dialogs->ShowRewardedAdHealthDialog();
    EXPECT_TRUE(OnTopDialog<Button>("Watch")->CanInteract()) << "the clock was set back since";
}

TEST_F(GameDialogsTest, SilenceAndWaitingPageEndWithTheDialogThatPlaysTheAd) {
    AllowAds();
    Resources::Load<Template>("Prefabs/Sound")->Instantiate();
    LogIn();
    // With the full 40 tokens the dialog shows no AddToken button, so some are spent first.
    PlayerData::Instance().currencyManager->SubstractVirtualCurrency(5, CurrencyType::TO);
    dialogs->ShowDungeonEntryDialog();
    Press("AddToken");
    Press("Yes");
    EXPECT_TRUE(FMODController::Instance()->MasterMute());
    EXPECT_TRUE(dialogs->HasDialog(Type::ConnectDialog));
    // The dialog goes while its ad is playing. The mute and the waiting page must end with it, or
    // the game would stay silent behind a page that nothing closes.
    dialogs->GetOpenDialog(Type::DungeonEntry)->object.Destroy();
    Run(0.5f);
    EXPECT_FALSE(FMODController::Instance()->MasterMute());
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
}

TEST_F(GameDialogsTest, DungeonTokensAreTakenAndGivenAtTheService) {
    AllowAds();
    dialogs->ShowDungeonEntryDialog();
    Run(0.05f);
    EXPECT_EQ(WordsOnTopDialog("Tokens"), "(...)");
    EXPECT_FALSE(OnTopDialog<Button>("Enter")->CanInteract()) << "the first tokens are still on their way";
    Run(2);
    EXPECT_EQ(WordsOnTopDialog("Tokens"), "(40)");
    EXPECT_TRUE(OnTopDialog<Button>("Enter")->CanInteract());
    EXPECT_FALSE(OnTopDialog<Button>("AddToken"));
    Press("Close");

    // 40 minus 31 leaves 9, one short of the 10 that an entry costs. Enter is refused and the
    // service still has 9; the film adds one, and the entry then takes the 10 from service and
    // purse alike.
    PlayerData::Instance().currencyManager->SubstractVirtualCurrency(31, CurrencyType::TO);
    dialogs->ShowDungeonEntryDialog();
    Run(1);
    EXPECT_THAT(WordsOnTopDialog("Clock"), testing::MatchesRegex("9:5."));
    Press("Enter");
    EXPECT_EQ(WordsOnTopDialog("Title"), Localization::Get("Dialogs/Dungeon_NeedTokenTitle"));
    Press("Ok");
    EXPECT_EQ(TokensAtTheService(), 9);

    Press("AddToken");
    Press("Yes");
    Run(5);
    EXPECT_EQ(WordsOnTopDialog("Tokens"), "(10)");
    GameScreen::Instance()->DestroyNow();  // so that the dungeon is not loaded
    Press("Enter");
    EXPECT_EQ(TokensAtTheService(), 0);
    EXPECT_EQ(Owned(CurrencyType::TO), 0);
    EXPECT_THAT(DungeonManager::DungeonName,
                testing::MatchesRegex("Dungeon_Castle_TimeAttack_[12]_Easy_[1-9]"));
}

TEST_F(GameDialogsTest, TheFirstDungeonTokensShowThoughTheDrawingsAreStillBeingSent) {
    dialogs->ShowDungeonEntryDialog();
    // Steps single frames, at most 100 of 0.02 seconds, and stops at the first that shows the
    // tokens. The possessions are then still on their way, which proves that the dialog did not
    // wait for them.
    for (int frame = 0; frame < 100 && WordsOnTopDialog("Tokens") != "(40)"; frame++) loop->Step(0.02f);
    EXPECT_TRUE(PlayerData::Instance().playerLogin->possessions.IsRunning());
    EXPECT_EQ(WordsOnTopDialog("Tokens"), "(40)");
}

TEST_F(GameDialogsTest, ADungeonThatIsNeverReachedCostsNothing) {
    // Restarts without an orderly end and credits what is still open. A payment is open until
    // HeroArrived: 25 - 10 = 15 goes back to 25 after the first kill, while after the arrival the
    // 15 remain.
    auto tokensAfterKill = [this] {
        Start();
        UntakenLoot::Credit();  // as the next scene does
        return Owned(CurrencyType::TO);
    };
    PlayerData::Instance().currencyManager->PurchaseCurrency(25, CurrencyType::TO);
    DungeonManager::PayEntry(10);
    EXPECT_EQ(Owned(CurrencyType::TO), 15);
    EXPECT_EQ(tokensAfterKill(), 25);

    DungeonManager::PayEntry(10);
    SceneObject::Create()->AddComponent<DungeonManager>();
    {
        // The bare scene makes the manager report an error about GrindableArea. The inner block
        // confines the allowance to this short run.
        ExpectedErrors missing{"GrindableArea"};
        Run(0.1f);
    }
    DungeonManager::HeroArrived();
    EXPECT_EQ(tokensAfterKill(), 15);
}

TEST_F(GameDialogsTest, StarsFollowWhatWasFound) {
    // Three stars mean that nothing is missing, which includes a stage with nothing to find.
    // Otherwise two are given if something was found and one if nothing was: with the one crystal,
    // {2, 0} gives two and {0, 1} gives one.
    const struct {
        int crystals, buddies, stars;  // to find; the player has one crystal
    } CASES[] = {{0, 0, 3}, {1, 0, 3}, {2, 0, 2}, {1, 1, 2}, {0, 1, 1}};
    auto crystal = std::make_shared<ItemInstance>();
    crystal->ItemId = crystal->ItemClass = crystal->ItemInstanceId = "HeartCrystal";
    crystal->CustomData = TextMap{{"LevelFound", "1x1"}};
    PlayerData::Instance().AddPurchasedItemsToInventory({crystal});
    for (auto [crystals, buddies, stars] : CASES) {
        Enter("Level_1x1");
        StageDetail stage{{.number = 1}};
        if (crystals) stage.collectible.push_back({"", ProgressType::HeartCrystal, crystals});
        if (buddies) stage.collectible.push_back({"", ProgressType::ColorBuddy, buddies});
        auto table = SceneObject::Create()->AddComponent<LevelDetails>();
        table->levelsIncluded = {1};
        table->levels = {{{.number = 1}, {stage}}};
        dialogs->ShowLevelCompleteDialog();
        Run(0.1f);
        EXPECT_EQ(OnTopDialog<LevelCompleteDialog>("LevelComplete")->starsToFill, stars)
            << crystals << buddies;
        Press("Continue");
    }
    EXPECT_TRUE(PlayerData::Instance().IsPlayerPassedLevel("Level_1x1"));
}

TEST_F(GameDialogsTest, AStageThatIsNotInTheBookLeavesTheStoryWhereItWas) {
    Enter("Level_9x1");
    // The table covers area 1 alone, so stage 9x1 has no entry. Completing it must not be booked
    // on the first stage instead.
    SceneObject::Create()->AddComponent<LevelDetails>()->levelsIncluded = {1};
    dialogs->ShowLevelCompleteDialog();
    EXPECT_FALSE(PlayerData::Instance().IsPlayerPassedLevel("Level_1x1"));
}

TEST_F(GameDialogsTest, AcceptedTermsAreKeptAndNotAskedForAgain) {
    dialogs->ShowTosConfirmPanel(Note("accepted"));
    Press("Accept");
    EXPECT_EQ(Heard(), "accepted ");
    EXPECT_TRUE(Start().HasAcceptedToS());
    // Opened from its template, not through the controller; with the terms accepted the page has
    // to go away by itself.
    Dialogs::Show({.templateName = "Interface/Dialogs/Tos"});
    Run(1);
    EXPECT_TRUE(Dialogs::All().empty());
}

TEST_F(GameDialogsTest, CheatsNeedALoginAndWriteWhatPlayWrites) {
    auto debug = dialogs->ShowDebugDialog({});
    EXPECT_FALSE(OnTopDialog<Button>("SetLevel")->CanInteract());
    LogIn();
    SceneObject::Create()->AddComponent<LevelDetails>()->levelsIncluded = {1, 2};
    // Asks for the dialog again now that there is a login and a table of areas. The pointer from
    // the first call stays in use, so this call must bring the open page up to date and not
    // replace it.
    dialogs->ShowDebugDialog({});
    auto& player = PlayerData::Instance();
    debug->LevelListDropDown->SetValue(3);
    Press("SetLevel");
    EXPECT_TRUE(player.IsPlayerPassedLevel("Level_1x3"));
    EXPECT_FALSE(player.IsPlayerPassedLevel("Level_2x1"));

    debug->NPCListDropDown->SetValue(1);
    Press("Rescue");
    EXPECT_TRUE(player.GetCurrentRescueStatusFromPlayerTitleData(EnumValues<NPCType>()[1]));
    EXPECT_EQ(debug->SetRescue->Label(), "Unrescue");

    size_t items = player.GetInventoryItems("").size();
    debug->ItemAmount->SetValue("0");
    Press("Give");
    EXPECT_EQ(WordsOnTopDialog("Log"), "Please at least give one item to player");
    // Three pieces arrive as a single inventory entry, so the size grows by 1.
    debug->ItemAmount->SetValue("3");
    Press("Give");
    EXPECT_EQ(player.GetInventoryItems("").size(), items + 1);

    debug->DungeonDifficultyNumber->SetValue("5");
    debug->DungeonRandomToggle->Flip();
    EXPECT_EQ(DungeonManager::DungeonName, "Dungeon_Castle_TimeAttack_1_Easy_5");

    // Gives Clear something to take away. The save further down writes what is still in memory, so
    // progress that had been cleared on disk alone would come back with the next start.
    player.currencyManager->LocalAddCurrency(7, CurrencyType::IK);
    Press("Clear");
    Press("Yes");
    Run(2);
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
    EXPECT_EQ(Owned(CurrencyType::IK), 0);
    EXPECT_FALSE(player.IsPlayerPassedLevel("Level_1x3"));
    PlayerTitleData::Instance().SaveInBackground();  // as at the program's end
    EXPECT_FALSE(Start().IsPlayerPassedLevel("Level_1x3"));
}

TEST_F(GameDialogsTest, ACheatDeletesNoFolderThatAnIdLeadsOutTo) {
    // The file lies in the folder of another id. The cheat has to report that it is unable to
    // delete and leave the file in place.
    ASSERT_TRUE(Files::Write("SketchbookDrawings/user_data/other/hero.png", "kept"));
    PlayFabWrapper::Instance().PlayFabId = "";
    ExpectedErrors expected{"Unable to delete"};
    dialogs->ShowDebugDialog({})->ClearPlayerSketchbookDirectory();
    EXPECT_TRUE(Files::Exists("SketchbookDrawings/user_data/other/hero.png"));
}

TEST_F(GameDialogsTest, ABlackoutFollowsItsScenesReadiness) {
    struct SlowScene : Component, IBlackout {
        Property<bool>& IsReady() override { return ready; }
        Property<bool> ready;
    };
    auto scene = SceneObject::Create()->AddComponent<SlowScene>();
    auto holder = SceneObject::Create();
    // The holder stays inactive until both fields are set, so that the blackout does not start
    // without its picture and its scene.
    holder->SetActive(false);
    auto blackout = holder->AddComponent<Blackout>();
    blackout->blackoutUI = holder->AddComponent<AnimatedElement>();
    blackout->blackoutInterfaceGO = &scene->object;
    holder->SetActive(true);
    // Goes through both states twice, since a blackout that heeded only the first change would
    // pass a shorter run.
    for (bool ready : {false, true, false, true}) {
        scene->ready = ready;
        Run(0.1f);
        EXPECT_EQ(blackout->blackoutUI->IsVisible(), !ready);
    }
}

TEST_F(GameDialogsTest, APausingObjectGivesTimeBackUnlessADialogIsOpen) {
    auto pause = SceneObject::Create()->AddComponent<TogglePause>();
    EXPECT_EQ(Time::Scale(), 0);
    pause->object.SetActive(false);
    EXPECT_EQ(Time::Scale(), 1);
    pause->object.SetActive(true);
    dialogs->ShowAlert("", "");
    // The open alert needs the standstill too, so the pause may not set the scale back to 1 as it
    // goes.
    pause->object.DestroyNow();
    EXPECT_EQ(Time::Scale(), 0);
}

TEST_F(GameDialogsTest, TheDownloadQuestionKnowsOnlyItsLatestAnswers) {
    auto box = Resources::Load<Template>("Interface/Dialogs/Download")
                   ->Instantiate()
                   ->GetComponent<DialogBox_AssetBundle>();
    box->Show("", "", Note("old"), {});
    // Showing the box again replaces its answers. If the callbacks piled up, one click would run
    // both.
    box->Show("", "", Note("new"), {});
    box->confirmButton->Click();
    EXPECT_EQ(Heard(), "new ");
    EXPECT_FALSE(box->object.IsActive());
}

TEST_F(GameDialogsTest, TheBackKeyClosesADialogOrPressesItsButton) {
    auto back = [this] {
        Run(0.5f);
        Overlays::GoBack();
        Run(0.5f);
    };
    dialogs->ShowRewardedAdHealthDialog(Note("health"));
    back();
    Time::SetScale(0);
    dialogs->ShowDungeonEntryDialog(Note("dungeon"));
    back();
    EXPECT_EQ(Heard(), "health dungeon ");
    EXPECT_EQ(Time::Scale(), 1);

    auto panel = SceneObject::Create()->AddComponent<EscapeCaster>();  // on no dialog
    panel->callAction.Subscribe(panel, Note("panel"));
    back();
    // An inactive caster must not answer the key, so its word is heard once for two presses.
    panel->object.SetActive(false);
    back();
    EXPECT_EQ(Heard(), "panel ");
}

TEST_F(GameDialogsTest, TheTimeButtonsReachZeroExactlyAndStayThere) {
    auto control = SceneObject::Create()->AddComponent<TimescaleControl>();
    ASSERT_EQ(control->object.IsActive(), FOR_DEVELOPERS);
    if (!FOR_DEVELOPERS) return;
    control->minusButton = SceneObject::Create()->AddComponent<Button>();
    control->plusButton = SceneObject::Create()->AddComponent<Button>();
    control->timeScaleText = SceneObject::Create()->AddComponent<Text>();
    Run(0.1f);
    // A click takes off 0.1, so nine lead from 1 to 0.1. Repeated float subtraction can leave a
    // tiny remainder at the tenth, which the exact comparison with 0 below would catch.
    for (int i = 0; i < 9; i++) control->minusButton->Click();
    EXPECT_EQ(control->timeScaleText->text.Get(), "0.1");
    control->minusButton->Click();
    control->plusButton->Click();
    EXPECT_EQ(Time::Scale(), 0);
}

TEST_F(GameDialogsTest, AChestMayHoldAnItemOfTheCatalog) {
    RewardDropsData table{"Crystal", {{1, {{"HeartCrystal", "HeartCrystal", 1, "No"}}}}};
    DropsManager::Instance().rewardDataList = std::make_shared<std::vector<RewardDropsData>>(1, table);
    dialogs->ShowClaimRewardDialog("Crystal");
    Press("Chest");
    Press("Claim");
    EXPECT_EQ(Owned(CurrencyType::IK), 0);
    EXPECT_EQ(Start().GetInventoryByItemClass("HeartCrystal").size(), 1u);
}

TEST_F(GameDialogsTest, ThePageOfTermsHasRoomForThemAllAndBeginsAtTheTop) {
    auto canvas = SceneObject::Create();
    canvas->AddComponent<Canvas>();
    auto page = Resources::Load<Template>("Interface/Dialogs/TosPage")
                    ->Instantiate(canvas)
                    ->GetComponent<TosSubDialog>();
    Run(0.1f);
    EXPECT_EQ(page->TOS_URLText->text.Get(), "For grown-ups");

    // 200 sentences of 8 characters and 199 blanks make 1799 characters, enough to outgrow the
    // page. They hold no comma or line break, which would split the imported row.
    std::string terms = Join(std::vector<std::string>(200, "Be kind."), " ");
    Localization::Import("Term,English [en]\nTos/FullText," + terms + "\nTos/URL,the terms\n");
    // Scrolls to the bottom, as y runs from 0 there to 1 at the top; the refresh has to bring the
    // page back up.
    page->TOSScrollView->SetPosition({0, 0});
    page->RefreshTOS();
    Run(0.1f);
    EXPECT_GT(page->ContentRect->Height(), 1000);
    EXPECT_NEAR(page->ContentRect->Height(), page->TOS_FullText->RenderedHeight(), 1);
    EXPECT_NEAR(page->TOSScrollView->Position().y, 1, 0.001f);

    Complaints refused;  // it is no web address, so no browser opens
    page->object.GetComponentInChildren<Button>()->Click();
    EXPECT_THAT(refused.Take(), testing::ElementsAre(testing::HasSubstr("the terms")));
}

TEST_F(GameDialogsTest, OnlyATapOnALinkInABoxOpensIt) {
    dialogs->ShowAlert("", "Please read <link=our rules>the rules</link>");
    Run(1);
    auto message = OnTopDialog<Text>("Message");
    Complaints refused;  // it is no web address, so no browser opens
    auto tapCharacter = [&](int index) {
        // Takes the middle between the caret positions before and after the character and goes 15
        // units up, so that the tap falls on the letter itself.
        Vector2 inside = (message->Caret(index) + message->Caret(index + 1)) / 2 + Vector2{0, 15};
        Vector2 place = message->transform.PointToWorld(inside).XY();
        for (auto kind : {Input::Happening::TouchDown, Input::Happening::TouchUp}) {
            Input::Feed({kind, Input::MOUSE_FINGER, place});
            Run(0.1f);
        }
    };
    // Positions count the visible characters without the tags: 2 lies in "Please", and "Please
    // read " fills 0 to 11, so 13 is the h of the linked "the".
    tapCharacter(2);
    EXPECT_THAT(refused.Take(), testing::IsEmpty());
    tapCharacter(13);
    EXPECT_THAT(refused.Take(), testing::ElementsAre(testing::HasSubstr("our rules")));
    EXPECT_TRUE(dialogs->AnyDialogsOpen());
}
