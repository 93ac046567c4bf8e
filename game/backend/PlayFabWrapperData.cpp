// The player's values, the game's settings, news and server functions.

#include "engine/core/Loop.h"
#include "engine/services/Application.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"

// Exchanges the player's values, settings, news, function calls and analytics events with the
// hosted service. Changed values gather in nextPayload, move to payload as a batch and go out in
// groups, one request at a time, each answer starting the next group. Answers are raised as events
// or handed to a callback, depending on the method; for server functions, RunFunction does both,
// and RunForPlayer logs the outcome and calls back with a yes or no.
static constexpr size_t PLAYFAB_UPDATES_PER_REQUEST = 10;

void PlayFabWrapper::SetPlayerTitleData(const TextMap& values, bool treatErrorAsCritical) {
    if (values.empty()) return;
    // A key set again before it is sent keeps only its latest value. New values come here even
    // during a send, so the batch under way is not changed.
    for (auto& [key, value] : values) nextPayload[key] = value;
    nextPayloadCritical |= treatErrorAsCritical;
    if (sendingValues) return;
    // Set before scheduling, so further changes in the same frame join nextPayload without a
    // second SendValues.
    sendingValues = true;
    Application::Later([this] { SendValues(); });  // what else changes in this frame goes along
}

void PlayFabWrapper::SendValues() {
    if (payload.empty()) {
        // The waiting values become the batch only once the former one is used up, and their
        // critical flag moves along with them. If nothing waits, sendingValues turns false and the
        // next SetPlayerTitleData schedules a send again.
        std::swap(payload, nextPayload);
        payloadCritical = std::exchange(nextPayloadCritical, false);
        sendingValues = !payload.empty();
        if (!sendingValues) return;
    }
    TextMap group;
    // Takes the entries out of payload, so what remains there is still to be sent: 23 values go
    // out as groups of 10, 10 and 3.
    while (!payload.empty() && group.size() < PLAYFAB_UPDATES_PER_REQUEST)
        group.insert(payload.extract(payload.begin()));

    std::map<std::string, std::optional<std::string>> update(group.begin(), group.end());
    HostedBackend::Get().UpdateUserData(std::move(update), [=, this](const Done&, const ServiceError* error) {
        // Copied because payloadCritical may belong to a later batch by the time the retry is
        // called. The retry also holds its own copy of group, which is no longer in payload.
        bool critical = payloadCritical;
        if (error)
            Raise<TitleDataUpdateEvent>(
                group, Failure{*error, [=, this] { SetPlayerTitleData(group, critical); }, critical});
        else
            Raise<TitleDataUpdateEvent>(group);
        // Marks the end of one batch, also when its last group failed; values may still wait in
        // nextPayload. A listener that sets values here only adds to those, as sendingValues is
        // still true, and the SendValues below takes them up.
        if (payload.empty()) Raise<TitleDataUpdateFinishedEvent>();
        SendValues();
    });
}

void PlayFabWrapper::GetTitleData(TitleDataType type, bool treatErrorAsCritical) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "PlayFabWrapper.GetTitleData: requesting {0}",
                              type);
    // While an account change is waited for, a failure is not critical, whatever the caller asked.
    bool critical = treatErrorAsCritical && !PlayerData::Instance().playerLogin->accountChange.IsWaitedFor();
    auto answer = [=, this](const auto& result, const ServiceError* error) {
        if (error) return Raise<TitleDataEvent>(type, Failure{*error, {}, critical});
        // Only results with an Error member get this check; for the others the branch is not
        // compiled. A server function can fail inside although the call itself brought no
        // ServiceError.
        if constexpr (requires { result.Error; })
            if (result.Error) return Raise<TitleDataEvent>(type, Failure{});
        Raise<TitleDataEvent>(type, result);
    };
    auto& service = HostedBackend::Get();
    switch (type) {
        case TitleDataType::Title: return service.GetTitleData(answer);
        case TitleDataType::Player:
        // Both kinds make the same call; the type in the event tells listeners which one was asked
        // for.
        case TitleDataType::PlayerReadOnly: return service.GetUserData(answer);
        case TitleDataType::TitleInternal:
            return service.ExecuteCloudScript({Constants::CloudScript_Function_GetTitleInternalData, {}},
                                              answer);
        case TitleDataType::PlayerInternal:
            // The function needs the player's id; without a login no event is raised at all.
            if (!LoggedInToPlayFab()) return;
            return service.ExecuteCloudScript({Constants::CloudScript_Function_GetUserInternalData,
                                               Json::Object({{"playFabId", PlayFabId.Get()}})},
                                              answer);
        case TitleDataType::None: return;
    }
}

