/*
 * Adds to the music's intensity while the hero is near. A routine measures the distance at
 * intervals and keeps it in lastDistanceCalculated; OnFrame turns that into a share for the
 * MusicController, which forgets all shares at the end of a frame and so must be told again in the
 * next.
 */
#include "game/audio/MusicTrigger.h"

#include "game/audio/MusicController.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(MusicTrigger) {
    FIELD(TriggerRadius);
    FIELD(MinimumIntensity);
    FIELD(MaximumIntensity);
    FIELD(ScaleIntensityByDistance);
    FIELD(PlayerTransform);
    FIELD(distanceRefreshRate);
}

void MusicTrigger::OnStart() {
    if (!MusicController::Instance())
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "MusicTrigger:{0} - no MusicController Instance found", object.name);
    if (!PlayerTransform) TryAssignPlayerTransform();
    if (!PlayerTransform)
        ChannelLogger::LogChannel(
            "info", LogSeverity::Error,
            "Player not found for component {0}. Please assign the 'Player' tag to your "
            "player object, or assign the Transform manually.",
            object.name);
    StartRoutine(MeasureDistance());
}

void MusicTrigger::TryAssignPlayerTransform() { PlayerTransform = Find::ByTag("Player"); }

Routine MusicTrigger::MeasureDistance() {
    while (true) {
        if (!PlayerTransform) TryAssignPlayerTransform();  // the hero may come later than the level
        lastDistanceCalculated =
            PlayerTransform ? Distance(PlayerTransform->transform.Position(), transform.Position()) : NO_HERO;
        co_await Seconds(distanceRefreshRate);
    }
}

void MusicTrigger::OnFrame() {
    if (!IsInTrigger()) return;
    if (auto music = MusicController::Instance()) music->AddIntensity(&object, CalculateTriggerIntensity());
}

float MusicTrigger::CalculateTriggerIntensity() const {
    if (!ScaleIntensityByDistance) return MaximumIntensity;
    // With a radius of 40 and intensities from 0 to 50, a hero 10 away gives 1 - 0.25, so 37.5.
    // OnFrame asks only inside the radius, which keeps the quotient below 1 and the radius above
    // 0.
    return Lerp(MinimumIntensity, MaximumIntensity, 1 - lastDistanceCalculated / TriggerRadius);
}
