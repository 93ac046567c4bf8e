// The drawings in the book: how they get there, and what the player does with the focused one.

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/dialogs/DrawingDialogs.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"
#include "game/sketchbook/spreads/SketchbookSpreadBlueprint.h"
#include "game/sketchbook/spreads/SketchbookTab.h"

// Callers test the result before use, because it is null whenever the book has no sketches spread.
Ref<BlueprintSketchbookGridPage> SketchbookMenu::PageOf(SketchbookDrawingType type) const {
    auto sketches = SketchesSpread();
    return sketches ? sketches->GetSketchbookPage(type) : nullptr;
}

Ref<BlueprintSketchbookGridPage> SketchbookMenu::CurrentPage() const {
    auto sketches = SketchesSpread();
    return sketches ? PageOf(sketches->currentSketchDrawingType) : nullptr;
}

void SketchbookMenu::ShowSketches(SketchbookDrawingType type) {
    if (auto sketches = SketchesSpread()) sketches->SetupPageBySketchDrawingType(type);
    // The whole list is set on each call, so the tab selected before loses its mark without anyone
    // remembering which it was. This happens even when there is no spread to turn.
    for (auto& tab : uibSketchTabs) tab->SetSelected(tab->sketchDrawingType == type);
}

Ref<BlueprintGridEntry> SketchbookMenu::GetBlueprintGridEntry(SketchbookDrawingType type) const {
    auto page = PageOf(type);
    return page ? page->GetFirstDefaultGridEntry() : nullptr;
}

// Or else none, and the log says why.
static Ref<SketchbookMenu> BookThatTakes(SketchbookDrawingType type, const char* operation) {
    // The type is checked before the instance, so a type without a blueprint is reported whether
    // or not a book exists. AddNewDrawing and AddDrawing both come through here and need only test
    // the result.
    if (Constants::GetBlueprintType(type) == BlueprintType::None) {
        ChannelLogger::LogChannel("drawing", LogSeverity::Error,
                                  "SketchbookMenu:{1}: Constants.GetBlueprintType is not set up for {0}",
                                  type, operation);
        return {};
    }
    if (!SketchbookMenu::Instance())
        ChannelLogger::LogChannel("drawing", LogSeverity::Error,
                                  "SketchbookMenu:{0}: called with no instance", operation);
    return SketchbookMenu::Instance();
}

// True means that a slot was found and will report back, not that anything has been drawn yet. On
// false the callback is neither kept nor called.
bool SketchbookMenu::AddNewDrawing(SketchbookDrawingType type, bool allowCancel, bool addToLoadout,
                                   DrawingCompleted drawingCompleteAction) {
    auto book = BookThatTakes(type, "AddNewDrawing");
    auto entry = book ? book->GetBlueprintGridEntry(type) : nullptr;
    if (!entry) return false;

    // Several may ask for the same one, such as the first hero: it is drawn once, and all of them are told.
    auto earlier = std::exchange(entry->drawingCompletedCallback, {});
    // Each new request wraps the ones before it. After requests A, B and C the slot holds one
    // function that calls A, then B, then C.
    entry->drawingCompletedCallback = [earlier, drawingCompleteAction](auto& drawing) {
        if (earlier) earlier(drawing);
        if (drawingCompleteAction) drawingCompleteAction(drawing);
    };
    // The drawing mode is already open on this slot, so joining the callbacks is enough. Going on
    // would open it a second time over the drawing in progress.
    if (SketchbookController::Visible() && book->activeGridEntry == entry) return true;

    book->ShowSketches(type);
    book->TabToPage(Constants::GetBlueprintType(type));
    ShowPauseMenu(false, true);
    // The record needs its type first, because OpenDrawingMode hands the slot over to the drawing
    // mode.
    entry->SetDrawingType(Constants::GetDrawingType(type));
    entry->OpenDrawingMode(allowCancel, addToLoadout);
    return true;
}

