#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Event.h"
#include "game/foundation/Singleton.h"

// Notes every step of the game's start with its time, from Reset to EndProgress. When no step comes for too
// long, it gives the start up and reports the steps.
class LoadingProgress : public Quenlo::Singleton<LoadingProgress> {
public:
    CLASS_ENUM(Progress, Platform_Setting, Connecting_To_Server, Data_Loading, Notification_Setting,
               Dialog_Checking, Setting_Completed)

    Event<> gaveUp;  // the start hangs

    void Reset();
    void EndProgress() { watching = false; }
    void AddProgress(Progress step, bool addInternal);
    void AddInternalProgress(std::string_view step);
    std::string GetCurrentProgress() const { return progressList.empty() ? "" : progressList.back(); }

    void OnFrame() override;

private:
    void NoteStep();
    void GiveUp();

    float offsetTime = -1;  // of the first step
    float timeUpdated = 0;  // of the last one
    float timeOut = 10;
    bool watching = false;
    std::vector<std::string> progressList, internalProgressList;
};
