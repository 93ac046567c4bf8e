/*
 * Plays whole stories of devices and accounts: runs with and without the service, passwords,
 * changes from one account to another and calls that fail on the way. Start begins a run from what
 * lies on the device, StartAfterReconnecting one that has a login result, and TakeANewDevice
 * precedes a start on another device. The tests then ask PlayerData, PlayerTitleData and the files
 * what has come along. Time moves with Run, so answers and delayed saves need it before they can
 * be checked.
 */
#include <gmock/gmock.h>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/services/HostedBackend.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayFabCleanup.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PlayerLoggedIn.h"
#include "game/menus/account/PlayfabInfoPanel.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/FileService.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/DrawnMesh.h"
#include "game/progress/LevelStateManager.h"
#include "game/progress/NPCQuestController.h"
#include "tests/game/backend/AccountDevice.h"

using LoginTest = AccountDevice;

// The first start has the local id player0 and no login result. The second gets an id from the
// service and keeps Level_1x2 from before. The third must find the same id and the stage that was
// played in between.
TEST_F(LoginTest, AFirstStartALoginASaveAndARestart) {
    auto& player = Start();
    EXPECT_EQ(PlayFabWrapper::Instance().PlayFabId.Get(), "player0");
    player.StartDefaultLogin();
    EXPECT_TRUE(player.playerLogin->loggedIn.Get());
    EXPECT_FALSE(player.LastLoginResult()) << "nothing has to be asked while the data count as loaded";
    Play("Level_1x2");

    std::string id = StartAfterReconnecting().LastLoginResult()->PlayFabId;
    EXPECT_EQ(PlayFabWrapper::Instance().PlayFabId.Get(), id);
    EXPECT_EQ(PlayerData::Instance().id, Constants::EncodeTo64(id));
    EXPECT_EQ(Stage(), "Level_1x2") << "a new account takes over what was played without one";
    Play("Level_1x3");

    EXPECT_EQ(StartAfterReconnecting().LastLoginResult()->PlayFabId, id);
    EXPECT_EQ(Stage(), "Level_1x3");
}

