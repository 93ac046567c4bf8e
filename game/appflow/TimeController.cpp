#include "game/appflow/TimeController.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/appflow/TutorialController.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/sketchbook/SketchbookController.h"

namespace TimeController {

void StopTime(std::string_view from) {
    LOG_INFO("[Time] StopTime from {0}", from);
    if (Time::Scale() > 0)
        Time::SetScale(0);
    else
        LOG_INFO("[Time] StopTime time already stopped");
}

void ResumeTime(std::string_view from, bool force) {
    LOG_INFO("[Time] ResumeTime from {0}", from);
    if (CanResumeTime() || force) Time::SetScale(1);
}

bool CanResumeTime() {
    auto refuse = [](bool open, const char* what) {
        if (open) LOG_INFO("[Time] CanResumeTime not allowed {0}", what);
        return open;
    };
    auto dialogs = DialogController::GetInstance();
    return !refuse(TutorialController::AnyTutorialsOpen(), "a tutorial is open") &&
           !refuse(SketchbookController::Visible(), "a Sketchbook controller is visible") &&
           !refuse(dialogs && dialogs->AnyDialogsOpen(), "dialog open");
}

}  // namespace TimeController
