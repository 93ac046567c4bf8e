/*
 * Sets the pace of the world through SetTimeScale, and asks the overlays before time may run
 * again. A refused resuming is kept as a subscription and carried out when the cover goes. A later
 * stop or change of scale drops it.
 */
#include "game/appflow/TimeController.h"

#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/ui/Overlays.h"
#include "game/foundation/Constants.h"

namespace TimeController {

static Subscription owedResuming;

float TimeScale() { return Time::Scale(); }

void SetTimeScale(float scale) {
    LOG_INFO("[Time] SetTimeScale to {0:0.00}", scale);
    owedResuming.Dispose();
    Time::SetScale(scale);
}

void StopTime(std::string_view from) {
    LOG_INFO("[Time] StopTime from {0}", from);
    // Dropped even if time stands still already: a stop that follows a refused resuming has to win
    // over it.
    owedResuming.Dispose();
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
    if (CanResumeTime()) return SetTimeScale(1);
    if (force) {
        Overlays::LetTimeRun();
        return SetTimeScale(1);
    }
    owedResuming.Dispose();
    // The tag is copied, since the view may not outlive this call. The second attempt isn't forced
    // either, so it can be put off again.
    owedResuming = Overlays::CoverWorld().Is(false).Once({}, [tag = std::string(from)] { ResumeTime(tag); });
}

bool CanResumeTime() {
    if (!Overlays::CoverWorld()) return true;
    LOG_INFO("[Time] CanResumeTime not allowed {0}", Overlays::Uppermost());
    return false;
}

bool CanStopTime() {
    const std::string& scene = Scenes::Active().name;
    if (scene != Constants::Scene_Bookshelf_Menu) return true;
    LOG_INFO("[Time] CanStopTime not allowed to stop time, {0} open", scene);
    return false;
}

}  // namespace TimeController
