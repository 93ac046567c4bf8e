#pragma once

#include "engine/core/Event.h"

// Lets a scene set things up when it starts, without code of its own.
class LevelSpecificControls : public Component {
public:
    Event<> onStartup;

    void DoNotShowGameUI();  // in this whole scene

    void OnStart() override { onStartup.Raise(); }
};
