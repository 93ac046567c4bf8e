#pragma once

#include <vector>

#include "engine/core/Component.h"

// A log that drifts along a path and then opens the second stage. The one that the first stage ends with is
// content/Things/Log.json.
class LogController : public Component {
public:
    std::vector<Ref<SceneObject>> path;

    void AnimateAlongPath();
};

// Carries the hero who stands in its trigger.
class MovingPlatform : public Component {
public:
    void AttachPlayer(bool attach);

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
};

// Opens the bookshelf, from which the hero travels into another book.
class TravelPedestal : public Component {
public:
    void Interact();
};
