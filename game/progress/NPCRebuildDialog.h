#pragma once

#include <functional>

#include "engine/core/Component.h"
#include "game/foundation/Enumerations.h"

// Offers to rebuild somebody's house for ink. No template has one yet.
class NPCRebuildDialog : public Component {
public:
    NPCType npcType = NPCType::None;
    std::function<void(bool accepted)> callback;

    void SetType(NPCType type, int cost) { npcType = type; }
};
