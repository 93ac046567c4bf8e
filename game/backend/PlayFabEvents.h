#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/HostedRecords.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/backend/RequestTypes.h"

class IInventoryItem;
struct HttpAnswer;

// Every operation of the back end's client ends in one of these records on its event stream. What a record
// does when it is made (telling the item that was bought, linking the device …) happens once, before
// anybody hears of it. A record marked critical is shown to the player, with Retry when it has a RetryOp.
class IPlayFabEvent {
public:
    virtual ~IPlayFabEvent() = default;
    bool Success() const { return success; }
    bool CriticalError() const { return critical; }
    const std::function<void()>& RetryOp() const { return retry; }

protected:
    IPlayFabEvent(bool success, bool critical, std::function<void()> retry = {})
        : success(success), critical(critical), retry(std::move(retry)) {}

private:
    const bool success, critical;
    const std::function<void()> retry;
};

// Why an operation failed, and what is to follow.
struct Failure {
    std::optional<ServiceError> error;
    std::function<void()> retry;
    bool critical = false;
    std::string exception;  // of a failure on this device
};

// The records that the game's error dialog listens to.
class LoggablePlayFabEvent : public IPlayFabEvent {
public:
    const std::optional<ServiceError> Error;
    const std::string Exception;

    // The header with the message, or with the record's name when there is no error; then the details.
    void LogFailure(const char* channel, const char* header, const char* name) const;

protected:
    LoggablePlayFabEvent() : IPlayFabEvent(true, false) {}
    // Logs the failure.
    LoggablePlayFabEvent(const char* name, const Failure& failure, const char* header = "PlayFab Error: {0}");
};

class StartLoginEvent : public LoggablePlayFabEvent {};

class LoginEvent : public LoggablePlayFabEvent {
public:
    explicit LoginEvent(LoginResult result);
    explicit LoginEvent(const Failure& failure);

    const std::optional<LoginResult> result;

    // Only a login that this run of the game sent counts as one. Seen as any record, it tells the plain
    // result.
    bool Success() const { return LoggablePlayFabEvent::Success() && HasKnownTag(); }

private:
    bool HasKnownTag() const;
};

class LinkEvent : public LoggablePlayFabEvent {
public:
    LinkEvent();
    explicit LinkEvent(const Failure& failure);
};

class PurchaseEvent : public LoggablePlayFabEvent {
public:
    PurchaseEvent(IInventoryItem* item, ItemInstances bought);

    const ItemInstances result;
    IInventoryItem* const inventoryItem;  // lives for the length of the call
};

class ConsumeEvent : public LoggablePlayFabEvent {
public:
    explicit ConsumeEvent(ConsumeResult result);
    ConsumeEvent(const std::shared_ptr<ItemInstance>& item, const Failure& failure);

    const std::optional<ConsumeResult> result;
};

class CurrencyEvent : public LoggablePlayFabEvent {
public:
    explicit CurrencyEvent(CurrencyResult result) : result(std::move(result)) {}
    explicit CurrencyEvent(const Failure& failure);

    const std::optional<CurrencyResult> result;
};

class CloudScriptEvent : public LoggablePlayFabEvent {
public:
    explicit CloudScriptEvent(CloudScriptResult result);
    CloudScriptEvent(CloudScriptRequest request, const Failure& failure);

    const std::optional<CloudScriptResult> result;
    const std::optional<CloudScriptRequest> request;  // of a failure
};

class CatalogEvent : public LoggablePlayFabEvent {
public:
    explicit CatalogEvent(CatalogItems items) : result(std::move(items)) {}
    explicit CatalogEvent(const Failure& failure);

    const CatalogItems result;
};

class UpdateEvent : public LoggablePlayFabEvent {
public:
    UpdateEvent() = default;
    explicit UpdateEvent(const Failure& failure);
};

class FriendEvent : public LoggablePlayFabEvent {
public:
    explicit FriendEvent(FriendInfos friends) : friends(std::move(friends)) {}
    explicit FriendEvent(const Failure& failure);

    const FriendInfos friends;
};

class UpdateFriendEvent : public LoggablePlayFabEvent {
public:
    UpdateFriendEvent(InputFieldType idType, std::string friendId);  // asks for the new list
    UpdateFriendEvent(InputFieldType idType, std::string friendId, const Failure& failure);

    const InputFieldType idType;  // None for a friend who was removed
    const std::string friendId;
};

// Tells whoever asked for the file.
class DownloadEvent : public LoggablePlayFabEvent {
public:
    DownloadEvent(std::string key, std::string address, NotifyTarget target);
    DownloadEvent(std::string key, NotifyTarget target, const Failure& failure);

    const std::string key;
    const std::string address;
    const NotifyTarget target;
};

class TitleDataEvent : public LoggablePlayFabEvent {
public:
    TitleDataEvent(TitleDataType type, TextMap titleData) : type(type), titleData(std::move(titleData)) {}
    TitleDataEvent(TitleDataType type, UserDataRecords playerData)
        : type(type), playerData(std::move(playerData)) {}
    TitleDataEvent(TitleDataType type, CloudScriptResult internalData)
        : type(type), internalData(std::move(internalData)) {}
    TitleDataEvent(TitleDataType type, const Failure& failure);

    const TitleDataType type;
    // One of them, after a success.
    const std::optional<TextMap> titleData;
    const std::optional<UserDataRecords> playerData;
    const std::optional<CloudScriptResult> internalData;
};

// One request with some of the player's values.
class TitleDataUpdateEvent : public LoggablePlayFabEvent {
public:
    explicit TitleDataUpdateEvent(TextMap sent) : dictionary(std::move(sent)) {}
    TitleDataUpdateEvent(TextMap sent, const Failure& failure);

    const TextMap dictionary;
};

// All of the player's values that were waiting have been sent or saved.
class TitleDataUpdateFinishedEvent : public LoggablePlayFabEvent {};

class TitleNewsEvent : public LoggablePlayFabEvent {
public:
    explicit TitleNewsEvent(std::vector<NewsItem> news) : news(std::move(news)) {}
    explicit TitleNewsEvent(const Failure& failure);

    const std::vector<NewsItem> news;
};

// One request to content storage. Not shown to the player: whoever asked is told.
class PlayfabWebRequestEvent : public IPlayFabEvent {
public:
    PlayfabWebRequestEvent(std::string operation, const std::string& address, const HttpAnswer& answer);

    const std::string Operation;
    const std::string Error;  // empty after a success
    const int64_t ResponseCode;
};
