#include "game/backend/PlayerLogin.h"

#include <set>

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

void PlayerLogin::WhenLoggedInToService(std::function<void()> then, std::function<void()> failed) {
    if (PlayFabWrapper::Instance().LoggedInToPlayFab()) return then();
    SetupLoginSubscriptions();
    afterLogin.Dispose();  // only the last wish counts
    afterLogin = PlayFabWrapper::EventStream<LoginEvent>().Subscribe([=, this](auto& event) {
        auto next = event->Success() ? then : failed;
        if (!next) return;
        afterLogin.Dispose();
        next();
    });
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
    bool goesOn = TakeOverFiles(result);
    if (goesOn)
        playerData.GetDataLoader();  // chosen before this login counts, so that it reads the files here
    client.PlayFabId = result.PlayFabId;
    AnalyticsManager::SetPlayfabId(result.PlayFabId);
    AnalyticsManager::LoginEvent(client.Auth_Method());
    lastLoginResult = std::make_shared<const LoginResult>(result);
    loggedIn = true;
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::playfab_logged_in);

    if (goesOn) BringPossessions();
    playerData.LoadPlayerData();
    playerData.playerDataLoaded = true;
    PlayerData::Loader()->GetFriends();
}

bool PlayerLogin::HasAccount() const { return !Settings::GetText(SETTING_FILES_OF).empty(); }

void PlayerLogin::ChangeAccount() {
    lastLoginResult = nullptr;
    changingAccount = true;
}

void PlayerLogin::BringPossessions() {
    if (std::exchange(bringing, true)) return;
    HostedBackend::Get().GetInventory([this](const InventoryResult& known, const ServiceError* error) {
        bringing = false;
        if (!error) BringWhatIsMissingFrom(known);
    });
}

void PlayerLogin::BringWhatIsMissingFrom(const InventoryResult& known) {
    std::set<std::string_view> ids;
    for (auto& item : known.Inventory) ids.insert(item->ItemInstanceId);
    auto& client = PlayFabWrapper::Instance();
    for (auto& item : playerData.GetInventoryItems("")) {
        if (ids.contains(item->ItemInstanceId)) continue;
        auto brought =
            HostedBackend::Get().PurchaseItem(item->ItemId, item->CatalogVersion, int(item->UnitPrice),
                                              item->UnitCurrency, item->ItemInstanceId);
        item->ItemInstanceId = brought->ItemInstanceId;
        if (item->CustomData) client.UpdateCustomData(item, CustomDataType::Collection, *item->CustomData);
    }
    for (auto& [code, balance] : known.VirtualCurrency) {
        auto currency = ParseEnum<CurrencyType>(code);
        if (!currency || known.VirtualCurrencyRechargeTimes.contains(code)) continue;
        int missing = playerData.currencyManager->Balance(*currency) - balance;
        if (missing > 0) client.AddUserVirtualCurrency(missing, *currency);
        if (missing < 0) client.SubtractUserVirtualCurrency(-missing, *currency);
    }
}

// A new account takes over what was played on this device. Before an old one the files here make room. True
// when the game on this device goes on.
bool PlayerLogin::TakeOverFiles(const LoginResult& result) {
    std::string owner = Settings::GetText(SETTING_FILES_OF);
    bool changing = std::exchange(changingAccount, false);
    if (owner == result.PlayFabId) return true;
    bool makesRoom = !result.NewlyCreated && (changing || !owner.empty());
    if (makesRoom) {
        lastLoginResult = nullptr;  // what is saved now is not for the new account
        playerData.ChangePlayer(owner.empty() ? NOBODY : owner, result.PlayFabId);
        PlayerTitleData::Instance().TotalClearPlayerTitleData();
    }
    Settings::SetText(SETTING_FILES_OF, result.PlayFabId);
    Settings::Save();
    return !makesRoom;
}
