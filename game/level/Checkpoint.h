#pragma once

#include "engine/core/Component.h"

class Animator;

// A spot that remembers the hero: touching it makes it the place to come back to. Its object has the tag
// "Checkpoint", and a PlayerTrigger on it or below it.
class Checkpoint : public Component {
public:
    int orderedIndex = -1;  // its place among the others; without one it comes after them
    bool initialPlayerSpawn = false;
    bool activated = false;

    bool IsSpawnPoint() const;  // the stage begins here
    void Activate();
    void Deactivate();

    void OnStart() override;

private:
    bool HasSpawnParent() const;

    Ref<Animator> animator;
    bool firstTimeAccessingSpawnPoint = false;  // and so without a sound
};
