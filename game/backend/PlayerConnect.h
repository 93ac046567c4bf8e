#pragma once

#include <functional>
#include <string>

#include "engine/services/HostedRecords.h"

ENUM(ConnectResultCode, SUCCESS, FB_LOGIN_FAILED, FB_LINK_FAILED, COMMON_FAILED, ALREADY_LINKEDTO)

// How a connection or a login has ended, with a message for the player.
using ConnectFinished =
    std::function<void(ConnectResultCode code, const std::string& message, ServiceErrorCode error)>;

// Gives the player's account further ways to log in to it.
namespace PlayerConnect {
void LinkAccountWith(LoginIdentityProvider kind, bool forceLink, ConnectFinished finished);  // Facebook only
void UnlinkFacebook(ConnectFinished finished);
void AddUserNamePassword(const std::string& userName, const std::string& email, const std::string& password,
                         ConnectFinished finished);
}  // namespace PlayerConnect
