/*
 * Runs the sounds once a frame and, if somebody listens, mixes them. FindEvent loads events from
 * the banks and remembers them, Start sets an instance going, and EndFrame takes it on:
 * ApplySnapshots sets the buses, Sound makes voices and their gains, Age moves the instance's
 * clock and ends it. Without a mixer only the ageing happens, so states change just as they do
 * with sound. The mixer feeds either an SDL device, which calls it on its own thread, or a
 * recording that EndFrame fills.
 */
#include "engine/audio/AudioSystem.h"

#include <SDL.h>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/core/Workers.h"
#include "engine/render/Camera.h"

static constexpr int MOST_OF_ONE_EVENT = 6;
static constexpr float LAYER_GLIDE_SECONDS = 1.5f, SNAPSHOT_GLIDE_SECONDS = 0.3f;

// 20 decibels are a factor of ten: -20 gives 0.1, and 0 gives 1.
static float GainOf(float decibels) { return std::pow(10.0f, decibels / 20); }
static void Glide(float& value, float goal, float step) { value += std::clamp(goal - value, -step, step); }

AudioSystem& AudioSystem::Get() { return Loop::Get().Part<AudioSystem>(); }

AudioSystem::AudioSystem() {
    if (auto master = Resources::Load<BankAsset>("Sounds/Master")) LoadBank(master->name, master->bytes);
    subscriptions += EveryFrameEnd().Subscribe([this](float) { EndFrame(Time::RealDelta()); });
    subscriptions += Scenes::WhenLoaded().Subscribe([this](const std::string& scene) {
        if (scene == Scenes::Active().name) ForgetTunes();
    });
}