// The drawing must not be null: its type is read before anything is checked, and that type decides
// the page.
bool SketchbookMenu::AddDrawing(std::shared_ptr<DrawingData> drawing) {
    auto type = drawing->GetSketchbookDrawingType();
    auto book = BookThatTakes(type, "AddDrawing");
    auto page = book ? book->PageOf(type) : nullptr;
    if (!page) return false;
    page->SetupGridElement(drawing);
    book->ShowSketches(type);
    book->TabToPage(Constants::GetBlueprintType(type));
    return true;
}

void SketchbookMenu::RefreshDrawing(std::shared_ptr<DrawingData> drawing) {
    if (auto page = PageOf(drawing->GetSketchbookDrawingType())) page->RefreshDrawing(drawing);
}

// Goes to the slot last opened for drawing, which need not be the focused one. SetDrawing ignores
// a null record.
void SketchbookMenu::RefreshSketchbook(std::shared_ptr<DrawingData> drawing) {
    if (activeGridEntry) activeGridEntry->SetDrawing(std::move(drawing));
}

void SketchbookMenu::OpenDrawingMode(Ref<BlueprintGridEntry> entry, bool allowCancel, bool addToLoadout) {
    auto drawingMode = SketchbookController::Instance();
    if (!drawingMode)
        return ChannelLogger::LogChannel(
            "info", LogSeverity::Error,
            "OpenDrawingMode SketchbookController is null, this is an issue, normally indicates "
            "GameScreen.SketchbookCanvas was turned off in scene, and hasn't initialized id:31229");
    // AddNewDrawing compares with this slot to see whether it is being drawn already, and
    // RefreshSketchbook delivers to it.
    activeGridEntry = entry;
    drawingMode->Show(allowCancel);
    drawingMode->SetDrawingData(entry, allowCancel, addToLoadout);
}

// Only the book's own references are dropped here. The slot removes the record itself, and calls
// this from DeleteThis and ResetToDefault.
void SketchbookMenu::Delete(Ref<BlueprintGridEntry> entry) {
    activeGridEntry = nullptr;
    // Goes through Focus instead of just clearing the field, so that the buttons and the name
    // follow.
    if (focusedGridEntry == entry) Focus({});
}

// The focus.

void SketchbookMenu::SelectedSketch(Ref<BlueprintGridEntry> entry) {
    // Must come before the other checks: in copy mode an empty slot is a valid destination, and
    // the focus has to stay on the source that ConfirmedPasteSketch reads.
    if (isCopyMode) return PasteOnto(entry);
    if (entry->defaultEntry) return;
    Focus(entry);
    entry->SelectDrawing();  // at once: the book may be closed at another page
}

// Takes an empty reference for no focus. Giving it the slot that is focused already is useful too,
// since the buttons are then worked out again.
void SketchbookMenu::Focus(Ref<BlueprintGridEntry> entry) {
    if (focusedGridEntry) focusedGridEntry->OnFocused(false);
    focusedGridEntry = entry;
    if (entry) entry->OnFocused(true);
    SetShown(editSketchButton, entry && entry->CanWeEditThis());
    SetShown(eraseSketchButton, entry && entry->CanWeDeleteThis());
    // A RararadiPro drawing gets no copy button, and CanWeDeleteThis denies it the erase button as
    // well.
    SetShown(copySketchButton, entry && entry->drawing->type != DrawingType::RararadiPro);
    if (focusedName)
        focusedName->SetWords([this] {
            // Looks up the focused slot when the words are asked for, instead of holding on to the
            // entry given above.
            return focusedGridEntry ? focusedGridEntry->drawing->ShownName()
                                    : Localization::Get("Sketches/NothingFocused");
        });
}

// The picture may come later than the focus.
void SketchbookMenu::OnLateFrame() {
    if (!focusedPicture || !isSketchbookActive()) return;
    // Cheap to call on each frame, because LoadPicture returns at once when no picture is wanted.
    if (focusedGridEntry) focusedGridEntry->LoadPicture();
    auto picture = focusedGridEntry ? focusedGridEntry->drawing->sprite.Get() : noPicture;
    focusedPicture->sprite = picture;
    SetShown(focusedPicture, picture != nullptr);
}

