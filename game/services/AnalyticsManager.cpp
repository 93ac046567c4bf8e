/*
 * Sends analytics events at a limited rate, measures play time and records which steps of the
 * start funnels the player has passed. Events wait in a bounded queue that one routine empties.
 * Focus, pause and quit start and stop the play clock; gaining focus also resumes the queue, and
 * losing it saves the funnels. FtueInit must have run before a step is recorded or asked for,
 * since it fills the states that are looked up by funnel.
 */
#include "game/services/AnalyticsManager.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/playerdata/PersistentData.h"

REFLECT(AnalyticsManager::FtueConfig) { FIELD(version); }
REFLECT(AnalyticsManager::FtueStepState) { FIELD(stepsCompleted); }

void AnalyticsManager::OnSingletonCreate() {
    IdentityInit();
    FtueInit();
    SessionTimeInit();
}

// The id itself would log its reader in as the player.
void AnalyticsManager::IdentityInit() {
    crashMetadata[Constants::Analytics_Crash_Key_UserId] =
        Cryptography::Digest(PlayFabWrapper::Instance().GetUserId());
}

void AnalyticsManager::SetActiveScene(Text sceneName) {
    Instance().crashMetadata[Constants::Analytics_Crash_Key_Scene] = sceneName;
}

void AnalyticsManager::SetPlayfabId(Text playfabId) {
    Instance().crashMetadata[Constants::Analytics_Crash_Key_PlayfabId] = playfabId;
}

void AnalyticsManager::QueueEvent(std::unique_ptr<Analytics::AnalyticsEventInstruction> instruction) {
    eventQueue.push_back(std::move(instruction));
    // When the queue is full the oldest event makes room for the new one.
    if (eventQueue.size() > QUEUE_SIZE_MAX) eventQueue.pop_front();
    StartRoutine(ProcessQueuedEvents());
}

Routine AnalyticsManager::ProcessQueuedEvents() {
    // One routine at a time empties the queue; a second would send events in between and break the
    // minimum interval.
    if (isSendingEvent) co_return;
    isSendingEvent = true;
    // An event refused with TooManyRequests stays at the front and ends the loop. It is tried
    // again when another event is queued or the game regains focus.
    while (!eventQueue.empty() &&
           eventQueue.front()->Execute() != Analytics::AnalyticsSendResult::TooManyRequests) {
        eventQueue.pop_front();
        co_await RealSeconds(SEND_EVENT_INTERVAL_SECS_MIN);
    }
    isSendingEvent = false;
}

std::string AnalyticsManager::StartTimer(std::string id) {
    // Without an id a random one is made and returned, which the caller needs to read the timer.
    // An id already in use starts again from now.
    if (id.empty()) id = Cryptography::RandomName(16);
    timeIds[id] = DateTime::Now();
    return id;
}

float AnalyticsManager::SampleTimer(Text id) const {
    auto started = timeIds.find(id);
    // An unknown id gives -1, which cannot be confused with a timer that has just started.
    return started == timeIds.end() ? -1 : float(DateTime::Now().SecondsSince(started->second));
}

float AnalyticsManager::EndTimer(Text id, bool autoDispose) {
    float seconds = SampleTimer(id);
    if (autoDispose) timeIds.erase(id);
    return seconds;
}

static int64_t SessionClock() { return std::llround(Time::RealNow() * 1000.0); }

void AnalyticsManager::SessionTimeInit() {
    // Stored in whole seconds but counted in milliseconds; widening before the multiplication
    // keeps a long total from overflowing.
    sessionTotalPlayTime = int64_t(Settings::GetInteger(session_play_time)) * 1000;
    sessionStartTime = 0;
}

int AnalyticsManager::GetTotalGamePlayTime() const {
    // The running stretch is added only while playing: 60000 stored and 2500 running give 62
    // seconds.
    int64_t stretch = isPlaying ? SessionClock() - sessionStartTime : 0;
    return int((sessionTotalPlayTime + stretch) / 1000);
}

void AnalyticsManager::DeleteTotalPlayTime() {
    if (!Settings::Has(session_play_time)) {
        LOG_INFO("DeleteTotalPlayTime {0}. Key does not exist.", session_play_time);
        return;
    }
    Settings::Remove(session_play_time);
    Settings::Save();
}

