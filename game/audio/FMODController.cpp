/*
 * Starts, stops and attaches FMOD events, and switches the background emitters between normal
 * play, transition and pause. Callers pass a reference, which is turned into an event path, then
 * into an instance, which is started only while allowSound is set. Covering or uncovering the
 * world drives the emitter states, which share currentEmitterState and nextEmitterState; the
 * latter also remembers where to return after a pause. Instances tied to a scene object are kept
 * in a component on it, which stops and releases them when the object is destroyed.
 */
#include "game/audio/FMODController.h"

#include "engine/audio/EventEmitter.h"
#include "engine/physics/Body.h"
#include "engine/ui/Overlays.h"
#include "game/audio/VolumeController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"

REFLECT(FMODController) {
    FIELD(gamePlayTransitionEventEmitter);
    FIELD(gamePlayNormalEventEmitter);
    FIELD(gamePlayPauseEventEmitter);
    FIELD(sfxOnEventEmitter);
    FIELD(sfxOffEventEmitter);
    OPERATION(AllowSound);
    OPERATION(MasterMute);
    OPERATION(TurnOnSounds);
    OPERATION(TurnOffSounds);
    OPERATION(StopAllFMODSounds);
}

static constexpr char SOUND_IS_OFF[] = "PlayOneShot called while sound off";

template <class... Arguments>
static void LogSound(LogSeverity severity, std::string_view message, const Arguments&... arguments) {
    ChannelLogger::LogChannel("FMODController", severity, message, arguments...);
}

static std::string NameOrNothing(Ref<SceneObject> object) { return object ? object->name : ""; }

// Does nothing, and logs nothing, when there is no controller instance.
void PlaySound(AudioReference reference) {
    if (auto sounds = FMODController::Instance()) sounds->PlayFromAudioReference(reference);
}

void PlaySoundAt(AudioReference reference, Ref<SceneObject> at) {
    if (auto sounds = FMODController::Instance()) sounds->PlayOneShotFromReference(reference, at);
}

void FMODController::OnSingletonAwake() {
    SetupEmitterStates();
    // Banks load at once, so by the end of the first frame the scene's are all there.
    EveryLateFrame().First().Subscribe(this, [](float) { VolumeController::SetDefaultVolume(); });
}

// An unknown reference is logged and gives an empty path, which the callers here test for before
// playing.
std::string FMODController::GetEventPathFromReference(AudioReference reference) {
    if (auto path = AudioConstants::TryGetEventPath(reference)) return *path;
    LogSound(LogSeverity::Error, "GetEventPathFromReference Unable to find {0} in AudioConstants", reference);
    return "";
}

void FMODController::PlayOneShotFromReference(AudioReference reference, Ref<SceneObject> at) {
    std::string path = GetEventPathFromReference(reference);
    if (!path.empty()) PlayOneShot(path, at);
}

// Returns a text telling what happened, either "Played " with the path or the reason for refusing.
// A null object places the sound at the world origin.
std::string FMODController::PlayOneShot(const std::string& eventPath, Ref<SceneObject> at) {
    auto refuse = [](LogSeverity severity, const std::string& why) {
        // The text goes in as an argument, not as the format, so braces in an event path are not
        // read as placeholders.
        LogSound(severity, "{0}", why);
        LOG_WARNING("{0}", why);
        return why;
    };
    if (!allowSound) return refuse(LogSeverity::Warning, SOUND_IS_OFF);
    if (eventPath.empty()) return refuse(LogSeverity::Error, "PlayOneShot sent an empty eventPath");
    LOG_DEBUG("Playing {0} {1}", eventPath, NameOrNothing(at));
    if (!Audio::PlayOneShot(eventPath, at ? at->transform.Position() : Vector3::Zero))
        return refuse(LogSeverity::Error, "PlayOneShot found no event " + eventPath);
    return "Played " + eventPath;
}

bool FMODController::PlayFromAudioReference(AudioReference reference) {
    std::string path = GetEventPathFromReference(reference);
    return !path.empty() && Play(path, "", 0);
}

bool FMODController::Play(const std::string& eventPath, const std::string& parameterName,
                          float parameterValue) {
    EventInstance instance;
    bool started = Play(eventPath, instance, parameterName, parameterValue);
    // FMOD keeps a released instance until it has stopped, so the sound still plays out although
    // the handle is given up here.
    instance.Release();
    return started;
}

bool FMODController::AddEventInstanceFromReference(AudioReference reference, EventInstance& instance) {
    std::string path = GetEventPathFromReference(reference);
    return !path.empty() && AddEventInstance(path, instance);
}

// On failure the caller's instance is left as it was.
bool FMODController::AddEventInstance(const std::string& eventPath, EventInstance& instance) {
    if (EventInstance made = Audio::Create(eventPath); made.IsValid()) {
        instance = made;
        return true;
    }
    // insert reports true only for a path not yet in the set, so a missing event that is requested
    // repeatedly is logged once.
    if (eventsNotFound.insert(eventPath).second)
        LogSound(LogSeverity::Error, "AddEventInstance: Unable to find {0} error {1}", eventPath,
                 "no loaded bank has it");
    return false;
}

