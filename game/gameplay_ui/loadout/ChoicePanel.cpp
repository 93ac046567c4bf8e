/*
 * Fills a grid with choices for what the player owns and tracks which one is selected and whether
 * any is equipped. Refresh waits for the player's data, lets the subclass add its missing choices,
 * then reports to the controller once. Selecting passes on to the linked Loadout, which reads
 * currentSelection and calls back into EquipCurrent and UnSelect. The equipped flags of the
 * choices flow back through EquipChanged.
 */
#include "game/gameplay_ui/loadout/ChoicePanel.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/LayoutGroup.h"
#include "game/foundation/Constants.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/gameplay_ui/loadout/Loadout.h"
#include "game/gameplay_ui/loadout/LoadoutController.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ChoicePanel) {
    BASE(LayoutSizeController);
    FIELD(choiceTemplate);
    FIELD(loadout);
}

REFLECT(PencilChoicePanel) { BASE(ChoicePanel); }

REFLECT(ToolChoicePanel) {
    BASE(ChoicePanel);
    FIELD(filterPanel);
}

void ChoicePanel::OnCreate() {
    if (!VORK2ResourceManager::Instance()) return object.SetActive(false);
    // Links the bar back to this panel; without it Loadout::Equip logs an error and does nothing.
    if (loadout) loadout->loadoutConnection = this;
    PlayerData::Instance().StartDefaultLogin();
}

void ChoicePanel::Refresh() {
    PlayerData::Instance().playerDataLoaded.OnceTrue(this, [this] {
        if (!choiceTemplate || !layout) return;
        SetupChoices();
        // The controller counts reports, so each panel may make only one. If no controller is set
        // yet, the flag stays false and a later Refresh can still report.
        if (reportedComplete || !loadoutController) return;
        reportedComplete = true;
        loadoutController->SetupComplete();
    });
}

// The choice is listed and given its parent before its object is activated. An instance without a
// T is destroyed, so no stray object stays in the layout.
template <class T>
Ref<T> ChoicePanel::SetupChoice() {
    auto made = choiceTemplate->Instantiate(&layout->object);
    auto choice = made->GetComponent<T>();
    if (!choice) {
        made->Destroy();
        return nullptr;
    }
    choices.push_back(choice);
    choice->SetParent(this);
    made->SetActive(true);
    return choice;
}

int ChoicePanel::Count() {
    // References that have become null are dropped first, so the count covers only living choices.
    std::erase(choices, nullptr);
    return int(choices.size());
}

void ChoicePanel::Select(Ref<Choice> tapped) {
    UnSelect();
    if (!tapped->CanSelect()) return;
    // Set before Equip, which takes the choice from here. If a slot is selected too, both
    // selections are cleared again by the time Equip returns.
    currentSelection = tapped;
    tapped->Select(true);
    if (loadout) loadout->Equip();
}

void ChoicePanel::UnSelect() {
    if (currentSelection) currentSelection->Select(false);
    currentSelection = nullptr;
}

void ChoicePanel::EquipCurrent() {
    // The change of the flag reaches EquipChanged through the subscription made in SetParent.
    if (currentSelection) currentSelection->equipped = true;
}

void ChoicePanel::EquipChanged() {
    equipped = std::ranges::any_of(choices, [](auto& choice) { return choice && choice->equipped.Get(); });
}

void ChoicePanel::Recommend(const std::string& name) {
    for (auto& choice : choices) choice->Recommend(name);
}

// The packed ones last: two drawings of one tool share a state.
void ChoicePanel::SaveToPlayer() {
    // Take two drawings of an owned tool, one packed: the first pass stores Has for the loose one,
    // the second InLoadout for the packed one. The other way round, Has would remain.
    for (bool packed : {false, true})
        for (auto& choice : choices)
            if (choice && choice->equipped.Get() == packed) choice->SaveToPlayer();
}

void PencilChoicePanel::SetupChoices() {
    auto looks = VORK2ResourceManager::Instance();
    if (!looks) return;
    for (const Pencil& pencil : looks->pencils) {
        // The cast holds because this panel fills choices only through SetupChoice<PencilChoice>.
        auto offersIt = [&](auto& choice) { return static_cast<PencilChoice&>(*choice).type == pencil.type; };
        if (PlayerData::Instance().HasPencil(pencil.type) == LoadoutState::None ||
            std::ranges::any_of(choices, offersIt))
            continue;
        if (auto choice = SetupChoice<PencilChoice>()) choice->SetType(pencil.type);
    }
}

void ToolChoicePanel::OnCreate() {
    ChoicePanel::OnCreate();
    Refresh();
}

void ToolChoicePanel::OnStart() {
    if (filterPanel) {
        filterPanel->SetParent(this);
        filterPanel->SetupFilterPanel(Constants::GetSketchbookDrawingTypes(BlueprintType::Tool));
        filterPanel->SetText("Dialogs/Loadout_FilterText");
    }
    CalculateGridSize();
}

void ToolChoicePanel::SetupChoices() {
    for (auto& drawing : PlayerData::Instance().GetSketchbookDrawings(BlueprintType::Tool)) {
        // Drawings that already have a choice are skipped, so a repeated Refresh adds only new
        // ones.
        if (std::ranges::any_of(tools, [&](auto& tool) { return tool->drawing->Equals(drawing.get()); }))
            continue;
        auto choice = SetupChoice<ToolChoice>();
        // Every choice comes from the same template, so after one failure the remaining drawings
        // are not tried.
        if (!choice) return;
        tools.push_back(choice);
        choice->SetDrawing(drawing);
        Updated(*choice);
    }
}

void ToolChoicePanel::Updated(const ToolChoice& choice) {
    if (filterPanel) filterPanel->UpdateFilterItems(choice.drawing->GetSketchbookDrawingType(), true);
}

void ToolChoicePanel::FilterChanged(bool on, SketchbookDrawingType type) {
    for (auto& tool : tools)
        if (tool->drawing->GetSketchbookDrawingType() == type) tool->object.SetActive(on);
}

void ToolChoicePanel::FilterSetupComplete() {
    // Choices may have been made before the filter was ready, so their types are announced again.
    for (auto& tool : tools) Updated(*tool);
}
