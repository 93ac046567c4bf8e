#pragma once

#include <string>

#include "engine/core/Object.h"

class NPC;

// What the top of the display says: where the hero is, and what there is to do.
class SceneHeading {
public:
    struct Words {
        std::string title, goal;  // empty where there is no text
        bool staysUp = false;

        std::string Text() const;
    };

    void FindVillager();                       // once a scene: it takes a while
    void SetTaskDone() { isTaskDone = true; }  // from then on the goal is the way on
    Words OfActiveScene() const;

private:
    std::string GoalOfStage(int level, int stage) const;

    Ref<NPC> villager;        // whom the stage asks for
    bool isTaskDone = false;  // in a stage that asks for something else
};
