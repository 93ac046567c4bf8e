#pragma once

#include <string>

#include "engine/core/Component.h"

// The start of the game, and of every restart: brings the player's data, then opens the first page.
class Intro : public Component {
public:
    std::string next;  // the scene that follows

    void OnStart() override;
};
