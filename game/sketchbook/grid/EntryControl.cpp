/*
 * Shows a marker when selection arrives by a move, and turns a confirm into the onClick that a tap
 * raises, if the entry is enabled.
 */
#include "game/sketchbook/grid/EntryControl.h"

#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/SketchbookGridEntry.h"

REFLECT(EntryControl) {
    BASE(Control);
    FIELD(onSelectImage);
}

void EntryControl::OnSelect(bool byMove) { SetShown(onSelectImage, byMove); }

void EntryControl::OnDeselect() { SetShown(onSelectImage, false); }

void EntryControl::OnConfirm() {
    auto entry = GetComponent<SketchbookGridEntry>();
    if (CanInteract() && entry->IsEnabled()) entry->onClick.Raise();
}
