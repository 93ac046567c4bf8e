#pragma once

#include <memory>

#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayFabSubscription.h"
#include "game/backend/PossessionsExchange.h"

// Logs the player in and, when that has worked, has the player's data loaded.
class PlayerLogin : public PlayFabSubscription {
public:
    explicit PlayerLogin(PlayerData& playerData);

    Value<bool> loggedIn{false};
    std::shared_ptr<const LoginResult> lastLoginResult;  // none before the first login of the run
    PossessionsExchange possessions{playerData};

    // With the identity of this device. While the player's data count as loaded, nothing has to be asked.
    void StartDefaultLogin();
    // With a real login, if there was none in this run. When it fails, the player may try again unless the
    // caller has something to do then.
    void WhenLoggedInToService(std::function<void()> then, std::function<void()> failed = {});
    void StartLogin(LoginIdentityProvider kind, const LoginRequest& request);
    void SetUserId(const std::string& customId);
    void DebugSetTempCustomID(const std::string& customId);  // for this run; the time of day when empty

    bool HasAccount() const;  // since the first login on this device

    // This device now belongs to another account. Until the next login nothing is sent in the old one's name.
    bool ChangeAccount();            // false when the disk does not take note of it
    void FinishAccountChange();      // once the account's game is on this device
    bool IsChangingAccount() const;  // also after the game was quit meanwhile

    void SetupSteamFirstTimeReward();  // 500 ink, once

private:
    void SetupLoginSubscriptions();
    void OnSuccessfulLogin(const LoginResult& result);
    bool TakeOverFiles(const LoginResult& result);

    Subscription afterLogin;
    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;
    bool setup = false;
};