AudioSystem::~AudioSystem() {
    if (!device) return;
    // Closing comes first, while the mixer still exists, because the device's callback uses it.
    SDL_CloseAudioDevice(device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool AudioSystem::OpenDevice() {
    // The mixer has one listener. After StartRecording this gives false, and a second call with an
    // open device gives true.
    if (mixer) return device != 0;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    mixer = std::make_unique<Mixer>();
    SDL_AudioSpec wanted{.freq = SAMPLE_RATE, .format = AUDIO_F32SYS, .channels = 2, .samples = 1024};
    wanted.userdata = mixer.get();
    wanted.callback = [](void* listened, Uint8* out, int bytes) {
        // A frame is two floats, left and right, so 8 bytes.
        static_cast<Mixer*>(listened)->Mix(reinterpret_cast<float*>(out), bytes / int(2 * sizeof(float)));
    };
    device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device) {
        mixer.reset();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    decoder = std::make_unique<Workers>(1);
    // SDL opens a device paused; it starts only once the mixer and the decoder are there.
    SDL_PauseAudioDevice(device, 0);
    return true;
}

void AudioSystem::StartRecording() {
    if (!mixer) mixer = std::make_unique<Mixer>();
}

void AudioSystem::LoadBank(std::string_view name, std::string_view bytes) {
    auto before = banks.find(name);
    int users = before == banks.end() ? 1 : before->second.users + 1;
    banks.insert_or_assign(std::string(name), Bank{SoundBank(name, bytes), users});
    // Paths that were not found are forgotten too, since the new bank may have them. Events of a
    // bank with this name are looked up again, as its content was replaced.
    std::erase_if(knownEvents, [&](auto& known) { return !known.second || known.second->bank == name; });
}

void AudioSystem::UnloadBank(std::string_view name) {
    auto bank = banks.find(name);
    // Only the last of its users really unloads it.
    if (bank == banks.end() || --bank->second.users > 0) return;
    for (auto& [id, instance] : instances) {
        if (instance.event->bank != name) continue;
        // The instance holds its event itself, so it can fade out after the bank is gone. Being
        // released, it is erased once it is silent.
        instance.Stop(StopMode::AllowFadeOut);
        instance.released = true;
    }
    std::erase_if(knownEvents, [&](auto& known) { return known.second && known.second->bank == name; });
    banks.erase(bank);
    ForgetFinished();
}

static std::shared_ptr<AudioSystem::LoadedEvent> LoadEvent(SoundEvent described, std::string_view path) {
    auto event = std::make_shared<AudioSystem::LoadedEvent>(AudioSystem::LoadedEvent{std::move(described)});
    event->path = path;
    // Endless, whatever its samples say: an event that repeats itself, and a snapshot, which lasts
    // until it is stopped.
    event->loops = event->every > 0 || path.starts_with("snapshot:/");
    std::string folder = event->folder.empty() ? "Sounds/" : "Sounds/" + event->folder + "/";
    for (auto& layer : event->layers) {
        auto sample = Resources::Load<Sample>(folder + layer.sample);
        if (!sample) {
            LOG_ERROR("{0} wants the sample {1}{2}, which does not exist", path, folder, layer.sample);
            return nullptr;
        }
        // An event lasts as long as its longest sample.
        event->seconds = std::max(event->seconds, sample->seconds);
        event->loops |= sample->loops;
        event->samples.push_back(std::move(sample));
    }
    return event;
}

std::shared_ptr<const AudioSystem::LoadedEvent> AudioSystem::FindEvent(std::string_view path) {
    if (auto known = knownEvents.find(path); known != knownEvents.end()) return known->second;
    std::shared_ptr<LoadedEvent> event;
    for (auto& [name, bank] : banks) {
        auto described = bank.events.Find(path);
        if (!described) continue;
        event = LoadEvent(std::move(*described), path);
        if (event) event->bank = name;
        break;
    }
    // A failure is remembered as well, so a missing event is searched for, and its error logged,
    // only once until another bank is loaded.
    return knownEvents[std::string(path)] = event;
}

// They are large, and few scenes share one. What plays now is held by its instance.
void AudioSystem::ForgetTunes() {
    std::erase_if(knownEvents, [](auto& known) {
        return known.second && std::ranges::any_of(known.second->samples, &Sample::stereo);
    });
}

float AudioSystem::Chance(float least, float most) {
    return std::uniform_real_distribution<float>(least, most)(chance);
}

float AudioSystem::Instance::LayerGain(size_t layer) const {
    // A parameter that was never set counts as 0.
    auto set = parameters.find(event->layers[layer].parameter);
    return event->layers[layer].GainAt(set == parameters.end() ? 0 : set->second);
}

void AudioSystem::Instance::Stop(StopMode mode) {
    if (state == PlaybackState::Stopped) return;
    // Stopping is entered only with a fade above 0, which is why Age can divide by it.
    if (mode == StopMode::AllowFadeOut && event->fade > 0) {
        state = PlaybackState::Stopping;
        return;
    }
    state = PlaybackState::Stopped;
    for (auto& voice : std::exchange(voices, {})) voice->Stop();
}

void AudioSystem::Start(Instance& instance) {
    // Starting again is starting over. Being stopped, the instance is also not counted by
    // MakeRoomFor.
    instance.Stop(StopMode::Immediate);
    if (!instance.IsEndless()) MakeRoomFor(instance);
    const LoadedEvent& event = *instance.event;
    instance.state = PlaybackState::Playing;
    instance.age = 0;
    instance.begins = NextSection(event);
    instance.presence = 1;
    // Pitch is in semitones, so 12 doubles the speed. Each start varies by up to event.vary either
    // way.
    instance.speed = std::exp2((event.pitch + Chance(-event.vary, event.vary)) / 12);
    instance.nextSound = Chance(0, event.every);  // a herd does not call in chorus
    // Sound fills these with the values the parameters have now, so that a new start does not
    // glide in from old ones.
    instance.layerGains.clear();
}

// Forty drops of ink picked up at once are no louder than a handful.
void AudioSystem::MakeRoomFor(const Instance& starting) {
    Instance* oldest = nullptr;
    int count = 0;
    for (auto& [id, other] : instances) {
        if (other.event != starting.event || other.state == PlaybackState::Stopped) continue;
        count++;
        if (!oldest || other.age > oldest->age) oldest = &other;
    }
    // With six going, a seventh start silences the one that has played longest.
    if (count >= MOST_OF_ONE_EVENT) oldest->Stop(StopMode::Immediate);
}

// A tune that comes back goes on where another of its sections begins: nobody hears only its first bars.
int AudioSystem::NextSection(const LoadedEvent& tune) const {
    constexpr int HARDLY_HEARD = 5 * SAMPLE_RATE;  // such a section begins again
    auto heard = tune.layers.empty() ? heardUntil.end() : heardUntil.find(tune.layers.front().sample);
    if (heard == heardUntil.end()) return 0;
    auto& sections = tune.samples.front()->sections;
    // The first section that begins no earlier than five seconds before the place last heard; the
    // sections must be in ascending order. With sections at 0, 40 and 80 seconds, a tune left at
    // 43 begins again at 40, one left at 50 goes on at 80, and one left at 90 starts from 0.
    auto next = std::ranges::lower_bound(sections, heard->second - HARDLY_HEARD);
    return next == sections.end() ? 0 : *next;
}

void AudioSystem::ForgetFinished() {
    std::erase_if(instances, [](auto& entry) {
        return entry.second.released && entry.second.state == PlaybackState::Stopped;
    });
}

void AudioSystem::EndFrame(float seconds) {
    Ref<Camera> camera = mixer ? Camera::Main() : nullptr;
    if (mixer) ApplySnapshots(seconds);
    for (auto& [id, instance] : instances) {
        if (instance.state == PlaybackState::Stopped) continue;
        if (instance.followed) instance.position = instance.followed->transform.Position();
        // Before Age, because both look at nextSound: Sound makes the voices that are due, then
        // Age crosses the moment off. The other way round nothing would be heard.
        if (mixer) Sound(instance, camera ? &camera->transform : nullptr, seconds);
        Age(instance, seconds);
    }
    ForgetFinished();

    if (!mixer || device) return;
    // The rounding is carried over, so the recording keeps pace with the clock: a frame of 1/64
    // second is owed 689.0625, gets 689 and leaves 0.0625 for the next.
    framesOwed += double(seconds) * SAMPLE_RATE;
    int frames = int(std::lround(framesOwed));
    framesOwed -= frames;
    size_t before = recording.size();
    recording.resize(before + size_t(frames) * 2);
    mixer->Mix(recording.data() + before, frames);
}

void AudioSystem::Age(Instance& instance, float seconds) {
    const LoadedEvent& event = *instance.event;
    if (instance.nextSound && instance.age >= *instance.nextSound) {
        instance.nextSound.reset();
        if (event.every > 0) {
            // Counted from now, with some play: an event every 4 seconds comes after 3.4 to 4.6.
            instance.nextSound = instance.age + event.every * Chance(0.85f, 1.15f);
            instance.speed = std::exp2((event.pitch + Chance(-event.vary, event.vary)) / 12);
        }
    }
    instance.age += seconds;
    if (!event.samples.empty() && !event.samples.front()->sections.empty()) {
        double played = instance.begins + double(instance.age) * SAMPLE_RATE;
        // Wrapped at the tune's length: begun at 80 seconds and played for 30, a tune of 100
        // stands at 10. NextSection goes on from here.
        heardUntil[event.layers.front().sample] = int(std::fmod(played, event.seconds * SAMPLE_RATE));
    }

    if (event.lasts > 0 && instance.age >= event.lasts) instance.Stop(StopMode::AllowFadeOut);
    if (instance.state == PlaybackState::Stopping) instance.presence -= seconds / event.fade;
    if (instance.presence <= 0) return instance.Stop(StopMode::Immediate);
    // Speed shortens a sound: 3 seconds at a speed of 1.5 are over after 2.
    if (event.loops || instance.age * instance.speed < event.seconds) return;
    instance.voices.clear();  // not stopped: the device may be a little behind
    instance.state = PlaybackState::Stopped;
}

namespace {
struct Sides {
    float left = 1, right = 1;
};
}  // namespace

// By the distance from the camera's line of sight, so that the camera's own distance does not matter.
static Sides HeardFrom(const Transform& camera, Vector3 position, float reach) {
    constexpr float FULL_WITHIN = 0.3f, WIDEST_PAN = 0.6f;
    Vector3 offset = position - camera.Position();
    Vector2 aside{Dot(offset, camera.Right()) / reach, Dot(offset, camera.Up()) / reach};
    // Full up to 0.3 of the reach and nothing from 1 on. At 0.65 the nearness is 0.5, which
    // squared leaves a quarter.
    float nearness = Clamp01((1 - aside.Length()) / (1 - FULL_WITHIN));
    float pan = std::clamp(aside.x, -WIDEST_PAN, WIDEST_PAN);
    // The squares of the two sides add up to the same for every pan, so a sound does not grow or
    // shrink as it crosses the screen.
    return {nearness * nearness * std::sqrt(1 - pan), nearness * nearness * std::sqrt(1 + pan)};
}

// Voices, shares and layerGains run parallel to the event's samples and layers, so one index
// serves for all of them.
void AudioSystem::Sound(Instance& instance, const Transform* camera, float seconds) {
    const LoadedEvent& event = *instance.event;
    int bus = BusIndex(event.bus);
    bool due = instance.nextSound && instance.age >= *instance.nextSound;
    if (due) {
        for (size_t i = 0; i < instance.voices.size(); i++)
            if (event.samples[i]->loops) instance.voices[i]->Stop();  // the others ring out
        instance.voices.clear();
        instance.shares.clear();
        for (auto& sample : event.samples) {
            instance.voices.push_back(std::make_shared<Voice>(sample, bus, instance.speed, decoder.get()));
            instance.voices.back()->StartAt(instance.begins);
        }
    }
    for (size_t i = instance.layerGains.size(); i < event.layers.size(); i++)
        instance.layerGains.push_back(instance.LayerGain(i));

    // The presence is squared, so halfway through a fade a quarter of the gain is left.
    float gain = instance.volume * instance.presence * instance.presence * GainOf(event.decibels);
    gain *= buses[size_t(bus)].gain * FaderGain("bus:/") * FaderGain(event.vca);
    // The main bus was counted in the line above and must not count twice.
    if (event.bus != "bus:/") gain *= FaderGain(event.bus);
    Sides sides;
    // Without a camera, a place or a reach, both sides stay at 1. The test also keeps HeardFrom
    // from dividing by 0.
    if (camera && instance.position && event.reach > 0)
        sides = HeardFrom(*camera, *instance.position, event.reach);
    for (size_t i = 0; i < instance.voices.size(); i++) {
        float& layerGain = instance.layerGains[i];
        Glide(layerGain, instance.LayerGain(i), seconds / LAYER_GLIDE_SECONDS);
        float voiceGain = gain * layerGain;
        float atTheEar = voiceGain * std::max(sides.left, sides.right);
        // Asked once, when the voice is made, and kept, since each question adds to the chorus.
        // The louder side decides.
        if (due) instance.shares.push_back(instance.IsEndless() ? 1 : ShareOf(*event.samples[i], atTheEar));
        voiceGain *= instance.shares[i];
        instance.voices[i]->SetGains(voiceGain * sides.left, voiceGain * sides.right);
    }
    // Last, so that the mixer gets voices that already have their gains.
    if (due) mixer->Play(instance.voices);
}

// Equal waves add up to one that is as many times as high, so the second adds half of itself, the third a
// third. Not for what is endless: it goes on when whatever began with it is long out of hearing.
float AudioSystem::ShareOf(const Sample& sample, float gain) {
    constexpr float TOGETHER_SECONDS = 0.05f;
    // Silence does not join the chorus, and the division below never meets a sum of 0.
    if (gain <= 0) return 1;
    Chorus& chorus = choruses[&sample];
    // The time counts from the first sound of a chorus, not from the latest, so a steady stream
    // forms new ones. The key is the sample, so different events that use it share a chorus.
    if (Time::RealNow() - chorus.begun > TOGETHER_SECONDS) chorus = {Time::RealNow()};
    chorus.gain += gain;
    return gain / chorus.gain;
}

void AudioSystem::ApplySnapshots(float seconds) {
    for (size_t i = 0; i < buses.size(); i++) {
        float decibels = 0, muffling = 0;
        for (auto& [id, instance] : instances)
            for (auto& duck : instance.event->ducks) {
                if (instance.state != PlaybackState::Playing || duck.bus != buses[i].path) continue;
                // The strongest duck wins and they do not add up: -6 and -10 decibels give -10.
                // Starting from 0, a duck can only lower a bus.
                decibels = std::min(decibels, duck.decibels);
                muffling = std::max(muffling, duck.muffling);
            }
        Glide(buses[i].gain, GainOf(decibels), seconds / SNAPSHOT_GLIDE_SECONDS);
        mixer->SetMuffling(int(i), muffling);
    }
}

float AudioSystem::FaderGain(std::string_view path) const {
    auto fader = faders.find(path);
    // A fader that nobody has touched changes nothing.
    if (fader == faders.end()) return 1;
    return fader->second.muted ? 0 : fader->second.volume;
}

// The position in buses is also the number by which the mixer knows the bus, so entries must keep
// their order. A bus gets its place when it first sounds.
int AudioSystem::BusIndex(const std::string& path) {
    auto found = std::ranges::find(buses, path, &BusState::path);
    if (found != buses.end()) return int(found - buses.begin());
    if (buses.size() == Mixer::BUSES) throw Error("the mixer has no room for " + path);
    buses.push_back({path});
    return int(buses.size()) - 1;
}
