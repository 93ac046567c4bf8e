/*
 * Binds each component to the object being built around it and passes its changes of state on to
 * Lifecycle and the loop. DestroyNow acts at once, while Destroy only queues the component.
 */
#include "engine/core/Component.h"

#include "engine/core/Lifecycle.h"

static SceneObject& Constructing() {
    if (!Lifecycle::constructing) throw Error("a component is made by SceneObject::AddComponent");
    return *Lifecycle::constructing;
}

Component::Component() : object(Constructing()), transform(object.transform) {}
Component::~Component() = default;

bool Component::IsActiveAndEnabled() const { return enabled && object.IsActive(); }

void Component::SetEnabled(bool newEnabled) {
    if (enabled == newEnabled) return;
    enabled = newEnabled;
    // Under an inactive object only the flag changes, and Lifecycle is not told.
    if (!object.IsActive()) return;
    if (enabled)
        Lifecycle::Enable(*this);
    else
        Lifecycle::Disable(*this);
}

void Component::Destroy() {
    // A second call must not put the same pointer in the list twice.
    if (marked) return;
    marked = true;
    Loop::Get().Inside().markedComponents.push_back(this);
}

void Component::DestroyNow() { Lifecycle::Kill(*this); }

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!object.IsActive()) return {};
    hasRoutines = true;
    auto running = std::make_shared<RunningRoutine>(*this, std::move(routine));
    Loop::Get().Inside().routines.push_back(running);
    running->Start();
    return RoutineHandle(running);
}

void Component::StopRoutines() { Lifecycle::StopRoutines(*this); }
