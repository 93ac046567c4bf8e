/*
 * Fills and runs the row of action buttons belonging to one drawing. RefreshInfo ties each button
 * to an action and to the slot it was given, so it has to run before the row is useful and again
 * when the drawing changes. A click closes the row first and then goes to the slot, to the delete
 * question, to the sharer, or to DrawingActionDialog for the rest.
 */
#include "game/sketchbook/dialogs/BlueprintDrawingActionsDialog.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/menus/widgets/ButtonWithText.h"
#include "game/playerdata/DrawingData.h"
#include "game/services/DrawingSharer.h"
#include "game/sketchbook/dialogs/DrawingDialogs.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"

REFLECT(BlueprintDrawingActionsDialog) {
    FIELD(buttons);
    FIELD(DrawingSharerTemplate);
}

void BlueprintDrawingActionsDialog::RefreshInfo(Ref<BlueprintGridEntry> entry, bool includeCancel) {
    auto actions = DrawingActionDialog::Actions(includeCancel);
    // Buttons and actions are matched by position, and the shorter list sets the limit.
    for (size_t i = 0; i < std::min(actions.size(), buttons.size()); i++) {
        DrawingActionType action = actions[i];
        auto icon = Constants::GetSprite(action);
        if (!icon) continue;
        bool disabled = entry->DisableButton(action);
        if (auto look = buttons[i]->GetComponent<ButtonWithText>()) {
            look->SetIcon(icon);
            look->SetBgColor(disabled ? PalloColors::Gray
                                      : Constants::GetDrawingActionBackgroundColor(action));
        }
        buttons[i]->interactable = !disabled;
        // RefreshInfo runs many times on the same buttons. Without this, one click would also run
        // the actions bound earlier.
        buttons[i]->clicked.RemoveListeners();
        buttons[i]->clicked.AddListener(this, [this, action, entry](auto&) { OnClick(action, entry); });
    }
}

void BlueprintDrawingActionsDialog::Show(bool instantShow) {
    isShown = true;
    GetComponent<AnimatedElement>()->Show(instantShow);
}

void BlueprintDrawingActionsDialog::Hide(bool instantHide) {
    isShown = false;
    GetComponent<AnimatedElement>()->Hide(instantHide);
}

void BlueprintDrawingActionsDialog::OnClick(DrawingActionType type, Ref<BlueprintGridEntry> entry) {
    Hide(false);
    switch (type) {
        case DrawingActionType::Select: return entry->SelectDrawing();
        case DrawingActionType::Delete: return DrawingDeleteConfirmDialog::Show(entry);
        case DrawingActionType::Share:
            return DrawingSharerTemplate->Instantiate()->GetComponent<DrawingSharer>()->ShareDrawing(
                entry->drawing->type, entry->drawing);
        // The actions without a case here behave as they do in the separate dialog.
        default: return DrawingActionDialog::OnClick(type, entry);
    }
}

void BlueprintDrawingActionsDialog::OnClickDefault(Ref<BlueprintGridEntry> entry, bool includeCancel) {
    // Where cancelling is not offered, the default does nothing.
    if (includeCancel) OnClick(DrawingActionType::Edit, entry);
}

void BlueprintDrawingActionsDialog::OnClickCancel(bool includeCancel) {
    if (includeCancel) Hide(false);
}
