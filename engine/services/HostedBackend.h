#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/services/HostedRecords.h"

// What a call gave, or the error that it ended in.
template <class T>
struct Reply {
    T result{};
    std::optional<ServiceError> error;
};
struct NoResult {};

template <class T = NoResult>
using Answered = std::function<void(const Reply<T>&)>;

// The service that keeps accounts, data, items and pictures of all players. Every call is answered exactly
// once, from the frame loop, never inside the call. All but Login need a player who is logged in.
class HostedBackend {
public:
    virtual ~HostedBackend() = default;
    static HostedBackend& Get();  // lives as long as the loop

    virtual void SetTitleId(const std::string& titleId) = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual void Logout() = 0;
    virtual void Login(const LoginRequest& request, Answered<LoginResult> answered) = 0;

    // The player's account. Id and Secret of the request prove what is linked.
    virtual void GetAccountInfo(Answered<AccountInfo> answered) = 0;
    virtual void Link(const LoginRequest& request, bool force, Answered<> answered) = 0;
    virtual void Unlink(LoginMethod method, Answered<> answered) = 0;
    virtual void AddUsernamePassword(const std::string& username, const std::string& email,
                                     const std::string& password, Answered<> answered) = 0;
    virtual void AddOrUpdateContactEmail(const std::string& email, Answered<> answered) = 0;

    virtual void GetUserData(Answered<UserDataRecords> answered) = 0;
    virtual void UpdateUserData(const TextMap& values, Answered<> answered) = 0;  // 10 at most
    virtual void GetTitleData(Answered<TextMap> answered) = 0;
    virtual void GetTitleNews(Answered<std::vector<NewsItem>> answered) = 0;

    virtual void GetCatalogItems(const std::string& version, Answered<CatalogItems> answered) = 0;
    virtual void GetUserInventory(Answered<InventoryResult> answered) = 0;
    virtual void AddUserVirtualCurrency(int amount, const std::string& code,
                                        Answered<CurrencyResult> answered) = 0;
    virtual void SubtractUserVirtualCurrency(int amount, const std::string& code,
                                             Answered<CurrencyResult> answered) = 0;
    virtual void ConsumeItem(const std::string& itemInstanceId, int count,
                             Answered<ConsumeResult> answered) = 0;

    virtual void GetFriendsList(Answered<FriendInfos> answered) = 0;
    // By the one field of the record that is filled in: account id, user name, display name or e-mail
    // address.
    virtual void AddFriend(const FriendInfo& friendInfo, Answered<> answered) = 0;
    virtual void RemoveFriend(const std::string& playFabId, Answered<> answered) = 0;

    virtual void WritePlayerEvent(const std::string& name, const Json& body, Answered<> answered) = 0;
    virtual void ExecuteCloudScript(const CloudScriptRequest& request,
                                    Answered<CloudScriptResult> answered) = 0;
    virtual void GetContentDownloadUrl(const std::string& key, Answered<std::string> answered) = 0;
};