// Anna's account holds the Fire pencil, 7 IK and Level_2x1 from the first device, ben's holds
// Level_1x1 from the second. The changes to and fro all happen on the second device, so a value
// under the wrong name has leaked between the accounts.
TEST_F(LoginTest, ASecondDeviceFindsTheAccountAndTheWayBack) {
    Start();
    GivePencil(PencilType::Fire);
    PlayerData::Instance().currencyManager->PurchaseCurrency(7, CurrencyType::IK);
    StartAfterReconnecting();
    Play("Level_2x1");
    EXPECT_EQ(AddPassword("anna"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(PlayFabWrapper::Instance().Auth_Method(), "Organic");

    TakeANewDevice();
    std::string ben = StartAfterReconnecting().LastLoginResult()->PlayFabId;
    Play("Level_1x1");
    EXPECT_EQ(AddPassword("anna"), ConnectResultCode::COMMON_FAILED) << "the name is taken";
    EXPECT_EQ(AddPassword("ben"), ConnectResultCode::SUCCESS);

    EXPECT_EQ(ChangeTo("anna", "open ben"), ConnectResultCode::COMMON_FAILED);
    EXPECT_EQ(Stage(), "Level_1x1");
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(Stage(), "Level_2x1");
    EXPECT_EQ(PlayerData::Instance().HasPencil(PencilType::Fire), LoadoutState::Has);
    EXPECT_EQ(PlayerData::Instance().currencyManager->Balance(CurrencyType::IK), 7);
    // What changes after the switch belongs to anna: Level_2x2 and Ice have to be there after a
    // restart, after ben's turn and in a start without the service.
    GivePencil(PencilType::Ice);
    Play("Level_2x2");

    StartAfterReconnecting();
    EXPECT_EQ(Stage(), "Level_2x2");
    PlayerTitleData::Instance().OfflineLogin();
    EXPECT_EQ(PlayerData::Instance().HasPencil(PencilType::Ice), LoadoutState::Has) << "Start once more";
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(Stage(), "Level_1x1");
    EXPECT_EQ(PlayerData::Instance().HasPencil(PencilType::Fire), LoadoutState::None);
    EXPECT_EQ(PlayFabWrapper::Instance().PlayFabId.Get(), ben);
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(Stage(), "Level_2x2");
    Start();
    EXPECT_EQ(Stage(), "Level_2x2") << "and so does the next start, without the service";
    EXPECT_EQ(PlayerData::Instance().HasPencil(PencilType::Ice), LoadoutState::Has);
    EXPECT_EQ(PlayerData::Instance().currencyManager->Balance(CurrencyType::IK), 7);
}

TEST_F(LoginTest, FriendsWhoWereAddedElsewhereComeWithTheLogin) {
    StartAfterReconnecting();
    PlayFabWrapper::Instance().AddFriend(InputFieldType::Username, "Pip");
    Run(0.2f);
    // With the file gone, the one friend in the list can only have come with the login. The run
    // before it gives AddFriend time to be answered.
    Files::Delete(FileService::File_JSON_Friends);
    auto& friends = StartAfterReconnecting().playerFriends.Get();
    ASSERT_TRUE(friends);
    EXPECT_EQ(friends->size(), 1u);
}

TEST_F(LoginTest, EachPlayerOfADeviceHasTheirOwnQuestsLevelAndWires) {
    // Puts four counts into one text, so that a single comparison covers them all. It compares
    // amounts only, not what the entries hold.
    auto progress = [] {
        return Format("{0} quests, {1} achievements, {2} things, {3} wires",
                      NPCQuestController::Instance().progressContainer.questList.size(),
                      AchievementManager::Instance().progressContainer.achList.size(),
                      LevelStateManager::Instance().Data().levelObjectData.objects.size(),
                      Files::List(Constants::LevelState_WireFolderName).size());
    };
    StartAfterReconnecting();
    AddPassword("ben");
    std::string beginner = progress();
    TakeANewDevice();
    StartAfterReconnecting();
    AddPassword("anna");
    auto& values = PlayerTitleData::Instance();
    values.AddOrUpdatePlayerTitleData(PlayerTitleData::PlayerTitleData_Key_NPCQuestStatus,
                                      R"({"questList": [{"questID": "Water"}]})");
    values.AddOrUpdatePlayerTitleData(PlayerTitleData::PlayerTitleData_Key_AchStatus,
                                      R"({"achList": [{"questID": "Rain"}]})");
    values.UpdateLevelStateTitleData(
        R"({"stage": "Level_2x1", "levelObjectData": {"objects": [{"name": "Gate"}]}})");
    // Four seconds are longer than the three for which PlayerTitleData gathers changes, so the
    // values are saved before the restart.
    Run(4);
    ASSERT_TRUE(DrawnMesh().Save(Format("{0}/Level_2x1_wire", Constants::LevelState_WireFolderName)));
    StartAfterReconnecting();
    std::string anna = progress();
    EXPECT_TRUE(anna.ends_with("1 things, 1 wires")) << anna;

    ASSERT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(progress(), beginner);
    ASSERT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(progress(), anna);
}

// Most runs of the game never log in. What was played in them belongs to the account all the same.
TEST_F(LoginTest, WhatWasPlayedWithoutTheServiceComesToTheAccount) {
    StartAfterReconnecting();
    AddPassword("ben");
    TakeANewDevice();
    StartAfterReconnecting();
    AddPassword("anna");

    // This run has no service: Fire, 9 IK and Level_3x1 exist on the device alone until the next
    // start logs in. Ice and the spending of 4 IK come after that login, so both kinds of change
    // are mixed.
    Start();
    GivePencil(PencilType::Fire);
    PlayerData::Instance().currencyManager->PurchaseCurrency(9, CurrencyType::IK);
    Play("Level_3x1");
    StartAfterReconnecting();
    GivePencil(PencilType::Ice);
    PlayerData::Instance().currencyManager->SubstractVirtualCurrency(4, CurrencyType::IK);

    // 9 bought less 4 spent leaves 5. The lambda captures ink by reference, so the 2 added further
    // down raise its expectation to 7.
    int ink = 5;
    auto isAnnasGame = [&] {
        auto& player = PlayerData::Instance();
        EXPECT_EQ(Stage(), "Level_3x2");
        EXPECT_EQ(player.HasPencil(PencilType::Fire), LoadoutState::Has);
        EXPECT_EQ(player.HasPencil(PencilType::Ice), LoadoutState::Has);
        EXPECT_EQ(player.GetInventoryCount("FirePencil"), 1);
        EXPECT_EQ(player.currencyManager->Balance(CurrencyType::IK), ink);
    };
    auto& service = HostedBackend::Get();
    // While UpdateUserData fails, Level_3x2 cannot reach anna's account and a change to ben would
    // lose it, so the change has to be refused.
    service.MakeFail("UpdateUserData", ServiceErrorCode::ConnectionError);
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(STAGE, "Level_3x2");
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::COMMON_FAILED)
        << "anna's last stage is missing";
    service.MakeFail("UpdateUserData", ServiceErrorCode::Success);
    // This failure comes once and hits the change while the device is being linked. The service
    // must then be logged out, and the next try finds nothing in its way.
    service.MakeFail("LinkDevice", ServiceErrorCode::ConnectionError, 1);
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::COMMON_FAILED);
    EXPECT_FALSE(service.IsLoggedIn()) << "ben would get what anna buys";

    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(PlayerData::Instance().currencyManager->Balance(CurrencyType::IK), 0);
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    isAnnasGame();

    Start();
    PlayerData::Instance().currencyManager->PurchaseCurrency(2, CurrencyType::IK);
    ink += 2;
    ShowTitleScreen();
    // The change has to read anna's account first to learn that the 2 IK are missing there. One
    // failed read therefore stops it, and the repeated change brings them along.
    HostedBackend::Get().MakeFail("GetUserData", ServiceErrorCode::ConnectionError, 1);
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::COMMON_FAILED)
        << "nobody knows what anna's account lacks";
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    isAnnasGame();

    TakeANewDevice();
    StartAfterReconnecting();
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    isAnnasGame();
}

