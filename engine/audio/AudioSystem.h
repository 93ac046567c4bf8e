#pragma once

#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Stream.h"

class Transform;

// What stands behind Audio.h. Instances live on the frame loop's clock; at the end of each frame, when
// somebody listens, they give the mixer their voices and gains.
class AudioSystem {
public:
    // An event of a loaded bank, with its samples.
    struct LoadedEvent : SoundEvent {
        std::string path, bank;
        std::vector<std::shared_ptr<Sample>> samples;  // one a layer
        float seconds = 0;                             // of the longest
        bool loops = false;
    };

    struct Instance {
        std::shared_ptr<const LoadedEvent> event;
        PlaybackState state = PlaybackState::Stopped;
        bool released = false;
        float volume = 1;
        std::map<std::string, float, std::less<>> parameters;
        std::optional<Vector3> position;
        Ref<SceneObject> followed;

        float age = 0, speed = 1;
        int begins = 0;                  // the frame of a tune from which it plays
        float presence = 1;              // falls to 0 while it fades out
        std::optional<float> nextSound;  // the age at which its samples are due
        std::vector<float> layerGains;
        std::vector<std::shared_ptr<Voice>> voices;
        std::vector<float> shares;  // of each voice's loudness, among those that began with it

        bool IsEndless() const { return event->loops && event->lasts == 0; }
        float LayerGain(size_t layer) const;  // what the parameters ask for
        void Stop(StopMode mode);
    };

    struct Bank {
        SoundBank events;
        int users = 0;
    };
    struct Fader {
        float volume = 1;
        bool muted = false;
    };

    static AudioSystem& Get();
    AudioSystem();
    ~AudioSystem();

    std::shared_ptr<const LoadedEvent> FindEvent(std::string_view path);
    void LoadBank(std::string_view name, std::string_view bytes);
    void UnloadBank(std::string_view name);
    void Start(Instance& instance);
    void ForgetFinished();
    void ForgetTunes();

    bool OpenDevice();
    void StartRecording();

    std::map<uint64_t, Instance> instances;
    std::map<std::string, Fader, std::less<>> faders;
    std::vector<float> recording;

private:
    // What began with the same sample at nearly the same time.
    struct Chorus {
        float begun = 0;  // real time
        float gain = 0;   // of all together
    };
    // What the snapshots do to a bus.
    struct BusState {
        std::string path;
        float gain = 1;
    };

    void EndFrame(float seconds);
    void Age(Instance& instance, float seconds);
    void Sound(Instance& instance, const Transform* camera, float seconds);
    void ApplySnapshots(float seconds);
    void MakeRoomFor(const Instance& instance);
    int NextSection(const LoadedEvent& tune) const;
    float ShareOf(const Sample& sample, float gain);
    float FaderGain(std::string_view path) const;
    int BusIndex(const std::string& path);
    float Chance(float least, float most);

    std::map<std::string, Bank, std::less<>> banks;
    std::map<std::string, std::shared_ptr<const LoadedEvent>, std::less<>> knownEvents;
    std::map<std::string, int, std::less<>> heardUntil;  // the frame of a tune, by its first stem
    std::vector<BusState> buses;
    std::map<const Sample*, Chorus> choruses;  // the latest of each sample
    std::minstd_rand chance;                   // not the game's: a run is the same whatever is heard
    std::unique_ptr<Mixer> mixer;              // none while nobody listens
    std::unique_ptr<Workers> decoder;  // only for a device: a recording waits, and is the same each time
    uint32_t device = 0;
    double framesOwed = 0;  // to the recording
    Subscriptions subscriptions;
};
