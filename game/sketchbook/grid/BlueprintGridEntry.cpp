/*
 * Runs one slot of the book, which is either empty or holds a drawing. SetDrawing fills it and
 * ResetToDefault empties it; both switch defaultEntry and setup together, and the titles, marks
 * and menus go by these two flags. Pictures are loaded in two steps: Refresh only notes that one
 * is wanted, and LoadPicture gets it when asked later. Clicks go to the book or open the drawing
 * mode, and those waiting for a finished drawing are told through a callback that runs once.
 */
#include "game/sketchbook/grid/BlueprintGridEntry.h"

#include "engine/animation/Tween.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawnPicture.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/dialogs/BlueprintDrawingActionsDialog.h"
#include "game/sketchbook/dialogs/DrawingDialogs.h"
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"
#include "game/sketchbook/grid/EntryControl.h"

REFLECT(BlueprintGridEntry) {
    BASE(SketchbookGridEntry);
    FIELD(face);
    FIELD(card);
    FIELD(mainImage);
    FIELD(enhancement);
    FIELD(toolIcon);
    FIELD(highlightedImage);
    FIELD(notificationImage);
    FIELD(mouseOverImage);
    FIELD(enhancementParent);
    FIELD(newEntry);
    FIELD(newOption);
    FIELD(defaultImage);
    FIELD(selectedColor);
    FIELD(deselectedColor);
    FIELD(drawingDialogTemplate);
    OPERATION(OpenDrawingActionMenu);
}

static Ref<SketchbookMenu> BookOrComplaint(const char* deed) {
    if (!SketchbookMenu::Instance())
        ChannelLogger::LogChannel("info", LogSeverity::Error, "Sketchbook is not setup can't {0}", deed);
    return SketchbookMenu::Instance();
}

// The slot starts with a blank record and gets a new blank one when emptied, so the methods here
// use the drawing without testing for null.
BlueprintGridEntry::BlueprintGridEntry() : drawing(std::make_shared<DrawingData>()) {}

void BlueprintGridEntry::OnCreate() {
    SketchbookGridEntry::OnCreate();
    // A long press does the same as a click.
    onClick.Merge(onLongPress).Subscribe(this, [this] { CheckForDrawingActionMenu(); });
    PlayerData::Instance().drawingUpdated.Subscribe(this, [this](auto& updated) {
        bool isOfItsPage = setup && GetGridPageSketchbookDrawingType() != SketchbookDrawingType::None;
        // Records are compared by pointer, so only a slot that holds this very record reacts.
        // SetupDrawing then also tells those who wait for the drawing.
        if (isOfItsPage && updated == drawing) SetupDrawing(updated);
    });
    SetShown(newOption, false);
    // A slot that was given its drawing before this point keeps it.
    if (!setup) ShowEmptySlot();
}

Ref<BlueprintSketchbookGridPage> BlueprintGridEntry::BlueprintPage() const {
    // Null for a slot without a page, and also for one that lies on another kind of page.
    return dynamic_cast<BlueprintSketchbookGridPage*>(gridPage.Get());
}

SketchbookDrawingType BlueprintGridEntry::GetGridPageSketchbookDrawingType() const {
    return gridPage ? gridPage->sketchDrawingType : SketchbookDrawingType::None;
}

BlueprintType BlueprintGridEntry::GetBlueprintType() const {
    return gridPage ? gridPage->type : BlueprintType::None;
}

// Of the blueprints that the player has, those that belong on this slot's page.
std::vector<SketchbookDrawingType> BlueprintGridEntry::GetGridPageSketchbookDrawingTypes() const {
    if (!gridPage) return {};
    auto types = CollectBlueprint::GetBlueprintsPlayerHas();
    std::erase_if(types, [&](auto type) { return Constants::GetBlueprintType(type) != gridPage->type; });
    return types;
}

// What it holds.

void BlueprintGridEntry::SetDrawing(std::shared_ptr<DrawingData> record) {
    if (!record) return;
    // Both flags change before the calls below: Refresh gives up on a default entry, and SetTitle
    // picks its words by setup.
    defaultEntry = false;
    setup = true;
    drawing = std::move(record);
    object.SetActive(true);
    SetToolIcon(drawing->GetSketchbookDrawingType());
    SetTitle();
    Refresh(false);
    if (gridPage) gridPage->CheckGridContent();
}

void BlueprintGridEntry::SetupDrawing(std::shared_ptr<DrawingData> record) {
    SetDrawing(record);
    if (gridPage) gridPage->Updated(this, false, 0);
    // Comes last, so that those waiting find the slot and its page up to date.
    DrawingCompleted(record, false);
}

