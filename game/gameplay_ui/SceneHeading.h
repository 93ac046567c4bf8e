#pragma once

#include <string>

#include "engine/core/Object.h"

class NPC;

// What the top of the display says: where the hero is, and what there is to do.
struct SceneHeading {
    std::string title, goal;  // empty where there is no text
    bool staysUp = false;

    // The villager is the one whom a stage asks for, if it does.
    static SceneHeading OfActiveScene(const Ref<NPC>& villager, bool isTaskDone);
    std::string Text() const;
};
