/*
 * Builds a row of slots from the configured elements once the player's data has loaded, and joins
 * a selected slot with a selected choice. The two can be tapped in either order: Select calls
 * Equip if the panel already has a choice, and the panel calls Equip after its own selection.
 * Saving is left to the connected panel.
 */
#include "game/gameplay_ui/loadout/Loadout.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/LayoutGroup.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/loadout/ChoicePanel.h"
#include "game/playerdata/PlayerData.h"

REFLECT(Loadout) {
    BASE(LayoutSizeController);
    FIELD(loadoutType);
    FIELD(slots);
    FIELD(slotTemplate);
    FIELD(usesOutline);
}

void Loadout::OnStart() {
    PlayerData::Instance().playerDataLoaded.OnceTrue(this, [this] { SetupSlots(); });
}

void Loadout::SetupSlots() {
    if (!slotTemplate || !layout) return;
    for (auto& element : slots) SetupSlot(element);
    CalculateGridSize();
}

void Loadout::SetupSlot(const LoadoutElement& element) {
    auto made = slotTemplate->Instantiate(&layout->object);
    auto slot = made->GetComponent<LoadoutSlot>();
    if (!slot) return made->Destroy();
    made->name = Format("LoadoutSlot_{0}_{1}", loadoutType, element.lockedType);
    made->SetActive(true);
    madeSlots.push_back(slot);
    slot->usesOutline = usesOutline;
    slot->SetParent(this);
    slot->SetLoadoutElement(element);
}

void Loadout::Select(Ref<LoadoutSlot> tapped) {
    // Decided before UnSelect clears currentSelection. For a second tap on the same slot this is
    // false, so the slot is only deselected.
    bool selects = tapped != currentSelection && tapped->CanSelect();
    UnSelect();
    if (!selects) return;
    currentSelection = tapped;
    tapped->Select(true);
    if (loadoutConnection && loadoutConnection->currentSelection) Equip();
}

void Loadout::Equip() {
    if (!loadoutConnection)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "Loadout cannot equip as my connection is null");
    if (!currentSelection) return;
    auto choice = loadoutConnection->currentSelection;
    // A null choice is passed on as well, which empties the slot and keeps it selected.
    currentSelection->SetItem(choice);
    if (!choice) return;
    // EquipCurrent works on the panel's current selection, so it must run before the panel's
    // UnSelect clears it.
    loadoutConnection->EquipCurrent();
    UnSelect();
    loadoutConnection->UnSelect();
}

void Loadout::UnSelect() {
    if (currentSelection) currentSelection->Select(false);
    currentSelection = nullptr;
}

// What lies in a slot is one of the panel's choices.
void Loadout::SaveToPlayer() {
    if (loadoutConnection) loadoutConnection->SaveToPlayer();
}
