/*
 * Builds the records that report how back-end operations ended, and does the follow-up work inside
 * their constructors. A failure record passes its Failure to LoggablePlayFabEvent, which logs it.
 * A success record keeps the result and may act on it, for instance link the device, refresh the
 * friends list or hand a file address to whoever waits. Making a record by hand therefore has the
 * same effects as the operation itself ending.
 */
#include "game/backend/PlayFabEvents.h"

#include <algorithm>

#include "engine/services/Application.h"
#include "engine/services/Http.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/LoadingProgress.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/PlayerData.h"

template <class... Arguments>
static void LogLine(LogSeverity severity, std::string_view message, const Arguments&... arguments) {
    ChannelLogger::LogChannel("playfab", severity, message, arguments...);
}

LoggablePlayFabEvent::LoggablePlayFabEvent(const char* name, const Failure& failure, const char* header)
    : IPlayFabEvent(false, failure.critical, failure.retry),
      Error(failure.error),
      Exception(failure.exception) {
    LogFailure("playfab", header, name);
}

void LoggablePlayFabEvent::LogFailure(const char* channel, const char* header, const char* name) const {
    ChannelLogger::LogChannel(channel, LogSeverity::Error, header, Error ? Error->ErrorMessage : name);
    if (!Error) return;
    for (auto& [field, problems] : Error->ErrorDetails)
        ChannelLogger::LogChannel(channel, LogSeverity::Error, " error details: {0}: {1}", field,
                                  Join(problems, ", "));
}