bool FMODController::PlayFromAudioReference(AudioReference reference, EventInstance& instance) {
    std::string path = GetEventPathFromReference(reference);
    return !path.empty() && Play(path, instance, "", 0);
}

// Reuses the caller's instance if it is still valid, and otherwise creates one and stores it there
// for the next call.
void FMODController::SetupAndPlayFromAudioReference(EventInstance& instance, AudioReference reference) {
    if (instance.IsValid())
        Play(instance);
    else
        PlayFromAudioReference(reference, instance);
}

// With sound off this returns false, yet the instance has been created and handed over, so the
// caller still has to release it.
bool FMODController::Play(const std::string& eventPath, EventInstance& instance,
                          const std::string& parameterName, float parameterValue) {
    if (eventPath.empty()) {
        ChannelLogger::LogChannel("Play", LogSeverity::Warning, "Play eventPath is null or blank");
        return false;
    }
    // AddEventInstance leaves its argument alone on failure; without this reset, the old instance
    // would be started in place of the missing event.
    instance = {};
    AddEventInstance(eventPath, instance);
    return Play(instance, parameterName, parameterValue);
}

// Gates new starts only; an instance that is already playing is not touched. An invalid instance
// is reported as such even when sound is also off.
bool FMODController::MayStart(EventInstance instance, const char* whenInvalid) const {
    if (instance.IsValid() && allowSound) return true;
    LogSound(LogSeverity::Warning, instance.IsValid() ? SOUND_IS_OFF : whenInvalid);
    return false;
}

bool FMODController::Play(EventInstance instance) {
    if (!MayStart(instance, "Play eventInstance is null")) return false;
    instance.Start();
    return true;
}

bool FMODController::Play(EventInstance instance, const std::string& parameterName, float parameterValue) {
    if (!MayStart(instance, "Play (with param) eventInstance is null")) return false;
    // Set before Start so the event begins with the value already in place. An empty name means no
    // parameter.
    if (!parameterName.empty()) instance.SetParameter(parameterName, parameterValue);
    instance.Start();
    return true;
}

void FMODController::Stop(EventInstance instance, bool release, StopMode mode) {
    instance.Stop(mode);
    if (release) instance.Release();
}

void FMODController::Stop(const std::string& eventPath, bool releaseAll, StopMode mode) {
    for (EventInstance instance : FindEventInstances(eventPath)) Stop(instance, releaseAll, mode);
}

std::vector<EventInstance> FMODController::FindEventInstances(const std::string& eventPath) const {
    return Audio::InstancesOf(eventPath);
}

// True if at least one instance of the event is playing, so false when there are none.
bool FMODController::IsPlaying(const std::string& eventPath) const {
    return std::ranges::any_of(FindEventInstances(eventPath), &EventInstance::IsPlaying);
}

void FMODController::Attach(EventInstance instance, Ref<SceneObject> followed, Ref<Body> body) {
    if (!body)
        LogSound(LogSeverity::Error, "Attach: Unable to attach to something with no rigid body {0}",
                 NameOrNothing(followed));
    if (!followed || !body) return;
    // The sound takes its position from followed, but its lifetime is tied to the body's object,
    // which may be a different one.
    instance.Follow(followed);
    ConnectToSceneObject(instance, &body->object);
}

EventInstance FMODController::PlayAndAttach(AudioReference reference, Ref<SceneObject> followed,
                                            Ref<Body> body) {
    if (!body)
        LogSound(LogSeverity::Error, "PlayAndAttach: Unable to attach to something with no rigid body {0}",
                 NameOrNothing(followed));
    EventInstance instance;
    PlayFromAudioReference(reference, instance);
    if (!instance.IsValid()) return instance;
    Attach(instance, followed, body);
    // Covers the case where Attach gave up for want of a body: the instance is then tied to
    // followed. After a successful Attach this repeats the same holder, and AddEventInstance
    // ignores the duplicate.
    ConnectToSceneObject(instance, body ? &body->object : followed);
    return instance;
}

void FMODController::ConnectToSceneObject(EventInstance instance, Ref<SceneObject> holder) {
    if (!instance.IsValid() || !holder) return;
    FMODObservableOnDestroy::GetFMODObservableOnDestroy(*holder)->AddEventInstance(instance);
}

void FMODController::StopAllFMODSounds() { Audio::StopAll(Constants::BUS_MASTER, StopMode::Immediate); }

void FMODController::SetVolume(float newVolume) {
    // Held to 0..1, so 1.4 is stored as 1.
    volume = Clamp01(newVolume);
    ApplyVolumeChange();
}

void FMODController::ApplyVolumeChange() { Audio::SetVolume(Constants::VCA_SFX, volume); }

