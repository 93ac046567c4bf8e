#pragma once

#include <functional>

#include "engine/animation/Tween.h"
#include "game/creatures/bosses/Hazards.h"

class Component;

// A breath of fire that follows its target across the arena for ten seconds, and burns whoever is in it.
class FlameSweep {
public:
    struct Places {
        Ref<SceneObject> mouth;
        Ref<SceneObject> flame;  // a beam, inactive at rest
        Ref<SceneObject> target, begin, end;
    };

    void Begin(Component& boss, const Places& places, const Hazards::Blow& blow, std::function<void()> swept);
    void PutOut();  // before its end: it never reports

private:
    Ref<SceneObject> flame;
    Subscription burning;
    Tween sweep;
};
