#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/audio/Audio.h"
#include "game/audio/AudioConstants.h"
#include "game/foundation/Singleton.h"

class Body;
class EventEmitter;

// What most of the game needs. Both do nothing in a scene without a sound controller.
void PlaySound(AudioReference reference);                         // PlayFromAudioReference: heard everywhere
void PlaySoundAt(AudioReference reference, Ref<SceneObject> at);  // PlayOneShotFromReference

// Plays the game's sounds, and muffles them while the game is paused or a dialog is open. A scene gets it,
// and its music, from the template "Prefabs/Sound". Nothing plays before TurnOnSounds.
class FMODController : public Singleton<FMODController> {
public:
    CLASS_ENUM(EmitterState, Normal, Transition, Paused, SfxOn, SfxOff)

    // The snapshot of each state of the mix.
    Ref<EventEmitter> gamePlayTransitionEventEmitter, gamePlayNormalEventEmitter, gamePlayPauseEventEmitter;
    Ref<EventEmitter> sfxOnEventEmitter, sfxOffEventEmitter;

    static std::string GetEventPathFromReference(AudioReference reference);  // empty when it has none

    // Once, at the object's place, or at the origin without one.
    void PlayOneShotFromReference(AudioReference reference, Ref<SceneObject> at);
    std::string PlayOneShot(const std::string& eventPath, Ref<SceneObject> at);  // says how it went

    // Once, without a place.
    bool PlayFromAudioReference(AudioReference reference);
    bool Play(const std::string& eventPath, const std::string& parameterName, float parameterValue);

    // Instances that the caller keeps, stops and releases.
    bool AddEventInstanceFromReference(AudioReference reference, EventInstance& instance);  // not started
    bool AddEventInstance(const std::string& eventPath, EventInstance& instance);
    bool PlayFromAudioReference(AudioReference reference, EventInstance& instance);
    void SetupAndPlayFromAudioReference(EventInstance& instance, AudioReference reference);  // made once
    bool Play(const std::string& eventPath, EventInstance& instance, const std::string& parameterName,
              float parameterValue);
    bool Play(EventInstance instance);
    bool Play(EventInstance instance, const std::string& parameterName, float parameterValue);
    void Stop(EventInstance instance, bool release, StopMode mode = StopMode::AllowFadeOut);
    void Stop(const std::string& eventPath, bool releaseAll, StopMode mode = StopMode::AllowFadeOut);
    void ReleaseEventInstance(EventInstance instance) { instance.Release(); }
    std::vector<EventInstance> FindEventInstances(const std::string& eventPath) const;
    bool IsPlaying(EventInstance instance) const { return instance.IsPlaying(); }
    bool IsPlaying(const std::string& eventPath) const;

    // The sound follows the object and ends with the body. Without a body it follows nothing.
    void Attach(EventInstance instance, Ref<SceneObject> followed, Ref<Body> body);
    EventInstance PlayAndAttach(AudioReference reference, Ref<SceneObject> followed, Ref<Body> body);
    void ConnectToSceneObject(EventInstance instance, Ref<SceneObject> holder);  // it ends with the holder

    bool AllowSound() const { return allowSound; }
    void TurnOnSounds() { allowSound = true; }
    void TurnOffSounds() { allowSound = false; }  // what plays goes on
    void StopAllFMODSounds();
    float Volume() const { return volume; }  // of everything but music
    void SetVolume(float volume);
    void ApplyVolumeChange();
    bool MasterMute() const { return masterMute; }
    void SetMasterMute(bool mute);

    void DialogOpened();
    void DialogClosed();  // nothing while something else covers the world
    void PauseEmitterState(bool paused);
    void EnterTransitionEmitterState(bool force);
    void LeaveTransitionEmitterState();
    void EnterNextEmitterState();
    void StopAllSnapshots();
    EmitterState CurrentEmitterState() const { return currentEmitterState; }

protected:
    void OnSingletonAwake() override;

private:
    void SetupEmitterStates();
    bool MayStart(EventInstance instance, const char* whenInvalid) const;
    Ref<EventEmitter> EmitterOf(EmitterState state) const;

    float volume = 0;
    EmitterState currentEmitterState = EmitterState::Transition;
    EmitterState nextEmitterState = EmitterState::Transition;  // between changes: the one to return to
    bool allowSound = false, masterMute = false;
    std::set<std::string> eventsNotFound;
};

// Cuts off the sounds that were tied to its object when that goes.
class FMODObservableOnDestroy : public Component {
public:
    static Ref<FMODObservableOnDestroy> GetFMODObservableOnDestroy(SceneObject& holder);
    void AddEventInstance(EventInstance instance);

    void OnDestroy() override;

private:
    std::vector<EventInstance> eventInstances;
};
