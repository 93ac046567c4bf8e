#pragma once

#include "engine/services/Application.h"
#include "engine/services/ContentStorage.h"
#include "engine/services/HostedAccounts.h"
#include "engine/services/HostedBackend.h"

// The hosted service inside the game itself. Accounts lie in the data folder; catalog, title data, news and
// currencies ship with the game ("Json/" and "Service/" of its content).
class EmbeddedBackend : public HostedBackend {
public:
    EmbeddedBackend();

    void Login(LoginRequest request, Answer<LoginResult> answer) override;
    bool IsLoggedIn() const override { return !player.empty(); }
    void Logout() override { player.clear(); }
    void GetAccountInfo(Answer<AccountInfo> answer) override;
    void LinkDevice(LoginMethod method, std::string id, bool force, Answer<Done> answer) override;
    void UnlinkDevice(LoginMethod method, std::string id, Answer<Done> answer) override;
    void LinkSocial(LoginMethod method, std::string token, bool force, Answer<Done> answer) override;
    void UnlinkSocial(LoginMethod method, Answer<Done> answer) override;
    void AddUsernamePassword(std::string username, std::string email, std::string password,
                             Answer<Done> answer) override;
    void AddOrUpdateContactEmail(std::string address, Answer<Done> answer) override;
    void RegisterForPush(PushNotificationPlatform platform, std::string token, Answer<Done> answer) override;

    void GetUserData(Answer<UserDataRecords> answer) override;
    void UpdateUserData(std::map<std::string, std::optional<std::string>> values,
                        Answer<Done> answer) override;
    void GetTitleData(Answer<TextMap> answer) override;
    void GetTitleNews(Answer<std::vector<NewsItem>> answer) override;

    void GetCatalogItems(std::string version, Answer<CatalogItems> answer) override;
    void GetInventory(Answer<InventoryResult> answer) override;
    std::shared_ptr<ItemInstance> PurchaseItem(std::string itemId, std::string catalogVersion, int price,
                                               std::string currency, std::string instanceId) override;
    void PutItems(ItemInstances items, Answer<Done> answer) override;
    void ConsumeItem(std::string instanceId, int count, Answer<ConsumeResult> answer) override;
    void AddVirtualCurrency(int amount, std::string currency, Answer<CurrencyResult> answer) override;
    void SubtractVirtualCurrency(int amount, std::string currency, Answer<CurrencyResult> answer) override;

    void GetFriends(Answer<FriendInfos> answer) override;
    void AddFriend(FriendKey key, std::string value, Answer<Done> answer) override;
    void RemoveFriend(std::string accountId, Answer<Done> answer) override;

    void WritePlayerEvent(std::string name, Json body, Answer<Done> answer) override;
    void ExecuteCloudScript(CloudScriptRequest request, Answer<CloudScriptResult> answer) override;
    void GetContentDownloadUrl(std::string key, Answer<std::string> answer) override;

    void MakeFail(std::string_view call, ServiceErrorCode code, int times) override;

private:
    // A currency, and how it fills up by itself: one more each so many seconds, up to a most.
    struct Currency {
        int initial = 0, most = 0, seconds = 0;
    };

    // Does the work when the frame loop answers, for whoever was logged in at the call. The accounts are
    // saved once for all the calls of a frame, before anybody hears that it is done.
    template <class T, class Work>
    void Call(std::string name, Answer<T> answer, Work work);
    template <class T, class Work>
    void CallForPlayer(std::string name, Answer<T> answer, Work work);
    void Ask(std::function<std::function<void()>()> work);  // gives the answer
    void AnswerAll();
    HostedAccount& Require(const std::string& id);
    void FailOnRequest(const std::string& call);

    HostedAccount& FindAccount(const LoginRequest& request, bool& created);
    LoginResult Enter(const LoginRequest& request);
    Json RunFunction(HostedAccount& account, const std::string& name, const Json& arguments);
    ContentStorage& Content();

    int Count(HostedAccount& account, const std::string& currency,
              InventoryResult::RechargeTime* recharge = nullptr);
    CurrencyResult ChangeBalance(HostedAccount& account, const std::string& currency, int64_t change);
    InventoryResult Inventory(HostedAccount& account);

    struct Failure {
        ServiceErrorCode code;
        int times;
    };
    std::vector<std::function<std::function<void()>()>> asked;
    std::map<std::string, Failure, std::less<>> failures;
    std::map<std::string, Currency> currencies;
    CatalogItems catalog;
    HostedAccounts accounts;
    std::unique_ptr<ContentStorage> content;
    std::string player;  // the id of whoever is logged in
};

template <class T, class Work>
void EmbeddedBackend::Call(std::string name, Answer<T> answer, Work work) {
    Ask([this, name = std::move(name), answer = std::move(answer), work = std::move(work)]() mutable {
        T result{};
        std::optional<ServiceError> failure;
        try {
            FailOnRequest(name);
            result = work();
        } catch (const ServiceError& error) {
            failure = error;
        } catch (const std::exception& error) {
            failure = ServiceError{ServiceErrorCode::UnknownError, error.what(), {}, 500};
        }
        if (failure) {
            result = {};
            failure->ApiEndpoint = name;
        }
        return std::function<void()>([answer = std::move(answer), result = std::move(result), failure] {
            if (answer) answer(result, failure ? &*failure : nullptr);
        });
    });
}

template <class T, class Work>
void EmbeddedBackend::CallForPlayer(std::string name, Answer<T> answer, Work work) {
    Call<T>(std::move(name), std::move(answer),
            [this, id = player, work = std::move(work)]() mutable { return work(Require(id)); });
}