// Two deletions are left over in PlayFabCleanup, one sent and failed, one still waiting. Neither
// may go out after the change to anna, because the items belong to the account before hers.
TEST_F(LoginTest, NothingThatWaitsReachesTheNextAccount) {
    StartAfterReconnecting();
    AddPassword("anna");
    TakeANewDevice();
    StartAfterReconnecting();
    SceneObject::Create()->AddComponent<PlayFabCleanup>();
    HostedBackend::Get().MakeFail("ExecuteCloudScript", ServiceErrorCode::ConnectionError);
    for (const char* id : {"sent at once", "still waits"}) {
        auto deleted = std::make_shared<ItemInstance>();
        deleted->ItemInstanceId = id;
        PlayFabCleanup::RemoveItemModal(deleted);
    }
    std::vector<std::string> functions;
    ASSERT_EQ(LinkTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    PlayFabWrapper::EventStream<CloudScriptEvent>().Subscribe(
        [&](auto& event) { functions.push_back(event->request ? event->request->FunctionName : ""); });
    PlayerData::Instance().playerLogin->accountChange.LeaveGame();
    PlayerTitleData::Instance().OfflineLogin();
    // The long run gives a delayed repeat time to come; a short one would pass even if the
    // deletion were sent later.
    Run(130);
    EXPECT_THAT(functions, testing::Not(testing::Contains("revokeInventoryItems")));
}

// The game saves all the time, also while the password is checked.
TEST_F(LoginTest, WhatIsSavedDuringTheLoginDoesNotReachTheNextAccount) {
    StartAfterReconnecting();
    AddPassword("anna");
    // The save falls on a different rhythm in each round, so it meets the login at different
    // points: with 3 at frames 3, 6 and 9, with 4 at frames 4, 8 and 12.
    for (int pause : {3, 4, 5, 6}) {
        TakeANewDevice();
        StartAfterReconnecting();
        auto& values = PlayerTitleData::Instance();
        int frame = 0;
        auto playing = EveryFrameEnd().Subscribe([&](float) {
            if (++frame % pause != 0) return;
            values.AddOrUpdatePlayerTitleData("Steps", ToText(frame));
            values.SavePlayerTitleData(false);
        });
        ASSERT_EQ(LinkTo("anna", "open anna"), ConnectResultCode::SUCCESS);
        // Saving has to end before the game is left. A Steps value found afterwards then stems
        // from the time of the login and not from a new write.
        playing.Dispose();
        PlayerData::Instance().playerLogin->accountChange.LeaveGame();
        values.OfflineLogin();
        Run(3);
        // Without loaded data Steps would be missing anyhow, and the check below would prove
        // nothing.
        ASSERT_TRUE(values.dataLoaded.Get());
        EXPECT_FALSE(values.TryGetPlayerTitleData("Steps")) << pause;
    }
}

// The news, the friends, the dungeon's gate and the settings all log in while a level is running.
TEST_F(LoginTest, ALoginInTheMiddleOfALevelLeavesThePencilsAtHand) {
    auto& player = Start();
    GivePencil(PencilType::Fire);
    ASSERT_EQ(player.HasPencil(PencilType::Fire), LoadoutState::InLoadout);

    player.playerLogin->WhenLoggedInToService([] {});
    Run(3);

    // The result shows that a login really took place; only then does the unchanged InLoadout mean
    // anything. Has would not be enough here, as it is a different state.
    ASSERT_TRUE(player.LastLoginResult());
    EXPECT_EQ(player.HasPencil(PencilType::Fire), LoadoutState::InLoadout);
    EXPECT_EQ(player.HasPencil(PencilType::Ice), LoadoutState::None);
}

TEST_F(LoginTest, OnlyLoginsOfThisRunCount) {
    auto& player = Start();
    // With the flag cleared, StartDefaultLogin has to ask the service, which leaves a moment in
    // which a foreign answer can arrive first.
    player.playerDataLoaded = false;
    player.StartDefaultLogin();
    auto login = std::make_shared<LoginResult>();
    login->PlayFabId = "F00D";
    login->CustomData = "login_tag_of_somebody";
    auto event = std::make_shared<const LoginEvent>(*login);
    // LoginEvent has a Success of its own that hides the one of IPlayFabEvent, so the type through
    // which it is called decides. The base sees no error, while LoginEvent refuses CustomData that
    // no login of this run has sent.
    EXPECT_FALSE(event->Success());
    EXPECT_TRUE(static_cast<const IPlayFabEvent&>(*event).Success());
    PlayFabWrapper::AddToEventStream(event);
    EXPECT_FALSE(player.playerLogin->loggedIn.Get());
    Run(0.5f);
    EXPECT_NE(player.LastLoginResult()->PlayFabId, "F00D");
}

TEST_F(LoginTest, TheLogKeepsSecrets) {
    std::string log;
    auto before = std::exchange(Log::level, LogLevel::Debug);
    Log::Listening listening([&](LogLevel, std::string_view line) { log += line; });
    StartAfterReconnecting();
    AddPassword("anna");
    TakeANewDevice();
    StartAfterReconnecting();
    ChangeTo("anna", "wrong secret");
    ChangeTo("anna", "open anna");
    Log::level = before;
    // An empty log would hold no secret either, so the length shows that the listener has really
    // heard something.
    EXPECT_GT(log.size(), 1000u);
    for (auto& secret :
         {std::string("open anna"), std::string("wrong secret"), PlayFabWrapper::Instance().GetUserId()})
        EXPECT_EQ(log.find(secret), log.npos) << secret;
}

TEST_F(LoginTest, WhatNeedsAnAccountShowsOnlyOnceThereIsOne) {
    auto makePanel = [this] {
        auto panel = SceneObject::Create("Panel");
        panel->AddComponent<PlayerLoggedIn>();
        panel->AddComponent<PlayfabInfoPanel>()->textTemplate =
            SceneObject::Create("Line")->AddComponent<Text>();
        Run(0.1f);
        return panel;
    };
    ShowTitleScreen();
    EXPECT_FALSE(makePanel()->IsActive());

    auto& player = StartAfterReconnecting();
    auto panel = makePanel();
    ASSERT_TRUE(panel->IsActive());
    EXPECT_EQ(panel->GetComponentInChildren<Text>()->text.Get(),
              "Playfab Info: " + player.LastLoginResult()->PlayFabId);
}