// Mutes the bus and leaves volume alone, so unmuting needs no volume to be restored.
void FMODController::SetMasterMute(bool mute) {
    masterMute = mute;
    Audio::SetMuted(Constants::BUS_MASTER, mute);
}

void FMODController::SetupEmitterStates() {
    // The first value is dropped, so only later changes count as a dialog opening or closing.
    Overlays::CoverWorld().Skip(1).Subscribe(
        this, [this](bool covered) { covered ? DialogOpened() : DialogClosed(); });
    LogSound(LogSeverity::Message, "SetupEmitterStates");
    EnterTransitionEmitterState(false);
}

void FMODController::DialogOpened() {
    LogSound(LogSeverity::Message, "Dialog Opened");
    PauseEmitterState(true);
}

void FMODController::DialogClosed() {
    // Stays paused if something covers the world again by the time this runs.
    if (Overlays::CoverWorld()) return;
    LogSound(LogSeverity::Message, "Dialog Closed");
    PauseEmitterState(false);
}

void FMODController::PauseEmitterState(bool paused) {
    LogSound(LogSeverity::Message, "PauseEmitterState {0} in {1}", paused, currentEmitterState);
    // Pausing twice must stop here: a second pass would overwrite the remembered state with Paused
    // and leave nothing to return to.
    if (paused == (currentEmitterState == EmitterState::Paused)) return;
    if (paused) nextEmitterState = EmitterState::Paused;
    EnterNextEmitterState();
}

// With force, enters Transition unless already in it. Without, acts only when in Transition and
// moves on to nextEmitterState.
void FMODController::EnterTransitionEmitterState(bool force) {
    LogSound(LogSeverity::Message, "EnterTransitionEmitterState {0} in {1}", force, currentEmitterState);
    if (force == (currentEmitterState == EmitterState::Transition)) return;
    if (force) nextEmitterState = EmitterState::Transition;
    EnterNextEmitterState();
}

void FMODController::LeaveTransitionEmitterState() {
    LogSound(LogSeverity::Message, "LeaveTransitionEmitterState in {0}", currentEmitterState);
    nextEmitterState = EmitterState::Normal;
    // While paused only the return state changes. A dialog opened during a transition has
    // Transition remembered; this replaces it with Normal, so closing the dialog goes straight to
    // Normal.
    if (currentEmitterState != EmitterState::Paused) EnterNextEmitterState();
}

// Switches to nextEmitterState and leaves the old state there as the one to return to. From Normal
// with next Paused, the pause emitter plays and next becomes Normal; unpausing then calls this
// again and goes back.
void FMODController::EnterNextEmitterState() {
    LogSound(LogSeverity::Message, "EnterNextEmitterState from {0} to {1}", currentEmitterState,
             nextEmitterState);
    if (currentEmitterState == nextEmitterState) return;
    // Must come before Play, because it stops the emitter about to be started as well.
    StopAllSnapshots();
    if (auto emitter = EmitterOf(nextEmitterState)) emitter->Play();
    std::swap(currentEmitterState, nextEmitterState);
    // Normal has no state to return to, so the one just left is forgotten; a further call then
    // does nothing.
    if (currentEmitterState == EmitterState::Normal) nextEmitterState = EmitterState::Normal;
}

void FMODController::StopAllSnapshots() {
    using enum EmitterState;
    for (EmitterState state : {Transition, Paused, Normal, SfxOff, SfxOn})
        if (auto emitter = EmitterOf(state)) emitter->Stop();
}

// May return null for a field that was not assigned, so callers test the result.
Ref<EventEmitter> FMODController::EmitterOf(EmitterState state) const {
    switch (state) {
        case EmitterState::Normal: return gamePlayNormalEventEmitter;
        case EmitterState::Transition: return gamePlayTransitionEventEmitter;
        case EmitterState::Paused: return gamePlayPauseEventEmitter;
        case EmitterState::SfxOn: return sfxOnEventEmitter;
        case EmitterState::SfxOff: return sfxOffEventEmitter;
    }
    return {};
}

Ref<FMODObservableOnDestroy> FMODObservableOnDestroy::GetFMODObservableOnDestroy(SceneObject& holder) {
    return holder.GetOrAddComponent<FMODObservableOnDestroy>();
}

void FMODObservableOnDestroy::AddEventInstance(EventInstance instance) {
    // Drops handles that are no longer valid, so the list does not keep growing on a long-lived
    // object.
    std::erase_if(eventInstances, [](EventInstance one) { return !one.IsValid(); });
    if (std::ranges::count(eventInstances, instance) == 0) eventInstances.push_back(instance);
}

// Stops at once, with no fade-out, since the object the sound belonged to is going away.
void FMODObservableOnDestroy::OnDestroy() {
    for (EventInstance instance : eventInstances) {
        instance.Stop(StopMode::Immediate);
        instance.Release();
    }
}
