#pragma once

#include <memory>
#include <vector>

#include "game/gameplay_ui/loadout/LoadoutSlot.h"
#include "game/menus/widgets/LayoutSizeController.h"
#include "game/progress/LevelDetails.h"

class ChoicePanel;
class Template;

// A row of slots, for pencils or for tools.
class Loadout : public LayoutSizeController {
public:
    LoadoutSlotType loadoutType = LoadoutSlotType::None;
    std::vector<LoadoutElement> slots;
    std::shared_ptr<Template> slotTemplate;
    bool usesOutline = false;
    Ref<ChoicePanel> loadoutConnection;  // that feeds it, and sets this
    Ref<LoadoutSlot> currentSelection;

    void Select(Ref<LoadoutSlot> tapped);  // a second tap takes the selection back
    void Equip();                          // the selected slot takes the panel's choice, or is emptied
    void UnSelect();
    void SaveToPlayer();

    void OnStart() override;

private:
    void SetupSlots();
    void SetupSlot(const LoadoutElement& element);

    std::vector<Ref<LoadoutSlot>> madeSlots;
};
