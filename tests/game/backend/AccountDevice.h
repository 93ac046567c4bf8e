#pragma once

#include <memory>
#include <string>

#include "engine/core/SceneObject.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayerLogin.h"
#include "game/progress/NPCRewardItem.h"
#include "tests/support/PlayersDevice.h"

// A device whose player logs in to the service and changes between accounts. It may become another one, which
// shares the service and nothing else.
struct AccountDevice : PlayersDevice {
    static constexpr const char* STAGE = PlayerTitleData::PlayerTitleData_Key_CurrentStage;

    // After a lost connection the game starts over, and this time it logs in.
    PlayerData& StartAfterReconnecting() {
        auto& player = Start();
        player.playerDataLoaded = false;
        player.playerLogin->loggedIn = false;
        player.StartDefaultLogin();
        Run(3);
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
    ConnectResultCode LinkTo(const std::string& name, const std::string& password) {
        auto attempter = LoginAttempter::Instance();
        if (!attempter) attempter = SceneObject::Create()->AddComponent<LoginAttempter>();
        ConnectResultCode code{-1};
        attempter->TryLoginWithLinkedAccount_BeforeFrictionless(LoginIdentityProvider::Organic, name,
                                                                password, [&](auto result, auto&, auto) {
                                                                    code = result;
                                                                    attempter->StopProcess();
                                                                });
        Run(3);
        return code;
    }

    // What the account dialogs do: log in, then start over from the title screen, where the player presses
    // Start.
    ConnectResultCode ChangeTo(const std::string& name, const std::string& password) {
        auto code = LinkTo(name, password);
        if (code != ConnectResultCode::SUCCESS) return code;
        PlayerData::Instance().playerLogin->accountChange.LeaveGame();
        PlayerTitleData::Instance().OfflineLogin();
        EXPECT_FALSE(PlayerTitleData::Instance().dataLoaded.Get()) << "Start waits for the login";
        Run(3);
        EXPECT_TRUE(PlayerTitleData::Instance().dataLoaded.Get());
        return code;
    }
};