// Going to the background brings a loss of focus and a pause; the stretch counts once.
void AnalyticsManager::SetPlaying(bool playing) {
    if (playing == isPlaying) return;
    isPlaying = playing;
    if (playing) {
        sessionStartTime = SessionClock();
        return;
    }
    int64_t stretch = SessionClock() - sessionStartTime;
    sessionTotalPlayTime += stretch;
    // Saves whole seconds, while the total in memory keeps its milliseconds: 61900 is stored as
    // 61, and the next stretch still adds to 61900.
    Settings::SetInteger(session_play_time, int(sessionTotalPlayTime / 1000));
    Settings::Save();
    LOG_INFO("Played for {0} seconds, {1} in all", stretch / 1000, sessionTotalPlayTime / 1000);
}

void AnalyticsManager::OnApplicationFocus(bool focused) {
    LOG_INFO("OnApplicationFocus {0}", focused);
    SetPlaying(focused);
    if (focused)
        StartRoutine(ProcessQueuedEvents());
    else
        FtueSaveState();
}

void AnalyticsManager::OnApplicationPause(bool paused) {
    LOG_INFO("OnApplicationPause {0}", paused);
    SetPlaying(!paused);
}

void AnalyticsManager::OnApplicationQuit() {
    LOG_INFO("OnApplicationQuit");
    SetPlaying(false);
}

// A device from before this version of the funnels is no new player: every step counts as passed.
void AnalyticsManager::FtueInit() {
    auto config =
        PersistentDataUtilities::ReadJsonData<FtueConfig>(Constants::Analytics_FTUE_Config_FilePath);
    ftueSkip = config.version != Constants::Analytics_FTUE_Version;
    if (!PersistentDataUtilities::WriteJsonData(Constants::Analytics_FTUE_Config_FilePath, config))
        LOG_WARNING("The funnels go on without their configuration");
    if (ftueSkip) return;
    // Read in the order of the definitions, because a funnel's number serves as the index into
    // both lists.
    for (auto& funnel : Constants::Analytics_FTUE_Funnel_Defs)
        ftueStates.push_back(PersistentDataUtilities::ReadJsonData<FtueStepState>(funnel.filePath));
}

void AnalyticsManager::RecordStep(int step, Text name, Funnel funnel) {
    LOG_INFO("[FTUE] Event: {0}", name);
    // Each step is sent once per funnel. This also returns when the funnels are skipped, before
    // the empty state list is indexed.
    if (HasPassedStep(step, funnel)) return;
    int index = int(funnel);
    // The whole-number division spreads the steps over several events: with a maximum of 10, step
    // 23 would go to the event ending in 2.
    Send(Format("{0}_{1}_{2}", Constants::Analytics_FTUE_Funnel_Defs[index].eventPrefix,
                Constants::Analytics_FTUE_Version, step / Constants::Analytics_FTUE_Event_Steps_Max),
         Json::Object({{Constants::Analytics_Parameter_StepId, name}}));
    ftueStates[index].stepsCompleted.push_back(step);
    // One bit per funnel marks what has to be saved; funnel 2 sets the value 4. The mask has room
    // for 64 funnels.
    ftueStateDirty |= uint64_t(1) << index;
}

bool AnalyticsManager::HasPassedStep(int step, Funnel funnel) const {
    // ftueSkip has to be tested first: the states are not loaded then, and at() would throw.
    return ftueSkip || std::ranges::count(ftueStates.at(int(funnel)).stepsCompleted, step) > 0;
}

void AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step step) {
    Instance().FtueEvent(step, Funnel::main);
}

bool AnalyticsManager::StaticHasPassedMainFtueEvent(Constants::Analytics_FTUE_Step step) {
    return Instance().HasPassedFtueEvent(step, Funnel::main);
}

// What cannot be written is tried again the next time.
void AnalyticsManager::FtueSaveState() {
    for (size_t index = 0; index < ftueStates.size(); index++) {
        uint64_t bit = uint64_t(1) << index;
        const char* path = Constants::Analytics_FTUE_Funnel_Defs[index].filePath;
        // The file is written only if its bit is set, and the bit is cleared only after the write
        // succeeded.
        if ((ftueStateDirty & bit) && PersistentDataUtilities::WriteJsonData(path, ftueStates[index]))
            ftueStateDirty &= ~bit;
    }
}
