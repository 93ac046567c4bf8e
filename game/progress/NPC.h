#pragma once

#include "engine/core/Component.h"
#include "engine/core/Stream.h"
#include "game/foundation/Enumerations.h"

// One of the village's folk: in a level until the hero rescues them, and from then on in the hub.
class NPC : public Component {
public:
    NPCType type = NPCType::None;
    bool giveQuest = true;  // else it is always there, and has no house
    bool InPlayerHub = false;
    bool buildingRestored = false;

    bool IsRescued() const;
    void SetAsRescued();  // it stays for the rest of this visit
    void SetBuildingRestored();
    void initializeNPCStatus(bool fromPlayerHub);

    void OnStart() override;

private:
    void ShowWhereItBelongs();

    Subscription titleDataLoads;
};
