/*
 * Checks in every frame whether a save is being refused, and keeps the log entry, the message and
 * the retry timer in step with that state.
 */
#include "game/playerdata/NotSavedYet.h"

#include <cstring>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/data/Localization.h"
#include "engine/data/Unsaved.h"
#include "game/foundation/Message.h"

static constexpr float SECONDS_TO_NEXT_TRY = 10;

std::string ExplainRefusal(const std::string& term) {
    return Localization::Get(Unsaved::Get().IsDiskFull() ? term : term + "_Locked");
}

NotSavedYet::NotSavedYet() : everyFrame(EveryFrame().Subscribe([this] { Look(); })) {}

void NotSavedYet::Look() {
    int refusal = Unsaved::Get().Refusal();
    if (!refusal) {
        // Clearing both flags lets a later refusal be logged and told anew.
        logged = told = false;
        return nextTry.Dispose();
    }
    if (!logged) LOG_ERROR("What was saved cannot be written: {0}", std::strerror(refusal));
    logged = true;
    if (!told)  // again in the next frame, while there is nothing to show it on
        told = ShowMessage(
            {Localization::Get("Drawing/NotKept_Title"), ExplainRefusal("Drawing/GameNotKept_Message")});
    // Look runs every frame, so the timer is started only if none is running.
    if (!nextTry)
        nextTry = Interval(SECONDS_TO_NEXT_TRY, ClockKind::Real).Subscribe([] { Unsaved::Get().TryAgain(); });
}
