#pragma once

#include <optional>

#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayFabSubscription.h"

// Logs the player in and, when that has worked, has the player's data loaded.
class PlayerLogin : public PlayFabSubscription {
public:
    explicit PlayerLogin(PlayerData& playerData);

    Value<bool> loggedIn{false};
    std::shared_ptr<const LoginResult> lastLoginResult;  // none before the first login of the run

    // With the identity of this device. While the player's data count as loaded, nothing has to be asked.
    void StartDefaultLogin();
    void StartLogin(LoginIdentityProvider kind, LoginRequest request = {});

private:
    void SetupLoginSubscriptions();
    void OnSuccessfulLogin(const LoginResult& result);

    bool setup = false;
    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;
};
