/*
 * Keeps the device's identity and sends logins, account changes and friend requests to
 * HostedBackend, whose callbacks turn the answers into records through Raise. Identity values live
 * in Settings under the PLAYERPREFS keys, with userId as the copy in memory that is asked first.
 * Logins go out through SendLogin, which gives the request a tag and the title id and drops the
 * values that were waiting; LoginEvent later checks the tag against PlayerData's list. A title id
 * that is changed counts from the next login on.
 */
#include "game/backend/PlayFabWrapper.h"

#include <random>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/ProtectedStore.h"
#include "engine/data/Settings.h"
#include "engine/services/Application.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/PlayerData.h"

PlayFabWrapper& PlayFabWrapper::Instance() { return Loop::Get().Part<PlayFabWrapper>(); }

// Saves at once, which also writes out a title id that SetPlayFabTitleId has left unsaved.
static void Remember(const char* key, const std::string& value) {
    Settings::SetText(key, value);
    Settings::Save();
}
static void Forget(const char* key) {
    Settings::Remove(key);
    Settings::Save();
}

static std::string NewCustomId() {
    static constexpr char DIGITS[] = "0123456789abcdef";
    // Each digit carries 4 bits, so 64 of them make 256. The remainder stays within 0 to 15 and
    // never reaches the closing null of DIGITS; 26, for example, gives 10 and so 'a'.
    std::random_device chance;
    std::string id;
    while (id.size() < 64) id += DIGITS[chance() % 16];
    return id;
}

// Overwrites the remembered title id, so GetLastPlayFabTitleId tells that of an earlier run only
// until the client is made.
PlayFabWrapper::PlayFabWrapper() { SetPlayFabTitleId(PLAYFAB_TITLEID); }

void PlayFabWrapper::SetPlayFabTitleId(const std::string& id) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "PlayFabWrapper.SetPlayFabTitleId: {0}", id);
    titleId = id;
    Settings::SetText(PLAYERPREFS_LAST_PLAYFAB_TITLEID, id);  // saved with whatever is saved next
}

std::string PlayFabWrapper::GetLastPlayFabTitleId(const std::string& otherwise) {
    std::string id = Settings::GetText(PLAYERPREFS_LAST_PLAYFAB_TITLEID, otherwise);
    ChannelLogger::LogChannel("playfab", LogSeverity::Message,
                              "PlayFabWrapper.GetLastPlayFabTitleId: {0} default was {1}", id, otherwise);
    return id;
}

std::string PlayFabWrapper::GetUserId() {
    // The copy in memory wins over the stored id, which lets a temporary id stay in force. Only
    // when both are empty is a new one made, and SetUserId then stores it and marks the player as
    // new.
    if (userId.empty()) userId = Settings::GetText(PLAYERPREFS_USER_ID);
    return userId.empty() ? SetUserId(NewCustomId()) : userId;
}

std::string PlayFabWrapper::SetUserId(const std::string& id) {
    userId = id;
    Remember(PLAYERPREFS_USER_ID, id);
    ResetPlayer();
    return id;
}

std::string PlayFabWrapper::DebugSetTemporaryUserId(const std::string& id) { return userId = id; }

// Changes only the stored ids. A client that has already read its user id goes on with the one in
// memory.
void PlayFabWrapper::DebugSetUserId(const std::string& id) {
    Remember(PLAYERPREFS_USER_ID, id);
    Remember(PLAYERPREFS_DEVICE_ID, id);
}

std::string PlayFabWrapper::DebugGetUserId() {
    std::string id = Settings::GetText(PLAYERPREFS_USER_ID);
    return id.empty() ? Settings::GetText(PLAYERPREFS_DEVICE_ID) : id;
}

std::string PlayFabWrapper::GetDeviceId() {
    std::string id = Settings::GetText(PLAYERPREFS_DEVICE_ID);
    return id.empty() ? SetDeviceId(Application::DeviceId()) : id;
}

std::string PlayFabWrapper::SetDeviceId(const std::string& id) {
    Remember(PLAYERPREFS_DEVICE_ID, id);
    return id;
}

// With nothing stored the answer is the key name "did", which HasLinkedAccount takes to mean that
// no account is linked.
std::string PlayFabWrapper::Auth_Method() const {
    std::string method = Settings::GetText(PLAYERPREFS_AUTH_METHOD);
    return method.empty() ? PLAYERPREFS_DEVICE_ID : method;
}

std::string PlayFabWrapper::SetAuthenticationMethod(const std::string& method) {
    Remember(PLAYERPREFS_AUTH_METHOD, method);
    Remember(PLAYERPREFS_NEW_PLAYER, "True");
    return method;
}

std::string PlayFabWrapper::Stored_Login() const { return ProtectedStore::Get(PLAYERPREFS_STORED_LOGIN); }

