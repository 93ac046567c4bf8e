#include "game/backend/PlayerLogin.h"

#include "engine/core/DateTime.h"
#include "engine/data/Settings.h"
#include "engine/services/HostedBackend.h"
#include "game/foundation/LoadingProgress.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/LoadPlayerFromDisk.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

// The account to which the player's files on this device belong.
static constexpr const char* SETTING_FILES_OF = "playfab_files_of";
static constexpr const char* SETTING_CHANGING_ACCOUNT = "playfab_changing_account";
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
        auto next = event->Success() && lastLoginResult ? then : failed;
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
    if (setup) return;
    setup = true;
    subscriptions += PlayFabWrapper::EventStream<LoginEvent>().Subscribe([this](auto& event) {
        if (event->Success()) return OnSuccessfulLogin(*event->result);
        LOG_WARNING("Login failed");
        LoadingProgress::Instance().AddInternalProgress("Login Failed");
    });
}

void PlayerLogin::OnSuccessfulLogin(const LoginResult& result) {
    if (!TakeOverFiles(result)) {
        HostedBackend::Get().Logout();
        ServiceError error{ServiceErrorCode::UnknownError, "The players' files cannot be moved"};
        auto retry = [] { PlayFabWrapper::Instance().DefaultLogin(); };
        return PlayFabWrapper::AddToEventStream(
            std::make_shared<const LoginEvent>(Failure{error, retry, true}));
    }
    auto& client = PlayFabWrapper::Instance();
    client.PlayFabId = result.PlayFabId;
    AnalyticsManager::SetPlayfabId(result.PlayFabId);
    AnalyticsManager::LoginEvent(client.Auth_Method());
    lastLoginResult = std::make_shared<const LoginResult>(result);
    loggedIn = true;
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::playfab_logged_in);

    // The values come last: they start the game, and name drawings by their places.
    PlayerTitleData::Instance().WaitForAccount();
    playerData.LoadPlayerData();
    playerData.playerDataLoaded = true;
    possessions.Exchange([] { PlayerTitleData::Instance().ReadFromService(); });
    client.GetFriends(false);  // the file here does not know of those who were added on another device
}

bool PlayerLogin::HasAccount() const { return !Settings::GetText(SETTING_FILES_OF).empty(); }

bool PlayerLogin::IsChangingAccount() const {
    return !lastLoginResult && Settings::Has(SETTING_CHANGING_ACCOUNT);
}

// Not with the login already: after a kill the next start would take the empty folder for a new player.
void PlayerLogin::FinishAccountChange() {
    if (!lastLoginResult || !Settings::Has(SETTING_CHANGING_ACCOUNT)) return;
    Settings::Remove(SETTING_CHANGING_ACCOUNT);
    Settings::Save();
}

bool PlayerLogin::ChangeAccount() {
    lastLoginResult = nullptr;
    possessions.Stop();
    Settings::SetInteger(SETTING_CHANGING_ACCOUNT, 1);
    return Settings::Save();
}

// Also one whose first login was cut short.
static bool IsNewAccount(const LoginResult& login) {
    auto& payload = login.InfoResultPayload;
    bool ownsNothing = payload && payload->UserInventory && payload->UserInventory->empty();
    return login.NewlyCreated || (ownsNothing && payload->Account && payload->Account->Username.empty());
}

// A new account takes over what was played on this device. Before any other the files here make room.
bool PlayerLogin::TakeOverFiles(const LoginResult& result) {
    std::string owner = Settings::GetText(SETTING_FILES_OF);
    if (owner != result.PlayFabId) possessions.Stop();
    bool gameStays = owner == result.PlayFabId || IsNewAccount(result);
    if (gameStays) {
        playerData.GetDataLoader();  // chosen before this login counts: the game goes on as it began
    } else {
        if (!ChangeAccount() || !playerData.PutFilesAway(owner.empty() ? NOBODY : owner)) return false;
        PlayerTitleData::Instance().TotalClearPlayerTitleData();
        PlayerTitleData::Instance().dataLoaded = false;
        Settings::SetInteger(LoadPlayerFromDisk::HAS_PRO_DRAWS,
                             1);  // the account brings those that it has kept
    }
    Settings::SetText(SETTING_FILES_OF, result.PlayFabId);
    if (!Settings::Save() && !gameStays) {
        Settings::SetText(SETTING_FILES_OF, owner);  // as on the disk
        return false;
    }
    return playerData.BringFilesBack(result.PlayFabId);
}

void PlayerLogin::SetupSteamFirstTimeReward() {
    constexpr int INK = 500;
    auto& values = PlayerTitleData::Instance();
    const char* key = Constants::TitleDataKey_SteamFirstTimeReward;
    if (values.TryGetPlayerTitleData(key) == Constants::True) return;
    playerData.SaveTogether([&] {
        playerData.currencyManager->PurchaseCurrency(INK, CurrencyType::IK, true);
        values.AddOrUpdatePlayerTitleData(key, Constants::True, true);
    });
}
