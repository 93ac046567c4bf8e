#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Stream.h"
#include "game/backend/PlayFabEvents.h"

class IInventoryItem;
enum class CurrencyType : int;

// The game's client of the hosted service. Nothing is returned to the caller: every operation ends in a
// record on the event stream, later and on the main thread. Only the purchases answer inside the call.
class PlayFabWrapper {
public:
    static PlayFabWrapper& Instance();  // one for the whole run
    PlayFabWrapper();

    // The records of one class, or of everything derived from it:
    //   PlayFabWrapper::EventStream<LoginEvent>().Where([](auto& event) { return event->Success(); })
    template <class T>
    static Stream<std::shared_ptr<const T>> EventStream();
    static void AddToEventStream(std::shared_ptr<const IPlayFabEvent> event) {
        Instance().events.Publish(event);
    }

    Value<std::string> PlayFabId{"player0"};  // of the player, once logged in

    // The game's name at the service.
    static constexpr const char* PLAYFAB_TITLEID = "local";
    static constexpr const char* PLAYERPREFS_LAST_PLAYFAB_TITLEID = "playfab_titleid";
    const std::string& TitleId() const { return titleId; }
    void SetPlayFabTitleId(const std::string& id);
    static std::string GetLastPlayFabTitleId(const std::string& otherwise);

    // The identity of this device.
    static constexpr const char* PLAYERPREFS_USER_ID = "cid";
    static constexpr const char* PLAYERPREFS_DEVICE_ID = "did";
    static constexpr const char* PLAYERPREFS_STORED_LOGIN = "stored_login";
    static constexpr const char* PLAYERPREFS_AUTH_METHOD = "auth_method";
    static constexpr const char* PLAYERPREFS_NEW_PLAYER = "new_player";

    std::string GetUserId();  // made when the device has none yet
    std::string SetUserId(const std::string& id);
    std::string DebugSetTemporaryUserId(const std::string& id);  // for this run
    static void DebugSetUserId(const std::string& id);
    static std::string DebugGetUserId();
    std::string GetDeviceId();
    std::string SetDeviceId(const std::string& id);
    std::string Auth_Method() const;  // the kind of the linked account, or "did"
    bool HasLinkedAccount() const { return Auth_Method() != PLAYERPREFS_DEVICE_ID; }
    std::string SetAuthenticationMethod(const std::string& method);
    std::string Stored_Login() const;  // a secret
    std::string SetStoredLogin(const std::string& login);
    bool IsNewPlayer() const;
    void ResetPlayer();
    bool LoggedInToPlayFab() const;

    // Logins and the account.
    void DefaultLogin();  // with the identity of this device
    void Login(LoginIdentityProvider kind, LoginRequest request = {});
    // With the caller's credentials, which must be of that method.
    void LoginWith(LoginMethod method, LoginRequest request, std::function<void()> retry = {});
    void TryLinkDeviceToAccount(bool force, std::function<void(const ServiceError*)> ended = {});
    void ForceLinkDeviceToAccount() { TryLinkDeviceToAccount(true); }
    void AddOrUpdateContactEmail(const std::string& address);
    void AddUsernamePassword(const std::string& username, const std::string& password,
                             const std::string& email);

    // Data of the player and of the game. Changes of one frame travel together.
    void SetPlayerTitleData(const TextMap& values, bool treatErrorAsCritical = false);
    bool IsSendingValues() const { return sendingValues; }
    // While the title waits for a game that a login brings, the player hears of failures from AccountChange.
    void GetTitleData(TitleDataType type, bool treatErrorAsCritical = true);
    void GetTitleInternalData() { GetTitleData(TitleDataType::TitleInternal); }
    void GetPlayerTitleInternalData() { GetTitleData(TitleDataType::PlayerInternal); }
    void GetTitleNews(bool treatErrorAsCritical);

