#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Settings.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/progress/NPCRewardItem.h"
#include "tests/support/PlayersDevice.h"

using Kind = LoginIdentityProvider;

static constexpr const char* STAGE = PlayerTitleData::PlayerTitleData_Key_CurrentStage;

// A device, or several that share the service and nothing else.
struct LoginTest : PlayersDevice {
    // After a lost connection the game starts over, and this time it logs in.
    PlayerData& StartAfterReconnecting() {
        auto& player = Start();
        player.playerDataLoaded = false;
        player.playerLogin->loggedIn = false;
        player.StartDefaultLogin();
        Run(0.5f);
        EXPECT_TRUE(player.playerLogin->loggedIn.Get());
        return player;
    }
    // The game has been opened, and nothing is loaded before the player presses Start.
    void ShowTitleScreen() {
        loop.reset();
        loop = std::make_unique<Loop>();
        PlayerData::Instance();
    }
    void TakeANewDevice() {
        loop.reset();
        for (auto& name : Files::List())
            if (name != "Service/") Files::Delete(name);
        Settings::Reload();
    }
    void Play(const std::string& stage) {
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(STAGE, stage);
        Run(4);
    }
    static void GivePencil(PencilType type) {
        NPCRewardItem pencil;
        pencil.item.SetItemFromPencil(type);
        pencil.GiveItemToPlayer(CurrencyType::None);
    }
    std::string Stage() { return PlayerTitleData::Instance().TryGetPlayerTitleData(STAGE).value_or("none"); }

    ConnectResultCode AddPassword(const std::string& name) {
        ConnectResultCode code{-1};
        PlayerConnect::AddUserNamePassword(name, name + "@example.com", "open " + name,
                                           [&](auto result, auto&, auto) { code = result; });
        Run(0.2f);
        return code;
    }
    // What the account dialogs do: log in, then start over from the title screen, where the player presses
    // Start.
    ConnectResultCode ChangeTo(const std::string& name, const std::string& password) {
        auto attempter = LoginAttempter::Instance();
        if (!attempter) attempter = SceneObject::Create()->AddComponent<LoginAttempter>();
        ConnectResultCode code{-1};
        attempter->TryLoginWithLinkedAccount_BeforeFrictionless(Kind::Organic, name, password,
                                                                [&](auto result, auto&, auto) {
                                                                    code = result;
                                                                    attempter->StopProcess();
                                                                });
        Run(0.5f);
        if (code != ConnectResultCode::SUCCESS) return code;
        PlayerTitleData::Instance().dataLoaded = false;
        PlayerData::Instance().playerDataLoaded = false;
        PlayerTitleData::Instance().OfflineLogin();
        EXPECT_FALSE(PlayerTitleData::Instance().dataLoaded.Get()) << "Start waits for the login";
        Run(1);
        EXPECT_TRUE(PlayerTitleData::Instance().dataLoaded.Get());
        return code;
    }
};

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
    GivePencil(PencilType::Ice);
    Play("Level_2x2");

    // As if the game had been killed while it put the files of the one away for the other.
    std::string files = "Players/" + ben + "/Inventory.json", away = Files::Read(files).value_or("");
    EXPECT_GT(away.size(), 2u);
    Settings::SetText("playfab_files_of", ben);
    StartAfterReconnecting();
    EXPECT_EQ(Files::Read(files), away);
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

// Most runs of the game never log in. What was played in them belongs to the account all the same.
TEST_F(LoginTest, WhatWasPlayedWithoutTheServiceComesToTheAccount) {
    StartAfterReconnecting();
    AddPassword("ben");
    TakeANewDevice();
    StartAfterReconnecting();
    AddPassword("anna");

    Start();
    GivePencil(PencilType::Fire);
    PlayerData::Instance().currencyManager->PurchaseCurrency(9, CurrencyType::IK);
    Play("Level_3x1");
    StartAfterReconnecting();
    GivePencil(PencilType::Ice);
    PlayerData::Instance().currencyManager->SubstractVirtualCurrency(4, CurrencyType::IK);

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
    service.MakeFail("UpdateUserData", ServiceErrorCode::ConnectionError);
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(STAGE, "Level_3x2");
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::COMMON_FAILED)
        << "anna's last stage is missing";
    service.MakeFail("UpdateUserData", ServiceErrorCode::Success);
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
    EXPECT_EQ(ChangeTo("ben", "open ben"), ConnectResultCode::SUCCESS);
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    isAnnasGame();

    TakeANewDevice();
    StartAfterReconnecting();
    EXPECT_EQ(ChangeTo("anna", "open anna"), ConnectResultCode::SUCCESS);
    isAnnasGame();
}

TEST_F(LoginTest, OnlyLoginsOfThisRunCount) {
    auto& player = Start();
    player.playerDataLoaded = false;
    player.StartDefaultLogin();
    auto login = std::make_shared<LoginResult>();
    login->PlayFabId = "F00D";
    login->CustomData = "login_tag_of_somebody";
    auto event = std::make_shared<const LoginEvent>(*login);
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
    Log::SetListener([&](LogLevel, std::string_view line) { log += line; });
    StartAfterReconnecting();
    AddPassword("anna");
    TakeANewDevice();
    StartAfterReconnecting();
    ChangeTo("anna", "wrong secret");
    ChangeTo("anna", "open anna");
    Log::SetListener({});
    Log::level = before;
    EXPECT_GT(log.size(), 1000u);
    for (auto& secret :
         {std::string("open anna"), std::string("wrong secret"), PlayFabWrapper::Instance().GetUserId()})
        EXPECT_EQ(log.find(secret), log.npos) << secret;
}
