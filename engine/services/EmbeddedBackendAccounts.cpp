#include <algorithm>

#include "engine/core/Text.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Files.h"
#include "engine/services/EmbeddedBackend.h"

using Code = ServiceErrorCode;

// Who players are: their ways into an account, and their friends.

static AccountInfo Describe(const HostedAccount& account) {
    auto latest = [](auto& ids) { return ids.empty() ? std::string() : ids.back(); };
    AccountInfo info;
    info.PlayFabId = account.Id;
    info.Username = account.Username;
    info.Email = account.Email;
    info.Created = account.Created;
    info.DisplayName = account.Username;
    info.FirstLogin = account.Created;  // an account is made by its first login
    info.CustomId = latest(account.CustomIds);
    info.AndroidDeviceId = latest(account.AndroidDeviceIds);
    info.IosDeviceId = latest(account.IosDeviceIds);
    return info;
}

static PlayerProfile Profile(const HostedAccount& account) {
    PlayerProfile profile;
    profile.PlayerId = account.Id;
    profile.DisplayName = account.Username;
    profile.Created = account.Created;
    profile.LastLogin = account.LastLogin;
    if (!account.ContactEmail.empty()) profile.ContactEmailAddresses.push_back({"", account.ContactEmail});
    return profile;
}

static bool LooksLikeEmail(std::string_view address) {
    size_t at = address.find('@');
    return at != 0 && at != address.npos && at + 1 < address.size() &&
           address.find('@', at + 1) == address.npos && address.find_first_of(" \t\r\n") == address.npos;
}

HostedAccount& EmbeddedBackend::FindAccount(const LoginRequest& request, bool& created) {
    if (request.Method == LoginMethod::Username || request.Method == LoginMethod::Email) {
        bool byName = request.Method == LoginMethod::Username;
        auto* account = byName ? accounts.FindByName(request.Id) : accounts.FindByEmail(request.Id);
        if (account &&
            Cryptography::AreEqual(Cryptography::HashPassword(request.Secret, account->PasswordSalt),
                                   account->PasswordHash))
            return *account;
        Refuse(Code::InvalidUsernameOrPassword, "The name or the password is wrong");
    }
    if (!HostedAccount().DeviceIds(request.Method))
        Refuse(request.Method == LoginMethod::Facebook ? Code::FacebookApiError : Code::InvalidRequest,
               "Signing in with " + ToText(request.Method) + " is not possible on this device");
    if (request.Id.empty())
        Refuse(Code::InvalidParams, "The device has no id", {{ToText(request.Method), {"is empty"}}});
    if (auto* account = accounts.FindByDevice(request.Method, request.Id)) return *account;
    if (!request.CreateAccount) Refuse(Code::AccountNotFound, "Nobody has played on this device yet");

    HostedAccount& account = accounts.Create();
    account.DeviceIds(request.Method)->push_back(request.Id);
    for (auto& [code, currency] : currencies) account.Currencies[code] = {currency.initial, account.Created};
    created = true;
    return account;
}

LoginResult EmbeddedBackend::Enter(const LoginRequest& request) {
    LoginResult result;
    HostedAccount& account = FindAccount(request, result.NewlyCreated);
    result.PlayFabId = account.Id;
    result.CustomData = request.CustomData;
    result.LastLoginTime = account.LastLogin;
    account.LastLogin = DateTime::Now();
    // The device that asks is told its own id, whatever others the account has.
    if (auto* ids = account.DeviceIds(request.Method))
        std::rotate(std::find(ids->begin(), ids->end(), request.Id),
                    std::find(ids->begin(), ids->end(), request.Id) + 1, ids->end());
    InventoryResult inventory = Inventory(account);
    accounts.Save(account);
    result.InfoResultPayload = {Describe(account), Profile(account), inventory.Inventory,
                                inventory.VirtualCurrency};
    player = account.Id;
    return result;
}

void EmbeddedBackend::Login(LoginRequest request, Answer<LoginResult> answer) {
    Call<LoginResult>("Login", std::move(answer),
                      [this, request = std::move(request)] { return Enter(request); });
}

void EmbeddedBackend::GetAccountInfo(Answer<AccountInfo> answer) {
    CallForPlayer<AccountInfo>("GetAccountInfo", std::move(answer), Describe);
}

void EmbeddedBackend::LinkDevice(LoginMethod method, std::string id, bool force, Answer<Done> answer) {
    CallForPlayer<Done>("LinkDevice", std::move(answer), [=, this](HostedAccount& account) {
        auto* ids = account.DeviceIds(method);
        if (!ids || id.empty()) Refuse(Code::InvalidParams, "This is no device id");
        HostedAccount* holder = accounts.FindByDevice(method, id);
        if (holder == &account) return Done();
        if (holder && !force)
            Refuse(Code::LinkedDeviceAlreadyClaimed, "This device belongs to another account");
        std::erase(*ids, id);
        ids->push_back(id);
        accounts.Save(account);
        if (holder) {
            std::erase(*holder->DeviceIds(method), id);
            accounts.Save(*holder);
        }
        return Done();
    });
}