void SketchbookMenu::OnClickEditSketchButton() {
    if (focusedGridEntry) focusedGridEntry->OpenDrawingTypeMenu(true);
}

void SketchbookMenu::OnClickDeleteSketchButton() {
    // Copy mode ends even if the focused drawing turns out not to be deletable.
    SetCopyMode(false);
    if (focusedGridEntry && focusedGridEntry->CanWeDeleteThis())
        DrawingDeleteConfirmDialog::Show(focusedGridEntry);
}

void SketchbookMenu::OnClickSketchButton(Ref<SketchTabs> clickedTab) {
    if (!clickedTab || activeSpread != Ref<SketchbookSpread>(SketchesSpread())) return;
    // Comes before the page is turned, because SetCopyMode deselects the entries of the page that
    // is current at that moment.
    SetCopyMode(false);
    ShowSketches(clickedTab->sketchDrawingType);
}

void SketchbookMenu::NextScroll() {
    if (auto page = CurrentPage()) page->ScrollPageTo(1);
}

void SketchbookMenu::PreviousScroll() {
    if (auto page = CurrentPage()) page->ScrollPageTo(-1);
}

// Copying.

void SketchbookMenu::OnClickCopySketchButton() { SetCopyMode(!isCopyMode && focusedGridEntry); }

void SketchbookMenu::SetCopyMode(bool on) {
    // Lets callers switch copy mode off without asking whether it is on.
    if (isCopyMode == on) return;
    isCopyMode = on;
    SetShown(copySketchButtonNormal, !on);
    SetShown(copySketchButtonCopy, on);
    if (auto page = CurrentPage(); page && !on) page->DeselectEntries();
}

// A slot that refuses the paste leaves copy mode on, so the player can pick another. An empty slot
// is filled without a question; a filled one is replaced only after a yes.
void SketchbookMenu::PasteOnto(Ref<BlueprintGridEntry> entry) {
    if (!entry->IsOverwriteable()) return;
    if (!entry->setup) return ConfirmedPasteSketch(entry);
    // The answer comes later, so both references are tested again when it does.
    auto paste = [self = Ref<SketchbookMenu>(this), entry] {
        if (self && entry) self->ConfirmedPasteSketch(entry);
    };
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowConfirmDialog(
            Localization::Get("Dialogs/ConfirmMenu_Message_Replace"), paste, [] {}, false);
}

// Not yet the player's.
static std::shared_ptr<DrawingData> CopyAs(const DrawingData& original, DrawingType type) {
    // The type is set before the name is sought, since the whole copy is handed over for that.
    auto copy = DrawingData::CopyCatalogDrawing(original);
    copy->type = type;
    copy->name = PlayerData::Instance().GetUniqueSketchbookDrawingName(*copy);
    return copy;
}

void SketchbookMenu::ConfirmedPasteSketch(Ref<BlueprintGridEntry> entryDest) {
    SetCopyMode(false);
    auto page = CurrentPage();
    // Checked here and not only when copying began, because the focus may have gone while the
    // question was open.
    if (!focusedGridEntry || !page) return;
    const DrawingData& original = *focusedGridEntry->drawing;
    page->CopyDrawing(entryDest, CopyAs(original, original.type));
    Focus(focusedGridEntry);  // it is no longer the only one, and may be deleted
}

// None keeps the drawing's own type. With another type the copy is turned into that type and goes
// to that type's page, and no destination slot is named.
void SketchbookMenu::CopyDrawingTo(Ref<BlueprintGridEntry> entry, SketchbookDrawingType type) {
    if (type == SketchbookDrawingType::None) type = entry->drawing->GetSketchbookDrawingType();
    if (auto page = PageOf(type)) page->CopyDrawing(CopyAs(*entry->drawing, Constants::GetDrawingType(type)));
}
