#pragma once

#include "engine/machines/MachineAction.h"
#include "game/foundation/Constants.h"

// A machine's action: the player has reached this step of the first hour.
class FtueEventCaster : public MachineAction {
public:
    Constants::Analytics_FTUE_Step ftue_Step{};

    void OnEnter() override;
};

// A hint that goes for good once the player has reached its step.
class FTUEObjectActivator : public Component {
public:
    Constants::Analytics_FTUE_Step ftueStep{};

    void OnFrame() override;
};
