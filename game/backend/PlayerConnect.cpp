/*
 * Ties a login to the current account or unties it: a Facebook sign-in, or a user name with email
 * and password. Answers from the service reach ConnectFinished as a result code, a message and an
 * error code. A successful link first stores the login and its kind in PlayFabWrapper and only
 * then reports success.
 */
#include "game/backend/PlayerConnect.h"

#include "engine/core/Log.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/SignIn.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/PlayerData.h"

using Code = ConnectResultCode;

static void NoteRefusal(const char* what, const ServiceError& error) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Warning, "Unable to {0}: {1}", what, error.Error);
}

static void KeepLogin(const std::string& login, LoginIdentityProvider kind) {
    auto& client = PlayFabWrapper::Instance();
    client.SetStoredLogin(login);
    client.SetAuthenticationMethod(ToText(kind));
}

void PlayerConnect::LinkAccountWith(LoginIdentityProvider kind, bool forceLink, ConnectFinished finished) {
    // Other kinds are only logged; finished is not called for them.
    if (kind != LoginIdentityProvider::Facebook) {
        LOG_ERROR("No Login details set up for {0}", kind);
        return;
    }
    SignIn::Social().Request({"public_profile", "email"}, [=](const std::string& refusal) {
        if (!refusal.empty()) {
            ChannelLogger::LogChannel("playfab", LogSeverity::Error, "Facebook not able to login! {0}",
                                      refusal);
            return finished(Code::FB_LOGIN_FAILED, refusal, ServiceErrorCode::FacebookApiError);
        }
        // Read only after the request was granted; the same token goes to the service and is then
        // stored as the login.
        std::string token = SignIn::Social().Token();
        HostedBackend::Get().LinkSocial(
            LoginMethod::Facebook, token, forceLink, [=](const Done&, const ServiceError* error) {
                if (error) {
                    NoteRefusal("link facebook account", *error);
                    return finished(Code::FB_LINK_FAILED, error->ErrorMessage, error->Error);
                }
                // Stored before the new login attempt and before finished, so both come after the
                // change. Without a LoginAttempter the link still succeeds, just with no attempt.
                KeepLogin(token, kind);
                if (auto attempter = LoginAttempter::Instance()) attempter->TryLoginWithLinkedAccount();
                finished(Code::SUCCESS, "", ServiceErrorCode::Success);
            });
    });
}

// Leaves the stored login as it is, and reports a failure with the same code as a failed link.
void PlayerConnect::UnlinkFacebook(ConnectFinished finished) {
    HostedBackend::Get().UnlinkSocial(LoginMethod::Facebook, [=](const Done&, const ServiceError* error) {
        if (!error) return finished(Code::SUCCESS, "", ServiceErrorCode::Success);
        NoteRefusal("unlink facebook account", *error);
        finished(Code::FB_LINK_FAILED, error->ErrorMessage, error->Error);
    });
}

// What is wrong with each field, if the service says so.
static std::string MessageOf(const ServiceError& error) {
    // Each problem gets its own line: two for the name and one for the email give three. Without
    // details the general message is used.
    std::vector<std::string> lines;
    for (auto& [field, problems] : error.ErrorDetails)
        lines.insert(lines.end(), problems.begin(), problems.end());
    return lines.empty() ? error.ErrorMessage : Join(lines, "\n");
}

void PlayerConnect::AddUserNamePassword(const std::string& userName, const std::string& email,
                                        const std::string& password, ConnectFinished finished) {
    HostedBackend::Get().AddUsernamePassword(
        userName, email, password, [=](const Done&, const ServiceError* error) {
            if (error) {
                NoteRefusal("add username & password to this playfab account", *error);
                return finished(Code::COMMON_FAILED, MessageOf(*error), error->Error);
            }
            // Reached only once the service has accepted the name, which is also what finished
            // gets as its message.
            KeepLogin(userName, LoginIdentityProvider::Organic);
            PlayerData::Instance().playerLogin->accountChange.NoteName(userName);
            finished(Code::SUCCESS, userName, ServiceErrorCode::Success);
        });
}
