/*
 * Keeps a timed log of the start's steps and watches the gap between them. Each accepted step goes
 * through NoteStep, which restarts the wait; OnFrame compares that wait with the limit and calls
 * GiveUp once it is exceeded. The watching flag gates it all, so Reset must come before the first
 * step.
 */
#include "game/foundation/LoadingProgress.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/services/Application.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

void LoadingProgress::Reset() {
    watching = true;
    timeUpdated = Time::Now();
}

void LoadingProgress::AddProgress(Progress step, bool addInternal) {
    if (!watching) return;
    NoteStep();
    progressList.push_back(ToText(step));
    if (addInternal) AddInternalProgress(ToText(step));
}

void LoadingProgress::AddInternalProgress(std::string_view step) {
    if (!watching) return;
    NoteStep();
    internalProgressList.push_back(Format("{0}({1})", step, Time::Now() - offsetTime));
    LOG_INFO("[Progress] {0}", internalProgressList.back());
}

// The first step also fixes the zero of the clock, replaces the default limit with the remote one
// and logs the platform. That entry comes back through here, so offsetTime must be set before it,
// or the calls would never end.
void LoadingProgress::NoteStep() {
    timeUpdated = Time::Now();
    if (offsetTime >= 0) return;
    offsetTime = Time::Now();
    timeOut = VersionManager::Instance().RemoteSettingsHangTimeOut;
    AddInternalProgress(Application::Platform());
}

void LoadingProgress::OnFrame() {
    if (watching && Time::Now() - timeUpdated > timeOut) GiveUp();
}

void LoadingProgress::GiveUp() {
    // Comes first so that OnFrame does not give up again and steps added by listeners of gaveUp
    // stay out of the report.
    watching = false;
    auto& logins = PlayerData::Instance().LoginTagList;
    if (!logins.empty()) logins.pop_back();  // its answer, should it still come, is no login
    gaveUp.Raise();

    std::string steps = WriteRecord(internalProgressList);
    AnalyticsManager::LoadingProgressEvent(steps);
    auto& client = PlayFabWrapper::Instance();
    if (client.LoggedInToPlayFab()) client.LoadingProgressHangEvent(steps);
    LOG_INFO("[Progress] Event sent: {0}", steps);
    if (!FileService::Instance().Write(FileService::File_JSON_LoadingProgressHang, steps))
        LOG_WARNING("[Progress] The steps could not be written down");
}