void PlayFabWrapper::GetTitleNews(bool treatErrorAsCritical) {
    HostedBackend::Get().GetTitleNews(
        [=, this](const std::vector<NewsItem>& news, const ServiceError* error) {
            if (!error) return Raise<TitleNewsEvent>(news);
            Failure failure{*error, {}, treatErrorAsCritical};
            // Only a critical failure offers a retry, and the retry is critical again.
            if (treatErrorAsCritical) failure.retry = [this] { GetTitleNews(true); };
            Raise<TitleNewsEvent>(failure);
        });
}

void PlayFabWrapper::ExecuteCloudScript(const CloudScriptRequest& request, bool criticalOp) {
    RunFunction(request, criticalOp, [](const CloudScriptResult*) {});
}

// An error inside the function is a failure as much as one on the way to it.
void PlayFabWrapper::RunFunction(const CloudScriptRequest& request, bool criticalOp,
                                 std::function<void(const CloudScriptResult*)> ended) {
    HostedBackend::Get().ExecuteCloudScript(
        request, [=, this](const CloudScriptResult& result, const ServiceError* error) {
            // The event goes out first, then ended, which is called once on either path. The
            // pointer is good only during that call, so ended must use or copy the result before
            // it returns.
            if (!error && !result.Error) {
                Raise<CloudScriptEvent>(result);
                return ended(&result);
            }
            OnCloudScriptExecuteFail(error ? *error : ServiceError(), request, criticalOp);
            ended(nullptr);
        });
}

void PlayFabWrapper::ExecuteCloudScript(const CloudScriptRequest& request,
                                        std::function<void(const CloudScriptResult&)> onSuccess,
                                        bool criticalOp) {
    HostedBackend::Get().ExecuteCloudScript(
        request, [=, this](const CloudScriptResult& result, const ServiceError* error) {
            // Only errors on the way to the function are caught here; onSuccess must look at
            // result.Error itself. It is called without a check, so it must be set, and success
            // raises no CloudScriptEvent.
            if (error) return OnCloudScriptExecuteFail(*error, request, criticalOp);
            onSuccess(result);
        });
}

void PlayFabWrapper::OnCloudScriptExecuteFail(const ServiceError& error, const CloudScriptRequest& request,
                                              bool criticalOp) {
    Failure failure{error, {}, criticalOp};
    if (criticalOp) failure.retry = [=, this] { ExecuteCloudScript(request, true); };
    Raise<CloudScriptEvent>(request, failure);
}

// Raises no event itself. Without a login it returns at once and finished is not called.
void PlayFabWrapper::RunForPlayer(const char* function, const char* logName,
                                  std::function<void(bool)> finished) {
    if (!LoggedInToPlayFab()) return;
    // Kept so that both log lines name the same player, whatever PlayFabId holds when the answer
    // comes. logName is held as a pointer and must outlive the request, as the literals passed
    // below do.
    std::string id = PlayFabId.Get();
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "{0}: {1}", logName, id);
    HostedBackend::Get().ExecuteCloudScript(
        {function, Json::Object({{"playFabId", id}})},
        [=](const CloudScriptResult& result, const ServiceError* error) {
            bool succeeded = !error && !result.Error;
            ChannelLogger::LogChannel("playfab", succeeded ? LogSeverity::Message : LogSeverity::Warning,
                                      "{0}: {1} {2}", logName, id, succeeded ? "Success" : "Failed");
            if (finished) finished(succeeded);
        });
}

void PlayFabWrapper::ResetGame(std::function<void(bool)> finished) {
    RunForPlayer(Constants::CloudScript_Function_ResetGame, "ResetGame", std::move(finished));
}

void PlayFabWrapper::EnterDungeon(std::function<void(bool)> finished) {
    RunForPlayer(Constants::CloudScript_Function_EnterDungeon, "EnterDungeon", std::move(finished));
}

