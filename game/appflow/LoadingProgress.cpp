/*
 * Notes the steps a load goes through, as plain names in one list and stamped with the time since
 * the first step in another.
 */
#include "game/appflow/LoadingProgress.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/services/Application.h"

void LoadingProgress::AddProgress(Progress step, bool addInternal) {
    if (!watching) return;
    StartClock();
    progressList.push_back(ToText(step));
    if (addInternal) AddInternalProgress(ToText(step));
}

void LoadingProgress::AddInternalProgress(std::string_view step) {
    if (!watching) return;
    StartClock();
    internalProgressList.push_back(Format("{0}({1})", step, Time::Now() - offsetTime));
    LOG_INFO("[Progress] {0}", internalProgressList.back());
}

void LoadingProgress::StartClock() {
    if (offsetTime >= 0) return;
    // Set before the call below, which comes back here and would otherwise go round for ever.
    offsetTime = Time::Now();
    AddInternalProgress(Application::Platform());
}
