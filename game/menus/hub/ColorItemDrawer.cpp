/*
 * Lets the player pick a thing in the hub and then a colour for it. ColorItemDrawer makes an entry
 * for each type that the edit controller offers. A tap on one hides the list and opens a single
 * ColorDrawer, which is made at the first tap and used again later. At the end of that frame the
 * controller gets the type and enters its ColorItem mode; Clear takes both back.
 */
#include "game/menus/hub/ColorItemDrawer.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "game/drawing/ColorPicker.h"
#include "game/foundation/Constants.h"
#include "game/menus/MakePart.h"
#include "game/menus/hub/HubEditController.h"

REFLECT(ColorItemEntry) {
    FIELD(icon);
    FIELD(label);
    FIELD(button);
}

REFLECT(ColorDrawer) {
    BASE(ColorPaletteController);
    FIELD(instructions);
}

REFLECT(ColorItemDrawer) {
    BASE(TabbedHideableUI);
    FIELD(title);
    FIELD(instructions);
    FIELD(grid);
    FIELD(colorItemEntryPrefab);
    FIELD(colorDrawerPrefab);
    OPERATION(OnCancel);
}

void ColorItemEntry::SetType(ColorItemType newType) {
    type = newType;
    object.name = "ColorItemEntry" + ToText(type);
    // Looked up before the test below, since an entry without any button cannot be used and
    // switches itself off, just like one of type None.
    if (!button) button = object.GetComponentInChildren<Button>();
    if (type == ColorItemType::None || !button) return object.SetActive(false);
    if (icon) icon->sprite = Constants::GetSprite(type);
    if (label) label->term = "HubEdit/ColorItem_" + ToText(type);
}

// Call it after SetType, which finds the button if none was assigned. Without a button nothing is
// subscribed.
void ColorItemEntry::SetOnClick(std::function<void(ColorItemEntry&)> action) {
    if (button) button->clicked.Subscribe(this, [this, action] { action(*this); });
}

void ColorDrawer::OnStart() {
    Initialize();
    if (instructions) instructions->term = "ColorDrawer/Instruction";
}

void ColorDrawer::Show() {
    ShowCancelButton();
    object.SetActive(true);
}

void ColorDrawer::Hide() {
    HideCancelButton();
    HideConfirmButton();
    object.SetActive(false);
}

void ColorDrawer::ShowPaletteOf(PalloColor color) {
    SelectColor(color);
    if (picker) SelectColorPalette(picker->PaletteType(), true);
}

void ColorItemDrawer::OnStart() {
    TabbedHideableUI::OnStart();
    for (auto type : HubEditController::Instance()->GetColorItemTypes()) AddColorItem(type);
    if (title) title->term = "Decorations/ColorItemTitle";
    if (instructions) instructions->term = "Decorations/ColorItemTitle_Description";
    Show();
}

void ColorItemDrawer::Show() {
    ShowCancelButton();
    TabbedHideableUI::Show();
}

void ColorItemDrawer::Hide() {
    HideCancelButton();
    TabbedHideableUI::Hide();
}

void ColorItemDrawer::HideAll() {
    Hide();
    if (colorDrawer) colorDrawer->Hide();
}

void ColorItemDrawer::OnCancel() {
    // Noted before Clear, which changes the mode and the item. Cancelling while the list is away
    // brings it back; cancelling while it is up puts it away.
    bool wasHiding = Hiding();
    Clear();
    if (wasHiding)
        Show();
    else
        Hide();
}

// The mode comes first: in any other one the picker's colours are not tried on.
void ColorItemDrawer::Clear() {
    auto editor = HubEditController::Instance();
    editor->ChangeEditMode(HubEditMode::Edit);
    editor->SetColorItem(colorDrawer, ColorItemType::None);
}

void ColorItemDrawer::AddColorItem(ColorItemType type) {
    if (type == ColorItemType::None) return;
    auto entry = MakePart<ColorItemEntry>(colorItemEntryPrefab, grid->object);
    // An entry that could not be made is left out, and the rest of the list still fills.
    if (!entry) return;
    entry->SetType(type);
    entry->SetOnClick([this](ColorItemEntry& chosen) { OpenColorDrawer(chosen); });
}

void ColorItemDrawer::OpenColorDrawer(ColorItemEntry& entry) {
    auto editor = HubEditController::Instance();
    // Made beside the list, under the same parent and not below it, so that it does not go away
    // together with the list.
    if (!colorDrawer) colorDrawer = MakePart<ColorDrawer>(colorDrawerPrefab, *object.Parent());
    if (!colorDrawer) return;
    Hide();
    colorDrawer->Show();
    colorDrawer->picker->SetColorPickerInterface(*editor, editor);

    // A new picker takes a colour by itself as it starts, which is not the player's choice.
    EveryFrameEnd().Once(this, [this, editor, type = entry.Type()] {
        // The mode may have changed before the frame ended, and then the tap comes to nothing.
        if (editor->CurrentEditMode() != HubEditMode::Edit) return;
        // The opposite order to Clear: the item is set while the mode is still Edit, so the
        // picker's colours are tried on only once the right item is in place.
        editor->SetColorItem(colorDrawer, type);
        editor->ChangeEditMode(HubEditMode::ColorItem);
    });
}