// What players do. The bodies keep the order in which they are written here.
void PlayFabWrapper::TellPlayerEvent(const std::string& name, const Json& body) {
    if (!LoggedInToPlayFab()) return;  // playing without the service is no error
    HostedBackend::Get().WritePlayerEvent(name, body, [](const Done&, const ServiceError* error) {
        // A failed report is only logged; the caller is not told.
        if (error) LOG_ERROR("{0}", error->Report());
    });
}

void PlayFabWrapper::PageUnlockEvent(const std::string& stage, int cost, int playTime) {
    TellPlayerEvent(Constants::Event_Page_Unlock,
                    Json::Object({{Constants::Analytics_Parameter_PageUnlockStage, stage},
                                  {"cost", cost},
                                  {Constants::Analytics_Parameter_PageUnlockPlayTime, playTime}}));
}
void PlayFabWrapper::VersusAcceptEvent(int count) {
    TellPlayerEvent(Constants::Event_Versus_Accepted_Challenge_Count,
                    Json::Object({{Constants::Analytics_Parameter_Count, count}}));
}
void PlayFabWrapper::VersusCompletedEvent(int count) {
    TellPlayerEvent(Constants::Event_Versus_Completed_Challenge_Count,
                    Json::Object({{Constants::Analytics_Parameter_Count, count}}));
}
void PlayFabWrapper::NPCRescuedEvent(const std::string& npc) {
    TellPlayerEvent(Constants::Event_NPCRescueStatus_Updated, Json::Object({{"npc", npc}}));
}
void PlayFabWrapper::NPCBuildingRebuildEvent(const std::string& npc) {
    TellPlayerEvent(Constants::Event_NPCBuildingStatus_Updated, Json::Object({{"npc", npc}}));
}
// Sends the same two fields as a claimed quest; only the event name tells the two stages apart.
void PlayFabWrapper::NPCQuestCompletedEvent(const std::string& questId, const std::string& status) {
    TellPlayerEvent(Constants::Event_NPC_Quest_Completed,
                    Json::Object({{Constants::Analytics_Parameter_Quest_ID, questId},
                                  {Constants::Analytics_Parameter_Status, status}}));
}
void PlayFabWrapper::NPCQuestClaimedEvent(const std::string& questId, const std::string& status) {
    TellPlayerEvent(Constants::Event_NPC_Quest_Claimed,
                    Json::Object({{Constants::Analytics_Parameter_Quest_ID, questId},
                                  {Constants::Analytics_Parameter_Status, status}}));
}
void PlayFabWrapper::AchievementCompletedEvent(const std::string& achId, const std::string& status) {
    TellPlayerEvent(Constants::Event_Achievement_Completed,
                    Json::Object({{Constants::Analytics_Parameter_Achievement_ID, achId},
                                  {Constants::Analytics_Parameter_Status, status}}));
}
void PlayFabWrapper::AchievementClaimedEvent(const std::string& achId, const std::string& status) {
    TellPlayerEvent(Constants::Event_Achievement_Claimed,
                    Json::Object({{Constants::Analytics_Parameter_Achievement_ID, achId},
                                  {Constants::Analytics_Parameter_Status, status}}));
}
void PlayFabWrapper::PlayfabErrorEvent(const std::string& errorType) {
    TellPlayerEvent(Constants::Event_Playfab_Error,
                    Json::Object({{Constants::Analytics_Parameter_Error, errorType}}));
}
void PlayFabWrapper::LoadingProgressHangEvent(const std::string& progressList) {
    TellPlayerEvent(Constants::Event_Loading_Progress_Hang,
                    Json::Object({{Constants::Analytics_Parameter_Platform, progressList}}));
}
// Has no fields to send, so the body stays empty.
void PlayFabWrapper::ReconnectionRetryEvent() { TellPlayerEvent(Constants::Event_Reconnected_Retry, {}); }
void PlayFabWrapper::ReconnectionRestartEvent(const std::string& endpoint) {
    TellPlayerEvent(Constants::Event_Reconnected_Restart,
                    Json::Object({{Constants::Analytics_Parameter_EndPoint, endpoint}}));
}
