#pragma once

#include <string_view>

// How screens, dialogs and the hero set the pace of the world. The console says who did it. What lies over
// the world and needs it to stand still says so as an overlay, and holds it whatever the pace.
namespace TimeController {

float TimeScale();
void SetTimeScale(float scale);  // asks nobody

void StopTime(std::string_view from);  // under a menu that holds it already, this changes nothing
// These two are refused while something covers the world. A refused resuming is made up for afterwards.
void SlowTime(std::string_view from);
void ResumeTime(std::string_view from, bool force = false);

bool CanResumeTime();
bool CanStopTime();

}  // namespace TimeController