void BlueprintGridEntry::SetDrawingType(DrawingType type) { drawing->type = type; }

void BlueprintGridEntry::DrawingCompleted(const std::shared_ptr<DrawingData>& record,
                                          bool forceRefreshSprite) {
    if (record) record->forceRefreshSprite = forceRefreshSprite;
    // The field is emptied before the call. The callback therefore runs once, and it may ask for
    // another drawing without that request being wiped afterwards.
    if (auto callback = std::exchange(drawingCompletedCallback, {})) callback(drawing);
}

void BlueprintGridEntry::DrawingCancelled() {
    // Those who were waiting are dropped without being told.
    drawingCompletedCallback = {};
    // An empty slot may have been given a type already by SetDrawingType, and a blank record
    // clears that. A filled slot keeps its drawing.
    if (defaultEntry) drawing = std::make_shared<DrawingData>();
}

void BlueprintGridEntry::AddEnhancement(EnhancementData* data, const ItemInstance* item) {
    // The drawing is touched only when both arguments are there, and an empty result counts as not
    // added. In these cases the icon is hidden.
    bool added = data && item && !drawing->AddEnhancement(item->ItemInstanceId).empty();
    ShowEnhancement(added ? data : nullptr);
}

void BlueprintGridEntry::ShowEnhancement(EnhancementData* data) {
    if (enhancement) enhancement->sprite = data ? data->GetSpriteFromResources() : nullptr;
    SetShown(enhancementParent, data != nullptr);
}

// What it shows.

void BlueprintGridEntry::ShowEmptySlot() {
    // Drops a load still pending, so that LoadPicture doesn't work on a slot that has been
    // emptied.
    wantsPicture = false;
    mainImage->sprite = defaultImage;
    SetShown(mainImage, defaultImage != nullptr);
    SetShown(newEntry, true);
    SetShown(card, false);
    SetShown(notificationImage, false);
    SetToolIcon(SketchbookDrawingType::None);
    ShowEnhancement(nullptr);
    SetTitle();
}

static const char* EmptySlotTerm(SketchbookDrawingType type) {
    switch (type) {
        case SketchbookDrawingType::Rararadi:
        case SketchbookDrawingType::RararadiPro: return "Drawing/DrawLabel_Rararadi";
        case SketchbookDrawingType::Pickaxe: return "Drawing/DrawLabel_Pickaxe";
        case SketchbookDrawingType::Sword: return "Drawing/DrawLabel_Sword";
        case SketchbookDrawingType::Wrench: return "Drawing/DrawLabel_Wrench";
        case SketchbookDrawingType::Axe: return "Drawing/DrawLabel_Axe";
        default: return "Drawing/DrawLabel_None";
    }
}

void BlueprintGridEntry::SetTitle() {
    if (!title) return;
    // The words are worked out when the text asks for them, from what the slot holds at that time.
    title->SetWords([this] {
        if (setup) return drawing->ShownName();
        return Format(Localization::Get(EmptySlotTerm(GetGridPageSketchbookDrawingType())),
                      GetBlueprintType());
    });
    // The title of an empty slot is drawn at 55 percent opacity.
    title->SetTint({1, 1, 1, setup ? 1 : 0.55f});
}

void BlueprintGridEntry::SetToolIcon(SketchbookDrawingType type) {
    bool isTool = Constants::GetBlueprintType(type) == BlueprintType::Tool;
    if (isTool && toolIcon) toolIcon->sprite = Constants::GetSprite(type);
    SetShown(toolIcon, isTool);
}

void BlueprintGridEntry::Refresh(bool forceRefresh) {
    if (defaultEntry) return;
    SetShown(newEntry, false);
    SetShown(card, true);
    ShowEnhancement(drawing->GetEnhancement().get());
    // Adds to the flag instead of setting it, so an earlier demand for a fresh picture isn't lost
    // when this call has none.
    drawing->forceRefreshSprite |= forceRefresh;
    mainImage->sprite = nullptr;
    // Forgetting the page makes RefreshNotification build the close-up again, even from the same
    // sprite.
    shownPage = nullptr;
    // Nothing is loaded here. A sprite already in memory is shown by the next call, and otherwise
    // LoadPicture has to be called.
    wantsPicture = !drawing->sprite.Get() || drawing->forceRefreshSprite;
    RefreshNotification();
    if (drawingDialog) drawingDialog->RefreshInfo(this, false);
}

