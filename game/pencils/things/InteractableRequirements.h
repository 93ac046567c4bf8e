#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/playerdata/CurrencyType.h"
#include "game/progress/QuestTypes.h"

class StateMachine;
class Template;

struct InteractableRequirementItem {
    CurrencyType RequirementCurrency{};
    int Value = 0;
};

// A thing of the hub that has to be rebuilt for ink before it can be used. Its machine named
// "RollerCoaster_Rebuild" then gets the event "Rebuild".
class InteractableRequirements : public Component {
public:
    NPCType interactableType = NPCType::Rollercoaster;  // whose building it is
    std::shared_ptr<Template> rebuildQuestPrefab;       // has an NPCRebuildDialog
    std::shared_ptr<Template> dialogPrefab;

    bool RequirementsMet();  // else it offers to rebuild
    void initializeInteractableStatus();
    int TotalValue() const { return 0; }

    void OnStart() override;

private:
    void OfferRebuild();
    void Pay(int cost);
    void SendRebuild();

    Ref<StateMachine> fsm;
    bool interactableRestored = false;
};
