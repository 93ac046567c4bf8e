#pragma once

#include <memory>

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"
#include "game/hero/SharedFlag.h"

class Template;

// Becomes a pool where it lands on the ground.
class LavaBall : public Component {
public:
    std::shared_ptr<Template> lavaPool;

    void OnCollisionEnter(const Collision& collision) override;
};

// Sets one of the hero's flags while he is in it.
class HeroZone : public Component {
public:
    explicit HeroZone(Property<bool> Player::*flag) : flag(flag) {}

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override;

private:
    SharedFlag flag;
};

// Spreads, and then shrinks away unless lava balls feed it. Its size is its object's scale.
class LavaPool : public HeroZone {
public:
    LavaPool();

    Vector3 initialSize{5, 0.05f, 5}, maxSize{10, 0.1f, 10};
    Vector3 increment{0.1f, 0.001f, 0.1f};  // of one growth or one shrinking

    void Grow();
    void Shrink();
    void OverrideInitialSize(Vector3 newSize);
    void OverrideMaxSize(Vector3 newSize);

    void OnStart() override;
    void OnTriggerEnter(Collider& other) override;

private:
    Tween& Resize(Vector3 size, float seconds);  // in place of the change that is under way

    bool reachedInitialSize = false, growing = false;
    Tween resizing;
};

// Where the hero is warm, and the ice moth's frost does not reach it.
class HeatZone : public HeroZone {
public:
    HeatZone();
};
