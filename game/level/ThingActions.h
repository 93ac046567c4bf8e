#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/machines/MachineAction.h"

class Template;

// What the machines of things do to be seen. Each acts on "object", or else on the machine's own.

// { "Spawn": "Things/Effects/Dust" }. A pickup is the player's at once, though nobody may come for it.
class Spawn : public MachineAction {
public:
    std::shared_ptr<Template> what;
    Ref<SceneObject> object;  // where
    float seconds = 3;        // until it goes; 0: it stays

    void OnEnter() override;
};

// { "Say": { "term": "Things/Gate", "seconds": 2 } }, and the state waits meanwhile.
class Say : public MachineAction {
public:
    std::string term;
    Ref<SceneObject> object;
    float seconds = 3;

    void OnEnter() override;
    void OnFrame() override;

private:
    float end = 0;
};

// { "Talk": ["Farm/Hello", "Farm/Help"] }: one bubble after another, each as long as a child needs to read
// it.
class Talk : public MachineAction {
public:
    std::vector<std::string> terms;
    Ref<SceneObject> object;

    void OnEnter() override;
    void OnFrame() override;

private:
    size_t said = 0;
    float end = 0;
};

// { "TweenScale": { "object": "./Look", "to": [1, 1, 1], "seconds": 0.5, "ease": "OutBack", "wait": true } }
class TweenAction : public MachineAction {
public:
    Ref<SceneObject> object;
    float seconds = 0.5f, delay = 0;
    Ease ease = Ease::InOutSine;
    bool wait = false;  // else the state goes on while it moves

    void OnEnter() final;
    void OnFrame() final;

protected:
    virtual Tween Start(const Ref<SceneObject>& moved) = 0;

    Tween tween;
};

class TweenMove : public TweenAction {
public:
    Vector3 to;               // relative to the parent …
    Ref<SceneObject> target;  // … or to where this is

private:
    Tween Start(const Ref<SceneObject>& moved) override;
};

class TweenScale : public TweenAction {
public:
    Vector3 to;
    std::optional<Vector3> from;

private:
    Tween Start(const Ref<SceneObject>& moved) override;
};

// Whether the magnet that the machine's thing feels pulls it against that way; not when it lies right on it.
// { "FeelMagnet": { "way": "$rollsTo", "pullsBack": "isPulledBack" } }
class FeelMagnet : public MachineAction {
public:
    Vector3 way;            // relative to the thing
    std::string pullsBack;  // the variable that is set

    void OnEnter() override;
};

// { "FollowMagnet": 2 }: throws the body of the machine's object towards the magnet that it feels, or away
// from a reversed one.
class FollowMagnet : public MachineAction {
public:
    float speed = 1;  // times the magnet's strength

    void OnEnter() override;
};

// As the player sees a cut-out turn: anticlockwise.
class TweenTurn : public TweenAction {
public:
    float by = 0;  // degrees
    bool loops = false;

private:
    Tween Start(const Ref<SceneObject>& moved) override;
};

// Trembles, and ends where it began.
class TweenShake : public TweenAction {
public:
    Vector3 strength{0.6f, 0.2f, 0};

private:
    Tween Start(const Ref<SceneObject>& moved) override;
};
