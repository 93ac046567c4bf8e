#pragma once

#include "engine/core/Component.h"
#include "game/foundation/Enumerations.h"

// Whatever lives in a level. No scene has one yet.
class Creature : public Component {
public:
    CreatureID creatureID = CreatureID::None;
    CreatureType creatureType = CreatureType::None;
    bool enableActions = true;

    virtual void TakeControl() {}  // for a state machine
    virtual void ReturnControl() {}
};
