/*
 * Gives an object one event instance to start, stop and set parameters on, and lets a trigger set
 * a parameter of another emitter.
 */
#include "engine/audio/EventEmitter.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(EventEmitter) {
    FIELD(event);
    FIELD(playsOnEnable);
    OPERATION(Play);
    OPERATION(Stop);
    OPERATION(SetParameter);
}

REFLECT(ParameterTrigger) {
    FIELD(emitter);
    FIELD(parameter);
    FIELD(value);
}

void EventEmitter::OnEnable() {
    if (playsOnEnable) Play();
}

void EventEmitter::Play() {
    if (event.empty()) return;
    // An endless event keeps its instance, so playing it again does not lay a second copy over the
    // first; any other gets a new one.
    if (!instance.IsEndless()) {
        instance.Release();
        instance = Audio::Create(event);
    }
    if (!instance.IsValid()) LOG_WARNING("{0} cannot play {1}: no loaded bank has it", object.name, event);
    instance.Follow(&object);
    instance.Start();
}

void EventEmitter::Stop() {
    instance.Stop();
    instance.Release();
    instance = {};
}

void ParameterTrigger::OnEnable() {
    if (emitter) emitter->SetParameter(parameter, value);
}
