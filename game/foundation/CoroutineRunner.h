#pragma once

#include "game/foundation/Singleton.h"

// Runs the routines of whoever is no component. They go on across scene changes.
class CoroutineRunner : public Quenlo::Singleton<CoroutineRunner> {
public:
    static RoutineHandle RunCoroutine(Routine routine) { return Instance().StartRoutine(std::move(routine)); }
};
