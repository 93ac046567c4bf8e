/*
 * Carries the calls of the public interface over to the one AudioSystem. A handle holds nothing
 * but an id, which is looked up again at each call, so a handle that outlived its instance finds
 * nothing and does nothing. Calls that may leave an instance both released and stopped end with
 * ForgetFinished, which erases it.
 */
#include "engine/audio/Audio.h"

#include "engine/audio/AudioSystem.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"

// Id 0 belongs to no instance. The loop is asked for first, because a handle may be used after it
// has ended. The pointer is good only until the instance is erased, so it is not kept beyond a
// call.
static AudioSystem::Instance* InstanceWith(uint64_t id) {
    if (!id || !Loop::Exists()) return nullptr;
    auto& instances = AudioSystem::Get().instances;
    auto found = instances.find(id);
    return found == instances.end() ? nullptr : &found->second;
}

bool EventInstance::IsValid() const { return InstanceWith(id); }

PlaybackState EventInstance::State() const {
    auto* instance = InstanceWith(id);
    return instance ? instance->state : PlaybackState::Stopped;
}

bool EventInstance::IsEndless() const {
    auto* instance = InstanceWith(id);
    return instance && instance->IsEndless();
}

void EventInstance::Start() const {
    if (auto* instance = InstanceWith(id)) AudioSystem::Get().Start(*instance);
}

void EventInstance::Stop(StopMode mode) const {
    auto* instance = InstanceWith(id);
    if (!instance) return;
    instance->Stop(mode);
    AudioSystem::Get().ForgetFinished();
}

void EventInstance::Release() const {
    auto* instance = InstanceWith(id);
    if (!instance) return;
    instance->released = true;
    AudioSystem::Get().ForgetFinished();
}

void EventInstance::SetParameter(std::string_view name, float value) const {
    if (auto* instance = InstanceWith(id)) instance->parameters[std::string(name)] = value;
}

float EventInstance::Parameter(std::string_view name) const {
    auto* instance = InstanceWith(id);
    if (!instance) return 0;
    auto found = instance->parameters.find(name);
    return found == instance->parameters.end() ? 0 : found->second;
}

void EventInstance::SetVolume(float volume) const {
    if (auto* instance = InstanceWith(id)) instance->volume = volume;
}

float EventInstance::Volume() const {
    auto* instance = InstanceWith(id);
    return instance ? instance->volume : 0;
}

void EventInstance::SetPosition(Vector3 position) const {
    if (auto* instance = InstanceWith(id)) instance->position = position;
}

void EventInstance::Follow(Ref<SceneObject> object) const {
    auto* instance = InstanceWith(id);
    if (!instance) return;
    // The place is also taken at once, so that Position is right before the frame's end. Following
    // nothing leaves the sound at its last place.
    instance->followed = object;
    if (object) instance->position = object->transform.Position();
}

std::optional<Vector3> EventInstance::Position() const {
    auto* instance = InstanceWith(id);
    return instance ? instance->position : std::nullopt;
}

// Looking an event up also loads its samples, so the answer is false as well when one of them is
// missing.
bool Audio::HasEvent(std::string_view path) { return AudioSystem::Get().FindEvent(path) != nullptr; }

EventInstance Audio::Create(std::string_view path) {
    static uint64_t lastId = 0;
    auto& system = AudioSystem::Get();
    auto event = system.FindEvent(path);
    if (!event) return {};
    // Ids start at 1 and are not used twice, so an old handle cannot meet a newer instance.
    system.instances[++lastId].event = std::move(event);
    return EventInstance(lastId);
}

bool Audio::PlayOneShot(std::string_view path, Vector3 position) {
    EventInstance instance = Create(path);
    if (!instance.IsValid()) return false;
    instance.SetPosition(position);
    instance.Start();
    // Only after Start: an instance that is released while still stopped is erased at once, and
    // Start would find nothing.
    instance.Release();
    return true;
}

std::vector<EventInstance> Audio::InstancesOf(std::string_view path) {
    std::vector<EventInstance> found;
    for (auto& [id, instance] : AudioSystem::Get().instances)
        if (instance.event->path == path) found.emplace_back(id);
    return found;
}

void Audio::SetVolume(std::string_view path, float volume) {
    AudioSystem::Get().faders[std::string(path)].volume = volume;
}

// The fader as it was set, even while it is muted.
float Audio::Volume(std::string_view path) { return AudioSystem::Get().faders[std::string(path)].volume; }

void Audio::SetMuted(std::string_view path, bool muted) {
    AudioSystem::Get().faders[std::string(path)].muted = muted;
}

void Audio::StopAll(std::string_view bus, StopMode mode) {
    auto& system = AudioSystem::Get();
    // Instances are only stopped here and erased after the loop, since erasing would break the
    // walk. The bus is compared as a prefix, so "bus:/" reaches whatever lies below it.
    for (auto& [id, instance] : system.instances)
        if (instance.event->bus.starts_with(bus)) instance.Stop(mode);
    system.ForgetFinished();
}

void Audio::LoadBank(std::string_view name, std::string_view bytes) {
    AudioSystem::Get().LoadBank(name, bytes);
}
void Audio::UnloadBank(std::string_view name) { AudioSystem::Get().UnloadBank(name); }

bool Audio::OpenDevice() { return AudioSystem::Get().OpenDevice(); }
void Audio::StartRecording() { AudioSystem::Get().StartRecording(); }
std::vector<float> Audio::TakeRecording() { return std::exchange(AudioSystem::Get().recording, {}); }
