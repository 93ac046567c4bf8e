#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/core/Routine.h"
#include "game/foundation/Constants.h"

// How a dialog plays an ad. The game is silent meanwhile, however the routine ends.
namespace AdBreak {
enum class Cover { None, WaitingPage };

struct Outcome {
    bool complete = false;
    int errorCode = 0;  // 0: there was nothing to watch
};
using Ended = std::function<void(Outcome)>;

Routine Rewarded(Constants::AdRewarded placement, Cover cover, Ended ended);
Routine Interstitial(Constants::AdInterstitial placement, Cover cover, Ended ended);

// What to tell the player. The terms are for codes above 0; below 0 there is nothing to tell.
struct Apology {
    std::string title, message;
};
std::optional<Apology> ApologyFor(int errorCode, const char* titleTerm, const char* messageTerm);
void ShowApology(int errorCode);  // for a reward that was not earned
}  // namespace AdBreak
