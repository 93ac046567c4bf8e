/*
 * Lets state machines start and stop sounds and the boss music, all of it on entering a state. The
 * named actions turn their reference into an event path and hand it to the FMODController, while
 * the emitter actions use the controller only as a condition and work on their emitter directly.
 * Finish is what reports an action as done, so each early return before it leaves the action
 * running.
 */
#include "game/audio/SoundActions.h"

#include "engine/core/Scene.h"
#include "game/audio/FMODController.h"
#include "game/audio/MusicController.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(AudioToolkitPlay) { FIELD(reference); }
REFLECT(AudioToolkitStop) { FIELD(reference); }
REFLECT(FMODAudioPlay) { FIELD(emitter); }
REFLECT(FMODAudioStop) { FIELD(emitter); }
REFLECT(PlayBossMusicAction) {}

static constexpr char NO_CONTROLLER_YET[] = "The sound controller is not set up in {0}, or not yet";

bool NamedSoundAction::SetupFMODController() {
    // Tried in OnCreate and again on entering, so a controller that appears in between is still
    // found. Each failed try is reported.
    if (!controller) controller = FMODController::Instance();
    if (!controller) ReportMissingController();
    return bool(controller);
}

void AudioToolkitPlay::ReportMissingController() const {
    ChannelLogger::LogChannel("AudioToolkitPlay", LogSeverity::Warning, NO_CONTROLLER_YET,
                              Scenes::Active().name);
}

void AudioToolkitPlay::OnEnter() {
    if (!SetupFMODController()) return;
    if (auto path = AudioConstants::TryGetEventPath(reference))
        controller->PlayOneShot(*path, &Machine().object);
    else
        ChannelLogger::LogChannel("AudioToolkitPlay", LogSeverity::Error,
                                  "No event path was found for {0} in {1}", reference, Scenes::Active().name);
    // Reached with an unknown reference too: that is logged but does not hold up the machine.
    Finish();
}

void AudioToolkitStop::ReportMissingController() const {
    ChannelLogger::LogChannel("AudioToolkitStop", LogSeverity::Message, NO_CONTROLLER_YET,
                              Scenes::Active().name);
}

void AudioToolkitStop::OnEnter() {
    if (!SetupFMODController()) return;
    // The instances are faded out but not released, which is left to whoever keeps them.
    if (auto path = AudioConstants::TryGetEventPath(reference))
        controller->Stop(*path, false);
    else
        ChannelLogger::LogChannel("AudioToolkitPlay", LogSeverity::Error,
                                  "Unable to find {0} in AudioConstants", reference);
    Finish();
}

void FMODAudioPlay::OnEnter() {
    if (!FMODController::Instance()) return;
    if (!emitter) {
        // An empty reference with an Id was assigned but leads to no object now; an Id of 0 means
        // that none was assigned.
        bool wasSet = emitter.Id() != 0;
        LOG_ERROR(
            wasSet ? "FMODAudioPlay emitter.Value not set up: {0}" : "FMODAudioPlay emitter not set up: {0}",
            Machine().object.name);
        return;
    }
    emitter->Play();
    Finish();
}

void FMODAudioStop::OnEnter() {
    // A missing emitter is passed over without a message here, but the action stays unfinished as
    // well.
    if (!FMODController::Instance() || !emitter) return;
    emitter->Stop();
    Finish();
}

void PlayBossMusicAction::OnEnter() {
    if (auto music = MusicController::Instance()) return music->PlayBossMusic(true);
    ChannelLogger::LogChannel("PlayBossMusicAction", LogSeverity::Error,
                              "No MusicController was found: one must be placed in {0}",
                              Scenes::Active().name);
}
