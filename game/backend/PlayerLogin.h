#pragma once

#include <memory>

#include "game/backend/AccountChange.h"
#include "game/backend/PlayFabSubscription.h"
#include "game/backend/PossessionsExchange.h"

// Logs the player in and, when that has worked, has the player's data loaded.
class PlayerLogin : public PlayFabSubscription {
public:
    explicit PlayerLogin(PlayerData& playerData);

    // The player counts as logged in; without the service, too, as long as nothing has to be asked. Whether
    // the service knows the player is for PlayFabWrapper::LoggedInToPlayFab to say.
    Value<bool> loggedIn{false};
    std::shared_ptr<const LoginResult> lastLoginResult;  // none while the service does not know the player
    PossessionsExchange possessions{playerData};
    AccountChange accountChange{playerData};

    // With the identity of this device. While the player's data count as loaded, nothing has to be asked.
    void StartDefaultLogin();
    // With a real login, if there was none in this run. When it fails, the player may try again unless the
    // caller has something to do then.
    void WhenLoggedInToService(std::function<void()> then, std::function<void()> failed = {});
    void StartLogin(LoginIdentityProvider kind, const LoginRequest& request);
    void SetUserId(const std::string& customId);
    void DebugSetTempCustomID(const std::string& customId);  // for this run; the time of day when empty

    void SetupSteamFirstTimeReward();  // 500 ink, once

private:
    void SetupLoginSubscriptions();
    void OnSuccessfulLogin(const LoginResult& result);

    Subscription afterLogin;
    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;
    bool setup = false;
};
