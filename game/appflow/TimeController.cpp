#include "game/appflow/TimeController.h"

#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TutorialController.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"

namespace TimeController {

static bool resumeIsOwed = false;

float TimeScale() { return Time::Scale(); }

void SetTimeScale(float scale) {
    LOG_INFO("[Time] SetTimeScale to {0:0.00}", scale);
    resumeIsOwed = false;
    Time::SetScale(scale);
}

void StopTime(std::string_view from) {
    LOG_INFO("[Time] StopTime from {0}", from);
    resumeIsOwed = false;
    if (TimeScale() <= 0) {
        LOG_INFO("[Time] StopTime time already stopped");
        return;
    }
    SetTimeScale(0);
    LOG_INFO("[Time] StopTime SetTimeScale to: {0:0.00}", TimeScale());
}

void SlowTime(std::string_view from) {
    LOG_INFO("[Time] SlowTime from {0}", from);
    if (CanResumeTime()) SetTimeScale(0.33f);
}

void ResumeTime(std::string_view from, bool force) {
    LOG_INFO("[Time] ResumeTime from {0}", from);
    if (CanResumeTime() || force) return SetTimeScale(1);
    resumeIsOwed = TimeScale() < 1;
}

void ResumeIfOwed(std::string_view from) {
    if (resumeIsOwed) ResumeTime(from);
}

static const char* WhyTimeStands() {
    if (TutorialController::AnyTutorialsOpen()) return "a tutorial is open";
    if (SketchbookController::Visible()) return "a Sketchbook controller is visible";
    if (auto book = SketchbookMenu::Instance(); book && book->isSketchbookActive())
        return " sketchbook is active";
    auto screen = GameScreen::Instance();
    if (screen && screen->dialogController && screen->dialogController->AnyDialogsOpen())
        return "dialog open";
    return nullptr;
}

bool CanResumeTime() {
    const char* reason = WhyTimeStands();
    if (reason) LOG_INFO("[Time] CanResumeTime not allowed {0}", reason);
    return !reason;
}

bool CanStopTime() {
    const std::string& scene = Scenes::Active().name;
    if (scene != "BookshelfMenu") return true;
    LOG_INFO("[Time] CanStopTime not allowed to stop time, {0} open", scene);
    return false;
}

}  // namespace TimeController