std::string PlayFabWrapper::SetStoredLogin(const std::string& login) {
    ProtectedStore::Set(PLAYERPREFS_STORED_LOGIN, login);
    return login;
}

// The flag says that the device has logged in before.
bool PlayFabWrapper::IsNewPlayer() const { return Settings::GetText(PLAYERPREFS_NEW_PLAYER).empty(); }
void PlayFabWrapper::ResetPlayer() { Forget(PLAYERPREFS_NEW_PLAYER); }

bool PlayFabWrapper::LoggedInToPlayFab() const {
    auto* login = PlayerData::Exists() ? PlayerData::Instance().LastLoginResult() : nullptr;
    return login && !login->PlayFabId.empty();
}

// In frame 120 the tag is login_tag_120. It must be in the list before the request goes out, or
// LoginEvent would not count the answer as a success.
static std::string CreateLoginTag() {
    std::string tag = Format("login_tag_{0}", Time::Frame());
    PlayerData::Instance().LoginTagList.push_back(tag);
    return tag;
}

LoginRequest PlayFabWrapper::DeviceLogin(LoginMethod method) {
    LoginRequest request;
    request.Method = method;
    // The id sent is the user id, not the one from GetDeviceId. TryLinkDeviceToAccount links the
    // same one, so a linked device finds its account again.
    request.Id = GetUserId();
    request.CreateAccount = true;
    if (method != LoginMethod::CustomId) {
        request.DeviceModel = Application::DeviceModel();
        request.OS = Application::OperatingSystem();
    }
    return request;
}

static LoginMethod MethodOfThisDevice() {
    std::string platform = Application::Platform();
    if (platform == "iOS") return LoginMethod::IosDevice;
    return platform == "Android" ? LoginMethod::AndroidDevice : LoginMethod::CustomId;
}

void PlayFabWrapper::SendLogin(LoginRequest request, std::function<void()> retry) {
    request.CustomData = CreateLoginTag();
    request.TitleId = titleId;
    // Values of the present player must not reach the next one; whoever keeps them sends them again.
    payload.clear();
    nextPayload.clear();
    HostedBackend::Get().Login(std::move(request),
                               [this, retry](const LoginResult& result, const ServiceError* error) {
                                   // A failed login is critical; an empty retry means that the
                                   // record offers no Retry.
                                   if (error) return Raise<LoginEvent>(Failure{*error, retry, true});
                                   Raise<LoginEvent>(result);
                               });
}

void PlayFabWrapper::DefaultLogin() {
    Remember(PLAYERPREFS_NEW_PLAYER, "True");
    LOG_INFO("PlayFabWrapper.DefaultLogin: platform - {0}", Application::Platform());
    Raise<StartLoginEvent>();
    // A retry runs the whole method again and so gets a new tag and another StartLoginEvent.
    SendLogin(DeviceLogin(MethodOfThisDevice()), [this] { DefaultLogin(); });
}

// The kinds that log in with something of their own. A device's id is known here, the rest is the caller's.
static constexpr struct {
    LoginIdentityProvider kind;
    LoginMethod method;
    bool device;
} LOGINS[] = {{LoginIdentityProvider::Steam, LoginMethod::Steam, false},
              {LoginIdentityProvider::Google, LoginMethod::Google, false},
              {LoginIdentityProvider::Facebook, LoginMethod::Facebook, false},
              {LoginIdentityProvider::GameCenter, LoginMethod::GameCenter, false},
              {LoginIdentityProvider::IOS, LoginMethod::IosDevice, true},
              {LoginIdentityProvider::Android, LoginMethod::AndroidDevice, true},
              {LoginIdentityProvider::CustomId, LoginMethod::CustomId, true}};

void PlayFabWrapper::Login(LoginIdentityProvider kind, LoginRequest request) {
    Remember(PLAYERPREFS_NEW_PLAYER, "True");
    LOG_INFO("PlayFabWrapper.Login: type - {0}, platform - {1}", kind, Application::Platform());
    Raise<StartLoginEvent>();
    if (kind == LoginIdentityProvider::Organic)
        return;  // the account dialogs log in with a password themselves
    for (auto& login : LOGINS) {
        if (login.kind != kind) continue;
        if (login.device) return SendLogin(DeviceLogin(login.method), {});
        return LoginWith(login.method, std::move(request));
    }
    // A kind without a row in LOGINS falls back to the login of this platform.
    DefaultLogin();
}