void BlueprintGridEntry::SetInView(bool inView) {
    // Only the face is hidden; the slot's object stays active and keeps its place.
    SetShown(face, inView);
    if (auto keys = GetComponent<EntryControl>()) keys->SetEnabled(inView);
}

// True means that this call had a picture to get. The flag is cleared first, so further calls do
// nothing until Refresh wants a picture again.
bool BlueprintGridEntry::LoadPicture() {
    if (!wantsPicture) return false;
    wantsPicture = false;
    // What is on this device comes at once; only a picture that is missing here is fetched.
    if (drawing->forceRefreshSprite || !drawing->GetSprite()) drawing->SetSprite(mainImage);
    return true;
}

void BlueprintGridEntry::RefreshNotification() {
    if (defaultEntry) return;
    // The close-up is made only when the sprite differs from the one shown last, so repeated calls
    // cost little.
    if (auto page = drawing->sprite.Get(); page && page != shownPage) {
        shownPage = page;
        mainImage->sprite = DrawnPicture::CloseUp(page);
    }
    bool there = mainImage->sprite.Get() != nullptr;
    SetShown(mainImage, there);
    // Stands in for the picture: of the two images, one is shown and the other hidden.
    SetShown(notificationImage, !there);
}

void BlueprintGridEntry::OnSelect(bool select) {
    // An empty slot is never marked as selected.
    bool marked = select && !defaultEntry;
    if (selectedImage) selectedImage->color = marked ? selectedColor : deselectedColor;
    SetShown(selectedImage, marked);
}

void BlueprintGridEntry::OnFocused(bool focused) { SetShown(highlightedImage, focused); }
// Marks just those slots that PasteOnto would accept.
void BlueprintGridEntry::OnMouseOverCopyMode() { SetShown(mouseOverImage, IsOverwriteable()); }
void BlueprintGridEntry::OnMouseOutCopyMode() { SetShown(mouseOverImage, false); }

void BlueprintGridEntry::OnPointerExit(const PointerEvent& event) {
    SketchbookGridEntry::OnPointerExit(event);
    OnMouseOutCopyMode();
}

// What the player does with it.

void BlueprintGridEntry::CheckForDrawingActionMenu() {
    PlaySound(AudioReference::Confirmation);
    if (face) {
        // Starts a little smaller and springs back to full size within a quarter of a second.
        face->transform.SetLocalScale(Vector3::One * 0.9f);
        Tween::Scale(face, Vector3::One, 0.25f).Ease(Ease::OutBack).OfInterface();
    }
    auto book = SketchbookMenu::Instance();
    // In copy mode an empty slot goes to the book as well, because it may be where the copy
    // belongs. Outside it, an empty slot goes on to a new drawing.
    if (book && (setup || book->isCopyMode)) return book->SelectedSketch(this);
    DisableOtherDrawingActionPanel();
    OpenDrawingTypeMenu(true);
}

// An empty slot first takes its type from its page; a filled one has a type and is opened as it
// is.
void BlueprintGridEntry::OpenDrawingTypeMenu(bool allowCancel) {
    if (defaultEntry)
        SelectDrawingTypeDialog::Show(this, allowCancel);
    else
        OpenDrawingMode(allowCancel, false);
}

void BlueprintGridEntry::OpenDrawingMode(bool allowCancel, bool addToLoadout) {
    SelectDrawing();
    if (auto book = BookOrComplaint("create a new drawing"))
        book->OpenDrawingMode(this, allowCancel, addToLoadout);
}

void BlueprintGridEntry::OpenDrawingActionMenu() {
    // The row of actions is made on first use and kept, so later calls only fill it again.
    if (!drawingDialog && drawingDialogTemplate)
        drawingDialog =
            ComponentOrDestroy<BlueprintDrawingActionsDialog>(drawingDialogTemplate->Instantiate(&object));
    if (!drawingDialog) return;
    // A second call closes the row, so one button can serve for both.
    if (drawingDialog->isShown) return drawingDialog->Hide(false);
    drawingDialog->RefreshInfo(this, false);
    drawingDialog->Show(false);
    DisableOtherDrawingActionPanel();
}

void BlueprintGridEntry::HideDrawingActionDialog(bool instantHide) {
    if (drawingDialog) drawingDialog->Hide(instantHide);
}

void BlueprintGridEntry::DisableOtherDrawingActionPanel() {
    auto own = BlueprintPage();
    if (!own) return;
    // The open row may belong to a slot on another page, so the pages of the whole spread are
    // told.
    for (auto& page : own->GetSpreadBlueprintPages()) page->EnableDrawingActionsPanel(this);
}

