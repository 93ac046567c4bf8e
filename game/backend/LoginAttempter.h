#pragma once

#include "engine/core/Component.h"
#include "engine/services/HostedRecords.h"
#include "game/backend/PlayerConnect.h"

// Logs in to an account that exists already, one attempt at a time. Lives on across scenes.
class LoginAttempter : public Component {
public:
    static Ref<LoginAttempter> Instance();  // the one that was made last

    void OnCreate() override;
    void OnStart() override;

    // With whatever else the player's account can be logged in to, once the player is logged in.
    void TryLoginWithLinkedAccount();
    // With a user name and a password, or through the social network. Nothing happens until StopProcess when
    // an attempt was made before. This device belongs to that account afterwards.
    void TryLoginWithLinkedAccount_BeforeFrictionless(LoginIdentityProvider kind, const std::string& userName,
                                                      const std::string& password, ConnectFinished finished);
    void StopProcess();

    void IsThisAccountAlreadyLinkedTo(LoginIdentityProvider kind, std::function<void(bool)> answer);

private:
    Routine Probe();
    Routine WaitForSteam();
    void LogIn(LoginIdentityProvider kind, const std::string& userName, const std::string& password,
               ConnectFinished finished);

    RoutineHandle probe;
    bool attempted = false;
};
