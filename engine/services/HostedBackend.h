#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/HostedRecords.h"

// Given from the frame loop, exactly once, never inside the call that asked. After a failure there is an
// error, and the result is an empty one.
template <class T>
using Answer = std::function<void(const T& result, const ServiceError* error)>;
struct Done {};

// What a company would host for the game: accounts, and what they own and know. A call belongs to the player
// who is logged in when it is made; without one, all but the logins end in NotAuthenticated.
class HostedBackend {
public:
    static HostedBackend& Get();  // one for each frame loop: the service embedded in the game
    virtual ~HostedBackend() = default;

    // Accounts. A login replaces the one before once its answer has arrived. Device ids and custom ids
    // make their account on first use when CreateAccount says so (else AccountNotFound). User name and
    // e-mail address need the password (InvalidUsernameOrPassword). The other methods are refused:
    // this device has no such sign-in.
    virtual void Login(LoginRequest request, Answer<LoginResult> answer) = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual void Logout() = 0;
    virtual void GetAccountInfo(Answer<AccountInfo> answer) = 0;
    // CustomId, AndroidDevice or IosDevice; an account may have several. LinkedDeviceAlreadyClaimed when
    // another account has the id; force takes it away from there.
    virtual void LinkDevice(LoginMethod method, std::string id, bool force, Answer<Done> answer) = 0;
    virtual void UnlinkDevice(LoginMethod method, std::string id, Answer<Done> answer) = 0;
    virtual void LinkSocial(LoginMethod method, std::string token, bool force, Answer<Done> answer) = 0;
    virtual void UnlinkSocial(LoginMethod method, Answer<Done> answer) = 0;
    // UsernameNotAvailable, EmailAddressNotAvailable, or InvalidParams with the fields in the details.
    virtual void AddUsernamePassword(std::string username, std::string email, std::string password,
                                     Answer<Done> answer) = 0;
    virtual void AddOrUpdateContactEmail(std::string address, Answer<Done> answer) = 0;
    virtual void RegisterForPush(PushNotificationPlatform platform, std::string token,
                                 Answer<Done> answer) = 0;

    // Data. One update has at most ten keys (else InvalidParams); an absent value removes its key.
    virtual void GetUserData(Answer<UserDataRecords> answer) = 0;
    virtual void UpdateUserData(std::map<std::string, std::optional<std::string>> values,
                                Answer<Done> answer) = 0;
    virtual void GetTitleData(Answer<TextMap> answer) = 0;
    virtual void GetTitleNews(Answer<std::vector<NewsItem>> answer) = 0;  // the latest first, ten at most

    // Items and currencies.
    virtual void GetCatalogItems(std::string version, Answer<CatalogItems> answer) = 0;
    virtual void GetInventory(Answer<InventoryResult> answer) = 0;
    // The one call that answers at once and cannot fail: a new item with its class and name from the
    // catalog and an id of its own, unless one is given. It is the player's once somebody is logged in.
    // What it costs is taken with SubtractVirtualCurrency.
    virtual std::shared_ptr<ItemInstance> PurchaseItem(std::string itemId, std::string catalogVersion,
                                                       int price, std::string currency,
                                                       std::string instanceId = {}) = 0;
    // Items that the player got elsewhere. One that the account has already gets their uses and custom data.
    virtual void PutItems(ItemInstances items, Answer<Done> answer) = 0;
    // An item with fewer uses gives NoRemainingUses.
    virtual void ConsumeItem(std::string instanceId, int count, Answer<ConsumeResult> answer) = 0;
    virtual void AddVirtualCurrency(int amount, std::string currency, Answer<CurrencyResult> answer) = 0;
    virtual void SubtractVirtualCurrency(int amount, std::string currency, Answer<CurrencyResult> answer) = 0;

    // Friends.
    virtual void GetFriends(Answer<FriendInfos> answer) = 0;
    enum class FriendKey { Email, Username, DisplayName, AccountId };
    virtual void AddFriend(FriendKey key, std::string value, Answer<Done> answer) = 0;  // AccountNotFound
    virtual void RemoveFriend(std::string accountId, Answer<Done> answer) = 0;

    // What players do, for the service's log.
    virtual void WritePlayerEvent(std::string name, Json body, Answer<Done> answer) = 0;

    // Functions that run on the service, always for the player who is logged in, whatever id is sent along:
    //   requestCdnOp {contentKey}                         {url, secret}: for one upload or deletion
    //   revokeInventoryItems {itemsToRevoke: [{ItemInstanceId}]}
    //   revokeInventoryItem {itemInstanceId}
    //   updateUserInventoryItemAllCustomData {itemInstanceId, data: {key: text}, customDataType}
    //   getTitleInternalData, getUserInternalData         {key: text}
    //   resetGame, enterDungeon                           {}
    // An unknown function, or one that fails, is a result with an Error.
    virtual void ExecuteCloudScript(CloudScriptRequest request, Answer<CloudScriptResult> answer) = 0;

    // Content storage. Uploads and deletions go to the address of "requestCdnOp"; downloads to this one. A
    // key names a file below the player's own folder, or else one that ships with the game.
    virtual void GetContentDownloadUrl(std::string key, Answer<std::string> answer) = 0;

    // For tests, and for walking the game's error roads: calls of this name ("Login", "ExecuteCloudScript/
    // requestCdnOp" …, or all of them when it is empty) end in this error, so many times or until it is
    // Success again. ConnectionError is a service that cannot be reached; "Script/resetGame" is an error
    // inside that function.
    virtual void MakeFail(std::string_view call, ServiceErrorCode code, int times = -1) = 0;
};
