#pragma once

#include <string_view>

// How screens, dialogs and the hero stop the world and let it go on. The console says who did it.
namespace TimeController {

float TimeScale();
void SetTimeScale(float scale);  // asks nobody

void StopTime(std::string_view from);
// These two are refused while something is open for which the world has to stand still.
void SlowTime(std::string_view from);
void ResumeTime(std::string_view from, bool force = false);
void ResumeIfOwed(std::string_view from);  // it was refused, and whoever asked will not ask again

bool CanResumeTime();
bool CanStopTime();

}  // namespace TimeController
