/*
 * Holds what pencil and tool choices share: the recommended, equipped and selected flags, and what
 * follows from them. A tap goes to the parent panel while the choice is free, or empties its slot
 * once it is equipped. A change of equipped redraws the marks and also tells the panel. On saving,
 * the flag becomes a LoadoutState, stored under the pencil type or under the tool type of the
 * drawing.
 */
#include "game/gameplay_ui/loadout/Choice.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/PalloColors.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/gameplay_ui/loadout/ChoicePanel.h"
#include "game/gameplay_ui/loadout/LoadoutSlot.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(Choice) {
    FIELD(button);
    FIELD(icon);
    FIELD(background);
    FIELD(outline);
    FIELD(text);
    FIELD(equippedCancel);
    FIELD(detailsIcon);
    FIELD(recommendedSprite);
    FIELD(equippedSprite);
}

REFLECT(PencilChoice) { BASE(Choice); }
REFLECT(ToolChoice) { BASE(Choice); }

void Choice::OnStart() {
    recommended.Merge(equipped).Subscribe(this, [this] { ShowMarks(); });
}

void Choice::SetParent(Ref<ChoicePanel> panel) {
    parent = panel;
    if (!panel) return;
    if (button) button->clicked.Subscribe(this, [this] { OnClick(); });
    equipped.Subscribe(panel, [panel] { panel->EquipChanged(); });
}

// The parent is used without a test because clicks are subscribed only in SetParent, after a null
// panel has been turned away.
void Choice::OnClick() {
    if (CanSelect())
        parent->Select(this);
    else if (loadoutSlot)
        loadoutSlot->SetItem(nullptr);
}

void Choice::Select(bool wanted) {
    // An equipped choice cannot be selected, so asking for it leaves the flag false and the
    // background white.
    selected = wanted && CanSelect();
    if (background) background->color = selected.Get() ? PalloColors::GetSelectedColor() : Color::White;
}

void Choice::ShowMarks() {
    if (equippedCancel) equippedCancel->SetActive(equipped.Get());
    if (!detailsIcon) return;
    // Being equipped outranks being recommended when both hold, and with neither the icon is
    // disabled.
    detailsIcon->sprite = equipped.Get() ? equippedSprite : recommendedSprite;
    detailsIcon->SetEnabled(equipped.Get() || recommended.Get());
}

std::shared_ptr<Sprite> Choice::GetSprite() const { return icon ? icon->Shown() : nullptr; }
std::shared_ptr<Sprite> Choice::GetOutlineSprite() const { return outline ? outline->Shown() : nullptr; }
std::string Choice::GetName() const { return text ? std::string(text->text) : ""; }

// Leaving something out never loses it: InLoadout falls back to Has, while None stays None. An
// equipped choice is stored as InLoadout whatever its state was before.
LoadoutState Choice::StateToSave(LoadoutState before) const {
    if (equipped.Get()) return LoadoutState::InLoadout;
    return before > LoadoutState::None ? LoadoutState::Has : LoadoutState::None;
}

void PencilChoice::SetType(PencilType pencil) {
    type = pencil;
    object.name = "PencilChoice_" + ToText(type);
    if (text) text->term = Enumerations::TermOf(type);
    if (auto looks = VORK2ResourceManager::Instance(); looks && icon)
        icon->sprite = looks->GetPencil(type).image;
}

void PencilChoice::Recommend(const std::string& name) { recommended = ToText(type) == name; }

void PencilChoice::SaveToPlayer() {
    if (!PlayerData::Exists()) return;
    auto& player = PlayerData::Instance();
    player.HasPencil(type, StateToSave(player.HasPencil(type)));
}

void ToolChoice::SetDrawing(std::shared_ptr<DrawingData> tool) {
    drawing = std::move(tool);
    object.SetActive(drawing != nullptr);
    if (!drawing) return;
    object.name = "ToolChoice_" + ToText(drawing->type);
    // The function reads the drawing member each time it is called, so the words follow whichever
    // drawing the choice holds then.
    if (text) text->SetWords([this] { return drawing->ShownName(); });
    // Applies a name that Recommend received while there was no drawing to compare it with.
    Recommend(recommendedName);
    Refresh();
}

void ToolChoice::Refresh() {
    if (icon && drawing) drawing->SetSprite(icon);
}

void ToolChoice::Recommend(const std::string& name) {
    // Kept even without a drawing, so that SetDrawing can make the comparison later.
    recommendedName = name;
    if (drawing) recommended = ToText(Constants::GetToolType(drawing->type)) == name;
}

void ToolChoice::SaveToPlayer() {
    if (!PlayerData::Exists() || !drawing) return;
    auto& player = PlayerData::Instance();
    ToolType tool = Constants::GetToolType(drawing->type);
    player.HasTool(tool, StateToSave(player.HasTool(tool)));
}