    // Catalog, items and currencies.
    static std::string CurrentCatalog();  // its version, such as "2.10"
    void GetCatalogItems(bool treatErrorAsCritical);
    void SubtractUserVirtualCurrency(int amount, CurrencyType type);
    void AddUserVirtualCurrency(int amount, CurrencyType type);
    void GetRechargableCurrency(std::function<void(const InventoryResult&)> onResult,
                                std::function<void(const ServiceError&)> onError);
    void PurchaseItem(IInventoryItem& item, const std::string& catalogVersion, const std::string& itemId,
                      int price, const std::string& virtualCurrency);
    void PurchaseItemQuest(IInventoryItem& item, const std::string& catalogVersion, const std::string& itemId,
                           int price, const std::string& virtualCurrency, const std::string& itemInstanceId);
    void FakePurchaseItem(IInventoryItem& item, const ItemInstances& bought);
    void ConsumeItem(const std::shared_ptr<ItemInstance>& item, int count);
    void UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                          const TextMap& data);

    // Friends.
    void GetFriends(bool treatErrorAsCritical = true);
    void AddFriend(InputFieldType idType, const std::string& friendId, bool treatErrorAsCritical = true);
    void RemoveFriend(const FriendInfo& friendInfo) { RemoveFriend(friendInfo.FriendPlayFabId); }
    void RemoveFriend(const std::string& friendId, bool treatErrorAsCritical = true);

    // Functions that run on the service.
    void ExecuteCloudScript(const CloudScriptRequest& request, bool criticalOp);
    // The result goes to the caller instead of the stream; a failure does not.
    void ExecuteCloudScript(const CloudScriptRequest& request,
                            std::function<void(const CloudScriptResult&)> onSuccess, bool criticalOp);
    // Without a login neither answers.
    void ResetGame(std::function<void(bool)> finished);
    void EnterDungeon(std::function<void(bool)> finished);
    void RevokeItems(const ItemInstances& items);
    void RevokeItem(const std::shared_ptr<ItemInstance>& item);

    // Files of the player. Uploads and deletions run one after the other.
    void UploadFileToCDN(const std::string& key, const std::string& content, const std::string& contentType,
                         std::function<void()> onComplete = {}, std::function<void()> onFail = {});
    void DeleteFileFromCDN(const std::string& key);
    void DeleteMasterAccount(std::function<void(bool)> finished = {});
    void DropUnsent();  // files and values that wait
    void GetCDNFileURLFromPlayFab(const std::string& key, NotifyTarget target);
    void DownloadSpriteFromCDN(const DownloadEvent& event);
    void DownloadAssetBundleFromCDN(const DownloadEvent& event);

    // What players do, for the service's log. Nobody waits for these.
    void PageUnlockEvent(const std::string& stage, int cost, int playTime);
    void VersusAcceptEvent(int count);
    void VersusCompletedEvent(int count);
    void NPCRescuedEvent(const std::string& npc);
    void NPCBuildingRebuildEvent(const std::string& npc);
    void NPCQuestCompletedEvent(const std::string& questId, const std::string& status);
    void NPCQuestClaimedEvent(const std::string& questId, const std::string& status);
    void AchievementCompletedEvent(const std::string& achId, const std::string& status);
    void AchievementClaimedEvent(const std::string& achId, const std::string& status);
    void PlayfabErrorEvent(const std::string& errorType);
    void LoadingProgressHangEvent(const std::string& progressList);
    void ReconnectionRetryEvent();
    void ReconnectionRestartEvent(const std::string& endpoint);

private:
    template <class T, class... Arguments>
    void Raise(Arguments&&... arguments) {
        events.Publish(std::make_shared<const T>(std::forward<Arguments>(arguments)...));
    }

    LoginRequest DeviceLogin(LoginMethod method);
    void SendLogin(LoginRequest request, std::function<void()> retry);
    void SendValues();
    // After a failure there is no result.
    void RunFunction(const CloudScriptRequest& request, bool criticalOp,
                     std::function<void(const CloudScriptResult*)> ended);
    void OnCloudScriptExecuteFail(const ServiceError& error, const CloudScriptRequest& request,
                                  bool criticalOp);
    void RunForPlayer(const char* function, const char* logName, std::function<void(bool)> finished);
    void TellPlayerEvent(const std::string& name, const Json& body);

    struct Transfer;  // of one file to or from content storage
    void Queue(Transfer transfer);
    void StartTransfer();
    void EndTransfer(bool succeeded);

    Subject<std::shared_ptr<const IPlayFabEvent>> events;
    std::string userId, titleId;

    // The player's values on their way: those of the payload that is being sent, and what follows it.
    TextMap payload, nextPayload;
    bool payloadCritical = false, nextPayloadCritical = false, sendingValues = false;
    std::deque<std::shared_ptr<Transfer>> transfers;  // the first one is running
};

template <class T>
Stream<std::shared_ptr<const T>> PlayFabWrapper::EventStream() {
    return Instance()
        .events.Select([](auto& event) { return std::dynamic_pointer_cast<const T>(event); })
        .Where([](auto& wanted) { return wanted != nullptr; });
}