void EmbeddedBackend::UnlinkDevice(LoginMethod method, std::string id, Answer<Done> answer) {
    CallForPlayer<Done>("UnlinkDevice", std::move(answer), [=, this](HostedAccount& account) {
        auto* ids = account.DeviceIds(method);
        if (!ids || !std::erase(*ids, id))
            Refuse(Code::InvalidParams, "The account does not have this device");
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::LinkSocial(LoginMethod method, std::string, bool, Answer<Done> answer) {
    CallForPlayer<Done>("LinkSocial", std::move(answer), [method](HostedAccount&) -> Done {
        Refuse(Code::FacebookApiError,
               "Signing in with " + ToText(method) + " is not possible on this device");
    });
}

void EmbeddedBackend::UnlinkSocial(LoginMethod method, Answer<Done> answer) {
    CallForPlayer<Done>("UnlinkSocial", std::move(answer), [method](HostedAccount&) -> Done {
        Refuse(Code::InvalidRequest, "The account is not linked with " + ToText(method));
    });
}

void EmbeddedBackend::AddUsernamePassword(std::string username, std::string email, std::string password,
                                          Answer<Done> answer) {
    CallForPlayer<Done>("AddUsernamePassword", std::move(answer), [=, this](HostedAccount& account) {
        std::map<std::string, std::vector<std::string>> problems;
        if (!account.Username.empty()) problems["Username"].push_back("The account has a user name already");
        if (CountCharacters(username) < 3 || CountCharacters(username) > 30)
            problems["Username"].push_back("A user name has 3 to 30 characters");
        if (CountCharacters(password) < 6 || CountCharacters(password) > 100)
            problems["Password"].push_back("A password has 6 to 100 characters");
        if (!LooksLikeEmail(email)) problems["Email"].push_back("This is no e-mail address");
        if (!problems.empty()) Refuse(Code::InvalidParams, "The account cannot get these", problems);
        if (accounts.FindByName(username)) Refuse(Code::UsernameNotAvailable, "Somebody has this user name");
        if (accounts.FindByEmail(email))
            Refuse(Code::EmailAddressNotAvailable, "Somebody has this e-mail address");
        account.Username = username;
        account.Email = email;
        account.PasswordSalt = Cryptography::RandomName(16);
        account.PasswordHash = Cryptography::HashPassword(password, account.PasswordSalt);
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::AddOrUpdateContactEmail(std::string address, Answer<Done> answer) {
    CallForPlayer<Done>("AddOrUpdateContactEmail", std::move(answer), [=, this](HostedAccount& account) {
        if (!LooksLikeEmail(address))
            Refuse(Code::InvalidParams, "This is no e-mail address",
                   {{"EmailAddress", {"is no e-mail address"}}});
        account.ContactEmail = address;
        accounts.Save(account);
        return Done();
    });
}

// This service pushes nothing, so it has no use for the token itself.
void EmbeddedBackend::RegisterForPush(PushNotificationPlatform platform, std::string token,
                                      Answer<Done> answer) {
    CallForPlayer<Done>("RegisterForPush", std::move(answer), [=, this](HostedAccount& account) {
        if (token.empty()) Refuse(Code::InvalidParams, "There is no token");
        account.PushDevices[ToText(platform)] = Cryptography::Digest(token);
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::GetFriends(Answer<FriendInfos> answer) {
    CallForPlayer<FriendInfos>("GetFriends", std::move(answer), [this](HostedAccount& account) {
        FriendInfos friends;
        for (auto& id : account.Friends) {
            auto* found = accounts.Find(id);
            if (!found) continue;  // deleted meanwhile
            auto info = std::make_shared<FriendInfo>();
            info->FriendPlayFabId = found->Id;
            info->Username = info->TitleDisplayName = found->Username;
            info->Profile = Profile(*found);
            info->Profile->ContactEmailAddresses.clear();
            friends.push_back(info);
        }
        return friends;
    });
}

void EmbeddedBackend::AddFriend(FriendKey key, std::string value, Answer<Done> answer) {
    CallForPlayer<Done>("AddFriend", std::move(answer), [=, this](HostedAccount& account) {
        HostedAccount* found = key == FriendKey::Email       ? accounts.FindByEmail(value)
                               : key == FriendKey::AccountId ? accounts.Find(value)
                                                             : accounts.FindByName(value);
        if (!found) Refuse(Code::AccountNotFound, "There is no such player");
        if (found == &account) Refuse(Code::InvalidParams, "Nobody is a friend of their own");
        if (std::count(account.Friends.begin(), account.Friends.end(), found->Id)) return Done();
        account.Friends.push_back(found->Id);
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::RemoveFriend(std::string accountId, Answer<Done> answer) {
    CallForPlayer<Done>("RemoveFriend", std::move(answer), [=, this](HostedAccount& account) {
        if (std::erase(account.Friends, accountId)) accounts.Save(account);
        return Done();
    });
}
