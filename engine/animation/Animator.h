#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/animation/Skeleton.h"
#include "engine/core/Component.h"
#include "engine/core/Stream.h"
#include "engine/data/Resource.h"

// The states of a thing and what leads from one to the other, from a file ".json":
//
//   {
//     "skeleton": "Menus/Page", "start": "Idle",
//     "states": [ { "name": "Idle", "animation": "Rest", "loop": true },
//                 { "name": "Right", "animation": "Turn", "next": "Idle" } ],
//     "triggers": [ { "name": "PageRight", "from": "Idle", "to": "Right" } ]
//   }
//
// "next" follows when the animation is over; a trigger without "from" works in every state.
class AnimatorData : public Resource {
public:
    struct State {
        std::string name, animation, next;
        bool loop = false;
    };
    struct Trigger {
        std::string name, from, to;
    };
    std::shared_ptr<SkeletonData> skeleton;  // has the animations; its bones are objects below the animator's
    std::string start;                       // the first state when empty
    std::vector<State> states;
    std::vector<Trigger> triggers;
};

// Plays the animation of the state it is in.
class Animator : public Component {
public:
    std::shared_ptr<AnimatorData> data;

    bool Play(const std::string& state);          // from its beginning; false when there is none
    void SetTrigger(const std::string& trigger);  // waits until a state answers to it
    const std::string& State() const { return state; }
    float Progress() const;  // 0 to 1 of the state's animation; 1 when it is over or has none
    Stream<std::string> Entered() const { return entered; }
    Stream<std::string> Left() const { return left; }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void FollowTriggers();

    Ref<Skeleton> skeleton;
    std::string state;
    std::set<std::string> waiting;
    Subject<std::string> entered, left;
};
