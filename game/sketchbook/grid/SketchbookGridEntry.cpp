/*
 * Ties the selected flag of a grid cell to its marker image and compares cells by object name.
 */
#include "game/sketchbook/grid/SketchbookGridEntry.h"

#include "engine/core/Unicode.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(SketchbookGridEntry) {
    BASE(LongPressEventTrigger);
    FIELD(title);
    FIELD(selectedImage);
}

void SketchbookGridEntry::OnCreate() {
    selected.Subscribe(this, [this](bool select) { OnSelect(select); });
    // With long presses off, a slow tap still counts as a click.
    longPressEnabled = false;
}

void SketchbookGridEntry::SetGridPage(Ref<SketchbookGridPage> page) {
    gridPage = page;
    SetTitle();
}

// Derived entries that want a title must show it after SetGridPage.
void SketchbookGridEntry::SetTitle() { SetShown(title, false); }
void SketchbookGridEntry::OnSelect(bool select) { SetShown(selectedImage, select); }

bool SketchbookGridEntry::Equals(Ref<SketchbookGridEntry> other) const {
    return other && object.name == other->object.name;
}

int SketchbookGridEntry::CompareTo(Ref<SketchbookGridEntry> other) const {
    // A missing or unnamed entry sorts before this one.
    if (!other || other->object.name.empty()) return 1;
    return CompareNames(object.name, other->object.name);
}
