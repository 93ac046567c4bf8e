#include "game/backend/PlayerLogin.h"

#include "engine/core/DateTime.h"
#include "engine/data/Settings.h"
#include "game/appflow/LoadingProgress.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

// The account to which the player's files on this device belong.
static constexpr const char* SETTING_FILES_OF = "playfab_files_of";

PlayerLogin::PlayerLogin(PlayerData& playerData) : PlayFabSubscription(playerData) {
    subscriptions += playerData.playerDataLoaded.Subscribe([this](bool loaded) {
        bool known = loaded && lastLoginResult;
        this->playerData.id = known ? Constants::EncodeTo64(lastLoginResult->PlayFabId) : "";
    });
}

void PlayerLogin::StartDefaultLogin() {
    if (playerData.playerDataLoaded.Get()) {
        loggedIn = true;
        return;
    }
    SetupLoginSubscriptions();
    PlayFabWrapper::Instance().DefaultLogin();
}

void PlayerLogin::StartLogin(LoginIdentityProvider kind, const LoginRequest& request) {
    if (setup && kind == loginType) return;
    loginType = kind;
    SetupLoginSubscriptions();
    PlayFabWrapper::Instance().Login(kind, request);
}

void PlayerLogin::SetUserId(const std::string& customId) { PlayFabWrapper::Instance().SetUserId(customId); }

void PlayerLogin::DebugSetTempCustomID(const std::string& customId) {
    PlayFabWrapper::Instance().DebugSetTemporaryUserId(
        customId.empty() ? DateTime::Now().Write("ddMMyyyy_HHmmss'+00:00'") : customId);
}

void PlayerLogin::SetupLoginSubscriptions() {
    if (std::exchange(setup, true)) return;
    subscriptions += PlayFabWrapper::EventStream<LoginEvent>().Subscribe([this](auto& event) {
        if (event->Success()) return OnSuccessfulLogin(*event->result);
        LOG_WARNING("Login failed");
        LoadingProgress::Instance().AddInternalProgress("Login Failed");
    });
}

void PlayerLogin::OnSuccessfulLogin(const LoginResult& result) {
    auto& client = PlayFabWrapper::Instance();
    TakeOverFiles(result.PlayFabId);
    client.PlayFabId = result.PlayFabId;
    AnalyticsManager::SetPlayfabId(result.PlayFabId);
    AnalyticsManager::LoginEvent(client.Auth_Method());
    lastLoginResult = std::make_shared<const LoginResult>(result);
    loggedIn = true;
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::playfab_logged_in);

    playerData.LoadPlayerData();
    playerData.playerDataLoaded = true;
    PlayerData::Loader()->GetFriends();
}

void PlayerLogin::ChangeAccount() {
    lastLoginResult = nullptr;
    changingAccount = true;
}

// A new account takes over what was played on this device without one. Files of another account make room.
void PlayerLogin::TakeOverFiles(const std::string& accountId) {
    std::string owner = Settings::GetText(SETTING_FILES_OF);
    bool changing = std::exchange(changingAccount, false);
    if (owner == accountId) return;
    if (!owner.empty() || changing) {
        lastLoginResult = nullptr;  // what is saved now is not for the new account
        playerData.ChangePlayer(owner, accountId);
        PlayerTitleData::Instance().TotalClearPlayerTitleData();
    }
    Settings::SetText(SETTING_FILES_OF, accountId);
    Settings::Save();
}
