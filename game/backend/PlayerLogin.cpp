#include "game/backend/PlayerLogin.h"

#include "engine/core/DateTime.h"
#include "engine/data/Settings.h"
#include "engine/services/HostedBackend.h"
#include "game/appflow/LoadingProgress.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

// The account to which the player's files on this device belong.
static constexpr const char* SETTING_FILES_OF = "playfab_files_of";
static constexpr const char* NOBODY = "player0";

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

void PlayerLogin::WhenLoggedInToService(std::function<void()> then) {
    if (PlayFabWrapper::Instance().LoggedInToPlayFab()) return then();
    SetupLoginSubscriptions();
    afterLogin.Dispose();  // only the last wish counts
    afterLogin = PlayFabWrapper::EventStream<LoginEvent>()
                     .First([](auto& event) { return event->Success(); })
                     .Subscribe([then](auto&) { then(); });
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
    TakeOverFiles(result);
    client.PlayFabId = result.PlayFabId;
    AnalyticsManager::SetPlayfabId(result.PlayFabId);
    AnalyticsManager::LoginEvent(client.Auth_Method());
    lastLoginResult = std::make_shared<const LoginResult>(result);
    loggedIn = true;
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::playfab_logged_in);

    if (result.NewlyCreated) BringPossessions();
    playerData.LoadPlayerData();
    playerData.playerDataLoaded = true;
    PlayerData::Loader()->GetFriends();
}

void PlayerLogin::ChangeAccount() {
    lastLoginResult = nullptr;
    changingAccount = true;
}

// What the player owns already belongs to the new account, too, and is found from other devices.
void PlayerLogin::BringPossessions() {
    auto& service = HostedBackend::Get();
    for (auto& item : playerData.GetInventoryItems("")) {
        service.PurchaseItem(item->ItemId, item->CatalogVersion, int(item->UnitPrice), item->UnitCurrency,
                             item->ItemInstanceId);
        if (item->CustomData)
            PlayFabWrapper::Instance().UpdateCustomData(item, CustomDataType::Collection, *item->CustomData);
    }
    for (auto currency : EnumValues<CurrencyType>())
        if (int balance = playerData.currencyManager->Balance(currency); balance > 0)
            PlayFabWrapper::Instance().AddUserVirtualCurrency(balance, currency);
}

// A new account takes over what was played on this device. Before an old one the files here make room.
void PlayerLogin::TakeOverFiles(const LoginResult& result) {
    std::string owner = Settings::GetText(SETTING_FILES_OF);
    bool changing = std::exchange(changingAccount, false);
    if (owner == result.PlayFabId) return;
    if (!result.NewlyCreated && (changing || !owner.empty())) {
        lastLoginResult = nullptr;  // what is saved now is not for the new account
        playerData.ChangePlayer(owner.empty() ? NOBODY : owner, result.PlayFabId);
        PlayerTitleData::Instance().TotalClearPlayerTitleData();
    }
    Settings::SetText(SETTING_FILES_OF, result.PlayFabId);
    Settings::Save();
}