void PlayFabWrapper::LoginWith(LoginMethod method, LoginRequest request, std::function<void()> retry) {
    // The method in the request has to agree with the one asked for. If not, nothing is sent and
    // no LoginEvent follows.
    if (request.Method != method) {
        LOG_ERROR("LoginWith{0} has wrong request params", method);
        return;
    }
    // Email and username name an account that exists already, so a mistyped one gives an error
    // instead of a new account.
    request.CreateAccount = method != LoginMethod::Email && method != LoginMethod::Username;
    SendLogin(std::move(request), std::move(retry));
}

void PlayFabWrapper::TryLinkDeviceToAccount(bool force, std::function<void(const ServiceError*)> ended) {
    HostedBackend::Get().LinkDevice(
        MethodOfThisDevice(), GetUserId(), force, [=, this](const Done&, const ServiceError* error) {
            // That the device is another player's is a question for the player, and no reason to start anew.
            bool claimed = error && error->Error == ServiceErrorCode::LinkedDeviceAlreadyClaimed;
            // A claimed device gives a failure that is not critical; other errors are critical.
            // The caller's function runs after the record is raised and gets null on success.
            error ? Raise<LinkEvent>(Failure{*error, {}, !claimed}) : Raise<LinkEvent>();
            if (ended) ended(error);
        });
}

void PlayFabWrapper::AddOrUpdateContactEmail(const std::string& address) {
    HostedBackend::Get().AddOrUpdateContactEmail(address, [this](const Done&, const ServiceError* error) {
        if (error) return Raise<UpdateEvent>(Failure{*error, {}, true});
        Raise<UpdateEvent>();
    });
}

// What the player has typed may be turned down. The form says so; it is no reason to start the game anew.
static Failure FailureOfForm(const ServiceError& error) {
    using enum ServiceErrorCode;
    bool mistyped = error.Error == InvalidParams || error.Error == AccountNotFound ||
                    error.Error == UsernameNotAvailable || error.Error == EmailAddressNotAvailable;
    // UsernameNotAvailable, for example, gives critical false; a code not listed above gives true.
    // No retry is set in either case.
    return {error, {}, !mistyped};
}

void PlayFabWrapper::AddUsernamePassword(const std::string& username, const std::string& password,
                                         const std::string& email) {
    // The service takes the email before the password, the reverse of this method's own order. All
    // three are strings, so the compiler would not notice a swap.
    HostedBackend::Get().AddUsernamePassword(
        username, email, password, [=, this](const Done&, const ServiceError* error) {
            if (error) return Raise<UpdateEvent>(FailureOfForm(*error));
            // Noted before the record is raised, so that listeners of UpdateEvent find the name in
            // place.
            PlayerData::Instance().playerLogin->accountChange.NoteName(username);
            Raise<UpdateEvent>();
        });
}

void PlayFabWrapper::GetFriends(bool treatErrorAsCritical) {
    HostedBackend::Get().GetFriends([=, this](const FriendInfos& friends, const ServiceError* error) {
        if (error) return Raise<FriendEvent>(Failure{*error, {}, treatErrorAsCritical});
        Raise<FriendEvent>(friends);
    });
}

void PlayFabWrapper::AddFriend(InputFieldType idType, const std::string& friendId,
                               bool treatErrorAsCritical) {
    using Key = HostedBackend::FriendKey;
    static const std::map<InputFieldType, Key> KEYS = {{InputFieldType::Email, Key::Email},
                                                       {InputFieldType::Username, Key::Username},
                                                       {InputFieldType::DisplayName, Key::DisplayName},
                                                       {InputFieldType::PlayFabId, Key::AccountId}};
    auto key = KEYS.find(idType);
    if (key == KEYS.end()) {
        ServiceError refused;
        refused.ErrorMessage = "Wrong input type to add friend.";
        // Refused without asking the service, and critical whatever treatErrorAsCritical says.
        return Raise<UpdateFriendEvent>(idType, friendId, Failure{refused, {}, true});
    }
    HostedBackend::Get().AddFriend(key->second, friendId, [=, this](const Done&, const ServiceError* error) {
        if (!error) return Raise<UpdateFriendEvent>(idType, friendId);
        Failure failure = FailureOfForm(*error);
        // The caller can only lower the mark: InvalidParams stays uncritical even when true is
        // passed, while an unlisted code is critical only if the caller wants it.
        failure.critical &= treatErrorAsCritical;
        Raise<UpdateFriendEvent>(idType, friendId, failure);
    });
}

void PlayFabWrapper::RemoveFriend(const std::string& friendId, bool treatErrorAsCritical) {
    HostedBackend::Get().RemoveFriend(friendId, [=, this](const Done&, const ServiceError* error) {
        // None marks a removal. As after adding, making the record fetches the new list.
        if (!error) return Raise<UpdateFriendEvent>(InputFieldType::None, friendId);
        Raise<UpdateFriendEvent>(InputFieldType::None, friendId, Failure{*error, {}, treatErrorAsCritical});
    });
}
