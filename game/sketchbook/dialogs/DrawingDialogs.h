#pragma once

#include <string>
#include <vector>

#include "engine/core/Object.h"
#include "game/foundation/DrawingTypes.h"
#include "game/foundation/SketchbookTypes.h"

class BlueprintGridEntry;

ENUM(ConfirmButtonType, Yes, No)

// What kind of drawing an empty slot gets.
namespace SelectDrawingTypeDialog {
void Show(Ref<BlueprintGridEntry> entry, bool includeCancel);  // asks nothing: the slot's page decides
// Lets the player choose; the last comes first.
void ShowDrawingActionDialog(std::vector<SketchbookDrawingType> types, Ref<BlueprintGridEntry> entry,
                             bool includeCancel);
void OnClick(SketchbookDrawingType type, Ref<BlueprintGridEntry> entry, bool includeCancel);
void OnClickDefault(Ref<BlueprintGridEntry> entry, bool includeCancel);
std::string GetLocalizedTypeName(SketchbookDrawingType type);  // None reads as cancelling
}  // namespace SelectDrawingTypeDialog

// What to do with a drawing, asked in a dialog of its own.
namespace DrawingActionDialog {
std::vector<DrawingActionType> Actions(bool includeCancel);
void Show(Ref<BlueprintGridEntry> entry, bool includeCancel);
void OnClick(DrawingActionType type, Ref<BlueprintGridEntry> entry);
void OnClickDefault(Ref<BlueprintGridEntry> entry, bool includeCancel);
}  // namespace DrawingActionDialog

// Asks before a drawing is deleted, or says that it cannot be.
namespace DrawingDeleteConfirmDialog {
void Show(Ref<BlueprintGridEntry> entry);
void OnClick(ConfirmButtonType type, Ref<BlueprintGridEntry> entry);
}  // namespace DrawingDeleteConfirmDialog
