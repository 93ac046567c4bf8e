// Files of the player in content storage. To change one, a server function first gives an address and a
// secret that is good for this one request; to read one, the service gives its address.

#include "engine/services/HostedBackend.h"
#include "engine/services/Http.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"

// Uploads and deletes the player's files in content storage, and removes the whole account through
// the same queue. Changes run one after another: the front of transfers is the one under way.
// StartTransfer has a server function give the address and secret and sends the request;
// EndTransfer tells the caller, removes the front and starts the next. Reading does not use the
// queue: the address of a key is announced as a DownloadEvent, and a download method given such an
// event fetches the file and hands it to the target.
static constexpr const char* DELETE_ACCOUNT = "delete_account";

// The Queue calls fill this by position, so the order of the fields matters. Content without a
// value means that no file data is sent, while an empty string still counts as content.
struct PlayFabWrapper::Transfer {
    std::string operation;  // as it is logged
    std::string action;     // as the storage knows it
    std::string key;
    std::string contentType;
    std::optional<std::string> content;
    std::function<void(bool succeeded)> ended;
};

void PlayFabWrapper::UploadFileToCDN(const std::string& key, const std::string& content,
                                     const std::string& contentType, std::function<void()> onComplete,
                                     std::function<void()> onFail) {
    Queue({Constants::WebRequest_UploadFileToCDN, "save", key, contentType, content,
           [onComplete, onFail](bool succeeded) {
               auto& answer = succeeded ? onComplete : onFail;
               if (answer) answer();
           }});
}

void PlayFabWrapper::DeleteFileFromCDN(const std::string& key) {
    Queue({Constants::WebRequest_DeleteFileFromCDN, "delete", key});
}

// Has no key of its own; StartTransfer puts in the player's id when its turn comes. The account
// change is told before finished runs.
void PlayFabWrapper::DeleteMasterAccount(std::function<void(bool)> finished) {
    Queue({"DeleteMasterAccount", DELETE_ACCOUNT, {}, {}, {}, [finished](bool succeeded) {
               if (succeeded) PlayerData::Instance().playerLogin->accountChange.AccountDeleted();
               if (finished) finished(succeeded);
           }});
}

// A running transfer stays at the front until it ends, so a size of 1 right after adding means
// nothing was running. Otherwise EndTransfer starts the new one when its turn comes.
void PlayFabWrapper::Queue(Transfer transfer) {
    LOG_INFO("{0} '{1}': Queued", transfer.operation, transfer.key);
    transfers.push_back(std::make_shared<Transfer>(std::move(transfer)));
    if (transfers.size() == 1) StartTransfer();
}

void PlayFabWrapper::DropUnsent() {
    payload.clear();
    nextPayload.clear();
    // The front transfer is already on its way and EndTransfer will still read and remove it, so
    // it must stay. Those dropped do not get their ended call.
    if (!transfers.empty()) transfers.resize(1);
}

static HttpRequest MakeRequest(const std::string& url, const std::string& secret, const Json& body) {
    return {"POST", url, {{"Content-Type", "application/json"}, {"x-api-key", secret}}, body.Write()};
}

void PlayFabWrapper::StartTransfer() {
    if (transfers.empty()) return;
    auto transfer = transfers.front();
    LOG_INFO("{0} '{1}': Started", transfer->operation, transfer->key);
    std::string key = transfer->action == DELETE_ACCOUNT ? PlayFabId.Get() : transfer->key;
    RunFunction({Constants::CloudScript_Function_RequestCdnOp, Json::Object({{"contentKey", key}})}, false,
                [=, this](const CloudScriptResult* result) {
                    Json reply = result ? result->FunctionResult : Json();
                    std::string url = reply["url"].AsText();
                    if (url.empty()) {
                        LOG_WARNING("{0} '{1}': Request Op Failed", transfer->operation, key);
                        return EndTransfer(false);
                    }
                    Json payload = Json::Object({{"contentKey", key}});
                    if (transfer->content) {
                        payload["contentType"] = transfer->contentType;
                        // JSON text cannot carry raw bytes, so the file goes as Base64: the two
                        // bytes "Hi" become "SGk=".
                        payload["contentBytes"] = EncodeBase64(*transfer->content);
                    }
                    Json body = Json::Object({{"playerId", PlayFabId.Get()},
                                              {"action", transfer->action},
                                              {"env", "live"},
                                              {"payload", std::move(payload)}});
                    Http::Send(MakeRequest(url, reply["secret"].AsText(), body),
                               [=, this](const HttpAnswer& answer) {
                                   Raise<PlayfabWebRequestEvent>(transfer->operation, url, answer);
                                   LOG_INFO("{0} '{1}': {2}", transfer->operation, key,
                                            answer.Succeeded() ? "Success" : "Failed");
                                   EndTransfer(answer.Succeeded());
                               });
                });
}

void PlayFabWrapper::EndTransfer(bool succeeded) {
    try {
        // Runs while this transfer is still at the front: if the callback queues another one,
        // Queue only adds it, and the StartTransfer below picks it up.
        if (transfers.front()->ended) transfers.front()->ended(succeeded);
    } catch (...) {
        ReportListenerError();  // the next one starts all the same
    }
    transfers.pop_front();
    StartTransfer();
}

void PlayFabWrapper::GetCDNFileURLFromPlayFab(const std::string& key, NotifyTarget target) {
    if (key.empty()) {
        ServiceError refused;
        refused.ErrorMessage = "Key is blank or null";
        return Raise<DownloadEvent>(key, target, Failure{refused, {}, true});
    }
    HostedBackend::Get().GetContentDownloadUrl(
        key, [=, this](const std::string& address, const ServiceError* error) {
            if (error) return Raise<DownloadEvent>(key, target, Failure{*error, {}, true});
            Raise<DownloadEvent>(key, address, target);
        });
}

// Tells whoever waits for the file. Only the target hears of a failure, not the stream.
static void Download(const DownloadEvent& event, std::function<Downloaded(const HttpAnswer&)> open) {
    // Nothing is fetched without an address or once the target is gone. The target is looked up
    // again after the answer, since it may vanish during the request.
    if (event.address.empty() || !event.target.Get()) return;
    Http::Send({"GET", event.address}, [key = event.key, address = event.address, target = event.target,
                                        open](const HttpAnswer& answer) {
        Downloaded downloaded;
        if (answer.Succeeded()) downloaded = open(answer);
        if (downloaded.picture || downloaded.bundle) {
            if (auto waiting = target.Get())
                waiting->DownloadComplete(DownloadEvent(key, address, nullptr), downloaded);
            return;
        }
        // Also reached when the request succeeded but open made neither a picture nor a bundle.
        // Without an error text the message is built from the code, so 404 gives "http 404".
        ServiceError missing;
        missing.Error = ServiceErrorCode::FileNotFound;
        missing.ErrorMessage = answer.error.empty() ? Format("http {0}", answer.code) : answer.error;
        DownloadEvent(key, target, Failure{missing, {}, true, missing.ErrorMessage});
    });
}

void PlayFabWrapper::DownloadSpriteFromCDN(const DownloadEvent& event) {
    Download(event, [](const HttpAnswer& answer) { return Downloaded{answer.Picture(), {}}; });
}

void PlayFabWrapper::DownloadAssetBundleFromCDN(const DownloadEvent& event) {
    Download(event, [](const HttpAnswer& answer) {
        // An empty body still gives a pointer that is set, so it counts as downloaded.
        return Downloaded{{}, std::make_shared<const std::string>(answer.body)};
    });
}
