#pragma once

#include <string>

#include "engine/audio/Audio.h"
#include "engine/core/Component.h"

// Plays an event at its object: a campfire, a gate, a scene's music, a snapshot. It falls silent when it is
// switched off.
class EventEmitter : public Component {
public:
    std::string event;  // "event:/AmbientEmitters/Campfire_Play"
    bool playsOnEnable = true;

    void Play();  // anew; a short sound that still rings is left to end
    void Stop();  // with the event's fade-out
    bool IsPlaying() const { return instance.IsPlaying(); }
    void SetParameter(const std::string& name, float value) { instance.SetParameter(name, value); }
    EventInstance Instance() const { return instance; }  // invalid before Play and after Stop

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnDestroy() override { Stop(); }

private:
    EventInstance instance;
};

// Sets a parameter of an emitter's event whenever it is switched on.
class ParameterTrigger : public Component {
public:
    Ref<EventEmitter> emitter;
    std::string parameter;
    float value = 0;

    void OnEnable() override;
};
