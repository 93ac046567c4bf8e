#pragma once

#include "engine/core/Component.h"

// Runs the routines of whoever is no component, until the scene ends. CoroutineRunner's go on beyond it.
class StaticCoroutine : public Component {
public:
    static Ref<StaticCoroutine> Instance() { return instance; }
    static StaticCoroutine& Build();  // the scene's, or a new one
    static RoutineHandle Start(Routine routine) { return Build().StartRoutine(std::move(routine)); }

    void OnDestroy() override;
    void OnApplicationQuit() override { OnDestroy(); }

private:
    static inline Ref<StaticCoroutine> instance;
};