static bool IsKnownTag(const std::string& tag) {
    if (!PlayerData::Exists()) return false;
    auto& tags = PlayerData::Instance().LoginTagList;
    return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

// No result means a failed login; it passes here because Success() already turns it down. A result
// counts only if the CustomData it brings back, such as login_tag_120, is in LoginTagList.
bool LoginEvent::HasKnownTag() const { return !result || IsKnownTag(result->CustomData); }

// An account that does not know this device yet gets to know it.
static void LinkThisDevice(const LoginResult& login) {
    std::string platform = Application::Platform();
    if (platform != "Android" && platform != "iOS")
        return LogLine(
            LogSeverity::Warning,
            "Device link not supported. Only Android and iOS devices can be linked to your account.");
    if (!login.InfoResultPayload || !login.InfoResultPayload->Account) return;
    auto& account = *login.InfoResultPayload->Account;
    auto& client = PlayFabWrapper::Instance();
    // The account's id for this platform is compared with the id that device logins send; when
    // they are equal, no link request is needed.
    if ((platform == "iOS" ? account.IosDeviceId : account.AndroidDeviceId) == client.GetUserId())
        return LogLine(LogSeverity::Message, "Device is already linked to this account.");
    client.TryLinkDeviceToAccount(false);
}

LoginEvent::LoginEvent(LoginResult login) : result(std::move(login)) {
    auto& progress = LoadingProgress::Instance();
    // An answer with an unknown tag only leaves a note in the progress: no device link, no
    // UpdateRestarted and no Data_Loading step.
    if (!HasKnownTag()) {
        progress.AddInternalProgress("Login Success without Tag");
        return;
    }
    if (result->LastLoginTime)
        LogLine(LogSeverity::Message, "LoginEvent: last login: {0}",
                result->LastLoginTime->Write("yyyy-MM-dd HH:mm:ss"));
    LinkThisDevice(*result);
    PlayerData::Instance().UpdateRestarted();
    progress.AddInternalProgress("Login Success");
    progress.AddProgress(LoadingProgress::Progress::Data_Loading, true);
}

LoginEvent::LoginEvent(const Failure& failure)
    : LoggablePlayFabEvent("LoginEvent", failure, "Login failed: {0}") {}

LinkEvent::LinkEvent() { LogLine(LogSeverity::Message, "Device linked to account!"); }

LinkEvent::LinkEvent(const Failure& failure)
    : LoggablePlayFabEvent("LinkEvent", failure, "Error: Device not linked to account: {0}") {}

PurchaseEvent::PurchaseEvent(IInventoryItem* item, ItemInstances bought)
    : result(std::move(bought)), inventoryItem(item) {
    // The item hears of its purchase here, with result already filled; a null item is skipped.
    if (item) item->PurchaseFinished(*this);
}

ConsumeEvent::ConsumeEvent(ConsumeResult result) : result(std::move(result)) {}

// An item that the service can no longer use up is taken away.
ConsumeEvent::ConsumeEvent(const std::shared_ptr<ItemInstance>& item, const Failure& failure)
    : LoggablePlayFabEvent("ConsumeEvent", failure) {
    // Any other code, or a failure without a service error, leaves the item with the player, since
    // it may still be usable.
    if (Error && (Error->Error == ServiceErrorCode::InvalidItemProperties ||
                  Error->Error == ServiceErrorCode::NoRemainingUses))
        PlayFabWrapper::Instance().RevokeItem(item);
}

CurrencyEvent::CurrencyEvent(const Failure& failure)
    : LoggablePlayFabEvent("CurrencyEvent", failure, "Error making currency adjustment: {0}") {}

CloudScriptEvent::CloudScriptEvent(CloudScriptResult answer) : result(std::move(answer)) {
    // The body reads the member result, since answer has been moved from. A line of level "Error"
    // is logged as an error, one of level "Info" as a plain message.
    for (auto& line : result->Logs)
        LogLine(line.Level == "Error" ? LogSeverity::Error : LogSeverity::Message,
                "[cloud script log]: {0} - {1}", line.Level, line.Message);
}
CloudScriptEvent::CloudScriptEvent(CloudScriptRequest request, const Failure& failure)
    : LoggablePlayFabEvent("CloudScriptEvent", failure), request(std::move(request)) {}

CatalogEvent::CatalogEvent(const Failure& failure) : LoggablePlayFabEvent("CatalogEvent", failure) {}

UpdateEvent::UpdateEvent(const Failure& failure)
    : LoggablePlayFabEvent("UpdateEvent", failure, "PlayFab Error updating: {0}") {}

FriendEvent::FriendEvent(const Failure& failure)
    : LoggablePlayFabEvent("FriendEvent", failure, "PlayFab Error getting friends list: {0}") {}

UpdateFriendEvent::UpdateFriendEvent(InputFieldType idType, std::string friendId)
    : idType(idType), friendId(std::move(friendId)) {
    // GetFriends is called with its default, so a failure to fetch the new list is critical even
    // if the add or removal was not to be.
    PlayFabWrapper::Instance().GetFriends();
}
UpdateFriendEvent::UpdateFriendEvent(InputFieldType idType, std::string friendId, const Failure& failure)
    : LoggablePlayFabEvent("UpdateFriendEvent", failure, "PlayFab Error updating friends: {0}"),
      idType(idType),
      friendId(std::move(friendId)) {}

DownloadEvent::DownloadEvent(std::string key, std::string address, NotifyTarget target)
    : key(std::move(key)), address(std::move(address)), target(std::move(target)) {
    // The parameters share the members' names and have been moved from, so this-> is needed. A
    // target that is gone gives null and is not told.
    if (auto waiting = this->target.Get()) waiting->ReceivedCDNPath(*this, this->address);
}
DownloadEvent::DownloadEvent(std::string key, NotifyTarget target, const Failure& failure)
    : LoggablePlayFabEvent("DownloadEvent", failure, "PlayFab Error fetching CDN Download: {0}"),
      key(std::move(key)),
      target(std::move(target)) {
    auto waiting = this->target.Get();
    if (!waiting) return;
    // A target that is still there gets an empty result rather than silence, so it can stop
    // waiting.
    waiting->DownloadComplete(*this, {});
    waiting->LogError();
}

TitleDataEvent::TitleDataEvent(TitleDataType type, const Failure& failure)
    : LoggablePlayFabEvent("TitleDataEvent", failure, "PlayFab Error fetching title data: {0}"), type(type) {}

TitleDataUpdateEvent::TitleDataUpdateEvent(TextMap sent, const Failure& failure)
    : LoggablePlayFabEvent("TitleDataUpdateEvent", failure, "PlayFab Error updating player title data: {0}"),
      dictionary(std::move(sent)) {}

TitleNewsEvent::TitleNewsEvent(const Failure& failure)
    : LoggablePlayFabEvent("TitleNewsEvent", failure, "PlayFab Error getting title news list: {0}") {}

static std::string ErrorOf(const HttpAnswer& answer) {
    if (answer.Succeeded()) return {};
    // A failure never yields an empty text, so an empty Error always means success.
    return answer.error.empty() ? "Unknown error" : answer.error;
}

// A failure is marked critical, but the class does not derive from LoggablePlayFabEvent, so
// listeners of that stream do not receive it. The address is only logged, not kept.
PlayfabWebRequestEvent::PlayfabWebRequestEvent(std::string operation, const std::string& address,
                                               const HttpAnswer& answer)
    : IPlayFabEvent(answer.Succeeded(), !answer.Succeeded()),
      Operation(std::move(operation)),
      Error(ErrorOf(answer)),
      ResponseCode(answer.code) {
    if (!Success())
        LOG_ERROR("PlayfabWebRequestEvent error: op - {0}\n{1}\n{2}:{3}", Operation, Error, ResponseCode,
                  address);
}