void BlueprintGridEntry::ActivateOptionButton() {
    SetShown(newEntry, false);
    auto button = newOption ? newOption->GetComponent<Button>() : nullptr;
    SetShown(newOption, bool(button));
    if (!button)
        return ChannelLogger::LogChannel("info", LogSeverity::Error, "UI button is not set up on {0}",
                                         object.name);
    // Keeps one click from running the menu several times when this method is called again.
    button->clicked.RemoveListeners();
    button->clicked.AddListener(this, [this](auto&) { CheckForDrawingActionMenu(); });
}

void BlueprintGridEntry::SelectDrawing() {
    if (auto page = BlueprintPage()) page->SelectDrawing(this);
}

bool BlueprintGridEntry::IsOverwriteable() const {
    auto book = SketchbookMenu::Instance();
    // The focused slot is the source of the copy and can't be its own destination. Drawings that
    // use catalog data can't be replaced either.
    return book && book->isCopyMode && book->focusedGridEntry.Get() != this && !drawing->useCatalogData;
}

bool BlueprintGridEntry::CanWeEditThis() const { return !drawing->useCatalogData; }

bool BlueprintGridEntry::CanWeDeleteThis() const {
    if (drawing->useCatalogData || drawing->type == DrawingType::RararadiPro) return false;
    // A filled slot needs company: a count of 1 fails 1 > 1, while 2 passes. An empty slot needs a
    // count of at least 1, and without a page there is no limit.
    return !gridPage || gridPage->CountEntries(false, {}) > (defaultEntry ? 0 : 1);
}

bool BlueprintGridEntry::DisableButton(DrawingActionType action) {
    using enum DrawingAttributes::AttributeType;
    auto attributes = drawing->GetAttributesFromCatalog();
    switch (action) {
        case DrawingActionType::Cancel: SelectDrawing(); return false;
        case DrawingActionType::Edit: return attributes.contains(CannotEdit);
        case DrawingActionType::Copy: return attributes.contains(CannotCopy);
        case DrawingActionType::Delete:
            // The state of the page and the catalog's attributes can each forbid deleting.
            return !CanWeDeleteThis() || attributes.contains(CannotDelete) || attributes.contains(Permanent);
        default: return false;
    }
}

void BlueprintGridEntry::CopyThis(SketchbookDrawingType type) {
    if (auto book = BookOrComplaint("copy a drawing")) book->CopyDrawingTo(this, type);
}

// Deleting.

void BlueprintGridEntry::DeleteData() {
    if (!CanWeDeleteThis()) return;
    PlayerData::Instance().purchaseManager->TakeItemFromPlayer(drawing);
}

void BlueprintGridEntry::DeleteThis() {
    if (!CanWeDeleteThis()) return;
    // DeleteData goes first, as it asks CanWeDeleteThis again and needs the record to be still in
    // place.
    Files::Together([this] {  // which one is selected is remembered by its place
        DeleteData();
        PlayerData::Instance().RemoveDrawing(drawing);
    });
    // The book lets go of the slot before its object is destroyed, so the focus doesn't stay on
    // it.
    if (auto book = SketchbookMenu::Instance()) book->Delete(this);
    object.SetActive(false);
    object.SetParent({}, false);
    object.Destroy();
    if (gridPage) gridPage->RemoveEntry(this);
}

void BlueprintGridEntry::ResetToDefault() {
    // Has to precede the blank record below, or the old drawing could no longer be named for
    // removal.
    PlayerData::Instance().RemoveDrawing(drawing);
    if (auto book = SketchbookMenu::Instance()) book->Delete(this);
    drawing = std::make_shared<DrawingData>();
    defaultEntry = true;
    setup = false;
    selected = false;
    // Runs after the flags have changed, because the title it sets depends on setup.
    ShowEmptySlot();
    if (gridPage) gridPage->Updated(this, true, int(object.SiblingIndex()));
}

// Compares what the records hold, unlike the pointer test for updates in OnCreate.
bool BlueprintGridEntry::Equals(Ref<BlueprintGridEntry> other) const {
    return other && drawing->Equals(other->drawing.get());
}

int BlueprintGridEntry::CompareTo(Ref<SketchbookGridEntry> other) const {
    auto* entry = dynamic_cast<BlueprintGridEntry*>(other.Get());
    // Two blueprint slots are ordered by their drawings; against another kind of entry the base
    // class decides.
    return entry ? drawing->CompareTo(entry->drawing.get()) : SketchbookGridEntry::CompareTo(other);
}
