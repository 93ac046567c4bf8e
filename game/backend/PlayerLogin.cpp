/*
 * Sends login requests through the PlayFab client and handles the LoginEvents that come back. A
 * success has to pass accountChange before anything is recorded. After that the login result is
 * kept, the player's data are loaded from this device, and the account's game and friends are
 * asked for. A failure ends the loading progress and leaves the next step to the player.
 */
#include "game/backend/PlayerLogin.h"

#include "engine/core/DateTime.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/LoadingProgress.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

PlayerLogin::PlayerLogin(PlayerData& playerData) : PlayFabSubscription(playerData) {
    subscriptions += playerData.playerDataLoaded.Subscribe([this](bool loaded) {
        // A load without a login leaves the id empty, so lastLoginResult has to be set before
        // playerDataLoaded turns true.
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

// When the service already knows the player, then runs inside this call; otherwise it waits for a
// LoginEvent.
void PlayerLogin::WhenLoggedInToService(std::function<void()> then, std::function<void()> failed) {
    if (PlayFabWrapper::Instance().LoggedInToPlayFab()) return then();
    SetupLoginSubscriptions();
    afterLogin.Dispose();  // only the last wish counts
    afterLogin = PlayFabWrapper::EventStream<LoginEvent>().Subscribe([=, this](auto& event) {
        // A success alone is not enough, because a login that accountChange refuses leaves
        // lastLoginResult unset. Without a failed callback the subscription outlives a failure, so
        // a later successful try still runs then.
        auto next = event->Success() && lastLoginResult ? then : failed;
        if (!next) return;
        // Disposed first, since next may call WhenLoggedInToService again and its new subscription
        // must stay. The local copy in next outlives the subscription.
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
    // Each way to log in comes through here. A second subscription would load the player's data
    // twice for one login.
    if (setup) return;
    setup = true;
    subscriptions += PlayFabWrapper::EventStream<LoginEvent>().Subscribe([this](auto& event) {
        if (event->Success()) return OnSuccessfulLogin(*event->result);
        LOG_WARNING("Login failed");
        LoadingProgress::Instance().AddInternalProgress("Login Failed");
        LoadingProgress::Instance().EndProgress();  // the player decides what follows, and may take long
    });
}

void PlayerLogin::OnSuccessfulLogin(const LoginResult& result) {
    // A refused login leaves before any id or result is stored. The refusal goes back onto the
    // login stream, where those who wait for an answer get it.
    if (auto refusal = accountChange.Admit(result)) {
        HostedBackend::Get().Logout();
        return PlayFabWrapper::AddToEventStream(std::make_shared<const LoginEvent>(*refusal));
    }
    auto& client = PlayFabWrapper::Instance();
    client.PlayFabId = result.PlayFabId;
    AnalyticsManager::SetPlayfabId(result.PlayFabId);
    AnalyticsManager::LoginEvent(client.Auth_Method());
    // Must come before playerDataLoaded is set below, as the constructor's subscription makes the
    // player's id from it.
    lastLoginResult = std::make_shared<const LoginResult>(result);
    loggedIn = true;
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::playfab_logged_in);

    playerData.LoadPlayerData();
    playerData.playerDataLoaded = true;
    accountChange.FetchGame();
    client.GetFriends(false);  // the file here does not know of those who were added on another device
}

// Call it once the title data are loaded: before that the key reads as missing, whether or not the
// reward was given.
void PlayerLogin::SetupSteamFirstTimeReward() {
    constexpr int INK = 500;
    auto& values = PlayerTitleData::Instance();
    const char* key = Constants::TitleDataKey_SteamFirstTimeReward;
    if (values.TryGetPlayerTitleData(key) == Constants::True) return;
    // Ink and mark belong together. Ink without the mark would be given again, and the mark
    // without the ink would cost the player the reward.
    playerData.SaveTogether([&] {
        playerData.currencyManager->PurchaseCurrency(INK, CurrencyType::IK, true);
        values.AddOrUpdatePlayerTitleData(key, Constants::True, true);
    });
}
