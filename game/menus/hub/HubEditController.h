#pragma once

#include "game/foundation/Singleton.h"

// Lets the player arrange the village. No scene has one yet.
class HubEditController : public Singleton<HubEditController> {
public:
    virtual void ShowEditButton() = 0;
    virtual void HideEditButton() = 0;
};
