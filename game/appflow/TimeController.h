#pragma once

#include <string_view>

// How screens, dialogs and the hero stop the world and let it go on. The console says who did it.
namespace TimeController {
void StopTime(std::string_view from);
// Refused, unless forced, while something is open for which the world has to stand still.
void ResumeTime(std::string_view from, bool force);
bool CanResumeTime();
}  // namespace TimeController
