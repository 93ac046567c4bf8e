#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"

class Template;

// What the hamster, the slime and the trees spit. It flies in an arc to where the hero stood, and a ring
// shows the spot.
class InkBall : public Component {
public:
    Ref<SceneObject> ring;  // a child that stays on the spot
    std::shared_ptr<Template> splash;
    float flightTime = 1.6f, arcHeight = 10;
    float splashRadius = 6.5f;
    int damage = 2;
    std::string deathSource;

    void OnStart() override;

private:
    void Land();
};
