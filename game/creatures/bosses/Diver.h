#pragma once

#include <functional>

#include "engine/animation/Tween.h"

// The station that a dragon or its tail holds, and the dive that takes it to another.
class Diver {
public:
    Ref<SceneObject> station;  // during a dive, the one where it will come up

    static bool RollDive();  // one time in four

    // In place of a dive that is under way. Each half takes that long.
    void DiveTo(const Ref<SceneObject>& body, const Ref<SceneObject>& next, float seconds,
                std::function<void()> surfaced = {});

    // From a to b, and from anywhere else to a.
    Ref<SceneObject> Other(const Ref<SceneObject>& a, const Ref<SceneObject>& b) const;

    void Cancel() { dive.Cancel(); }

private:
    Tween dive;
};
