#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class SceneObject;

// Sound by event path. Banks (SoundBank.h) say what a path sounds like; the bank "Sounds/Master" is always
// loaded.
//
//   Audio::PlayOneShot("event:/Interactables/Gate", transform.Position());
//
//   EventInstance hum = Audio::Create("event:/Creatures/Bee/Hum");
//   hum.Follow(&object);
//   hum.Start();
//   …
//   hum.Stop();
//   hum.Release();
//
// Sounds run in real time, counted by the frame loop. So everything behaves the same without a device, where
// nothing is decoded or mixed. What is on the main camera's screen is heard; what lies beside it fades away.

enum class StopMode { AllowFadeOut, Immediate };
enum class PlaybackState { Stopped, Playing, Stopping };

// One playing of an event, as a handle to copy. It is valid until it has been released and has stopped; an
// invalid one ignores every call.
class EventInstance {
public:
    EventInstance() = default;
    explicit EventInstance(uint64_t id) : id(id) {}

    bool IsValid() const;
    PlaybackState State() const;
    bool IsPlaying() const { return State() == PlaybackState::Playing; }
    bool IsEndless() const;  // it goes on until it is stopped

    void Start() const;  // from the beginning, also while it plays
    void Stop(StopMode mode = StopMode::AllowFadeOut) const;
    void Release() const;  // nobody will start it again

    void SetParameter(std::string_view name, float value) const;  // the layers glide there
    float Parameter(std::string_view name) const;                 // as it was set; 0 before
    void SetVolume(float volume) const;
    float Volume() const;

    // One that was never given a place is heard everywhere.
    void SetPosition(Vector3 position) const;
    void Follow(Ref<SceneObject> object) const;
    std::optional<Vector3> Position() const;

    friend bool operator==(EventInstance, EventInstance) = default;

private:
    uint64_t id = 0;
};

namespace Audio {

bool HasEvent(std::string_view path);
EventInstance Create(std::string_view path);                // not started; invalid when no bank has the event
bool PlayOneShot(std::string_view path, Vector3 position);  // false when no bank has the event
std::vector<EventInstance> InstancesOf(std::string_view path);  // the valid ones, oldest first

// Of a bus or a VCA, by its path. Every bus lies below "bus:/".
void SetVolume(std::string_view path, float volume);
float Volume(std::string_view path);
void SetMuted(std::string_view path, bool muted);
void StopAll(std::string_view bus, StopMode mode);

// A bank's events exist at once, its samples are read when they are wanted. It stays until it has been
// unloaded as often as it was loaded; then what plays from it fades out.
void LoadBank(std::string_view name, std::string_view bytes);
void UnloadBank(std::string_view name);

// Who listens: one of the two, for as long as the frame loop lives.
bool OpenDevice();  // false when there is none
void StartRecording();
std::vector<float> TakeRecording();  // the frames stepped since the last call: left and right, at 44,100 Hz

}  // namespace Audio
