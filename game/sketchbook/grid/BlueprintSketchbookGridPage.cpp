/*
 * Keeps a sketchbook page's entries in step with the drawings in PlayerData, and the player's
 * choice in step with the marks on those entries. A page shows either one kind or, when
 * sketchDrawingType is None, a whole group, and that decides whether it has empty slots. Reload
 * compares entries with owned drawings and fills free ones; changes then pass through
 * CheckGridContent, which settles duplicates, slots and layout before Scrolled rebuilds inView.
 * OnFrame works from that list alone. ShowSelection reads the choice from PlayerData, while
 * MarkSelected writes it there.
 */
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <unordered_set>

#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Message.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/NotSavedYet.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/spreads/SketchbookSpread.h"

REFLECT(BlueprintSketchbookGridPage) {
    BASE(SketchbookGridPage);
    FIELD(filterPanel);
    FIELD(toolIcon);
}

// Returns a separate list, so callers may pass its entries to DeleteFromGrid while they walk it,
// although that erases from gridEntries. Null entries and those of another class are left out,
// since the cast gives null for both.
std::vector<Ref<BlueprintGridEntry>> BlueprintSketchbookGridPage::BlueprintEntries() const {
    std::vector<Ref<BlueprintGridEntry>> entries;
    entries.reserve(gridEntries.size());
    for (auto& entry : gridEntries)
        if (auto* blueprintEntry = dynamic_cast<BlueprintGridEntry*>(entry.Get()))
            entries.push_back(blueprintEntry);
    return entries;
}

std::vector<SketchbookDrawingType> BlueprintSketchbookGridPage::Kinds() const {
    return ShowsWholeGroup() ? Constants::GetSketchbookDrawingTypes(type) : std::vector{sketchDrawingType};
}

// The base call comes first because the rest reads type, which is not set here.
void BlueprintSketchbookGridPage::SetType(BlueprintType blueprintType) {
    SketchbookGridPage::SetType(blueprintType);
    if (filterPanel) {
        filterPanel->SetParent(Ref<IFilterPanel>(this, this));
        filterPanel->SetupFilterPanel(Constants::GetSketchbookDrawingTypes(type));
        filterPanel->SetText("Sketches/FilterText");
    }
    if (noEntriesDescription)
        noEntriesDescription->SetWords([this] {  // some groups say where such things are drawn
            // A group without words of its own gets the general description; both texts are
            // formatted with the type.
            auto words = Localization::Find(Format("Sketches/NoEntry_{0}", type));
            return Format(words ? *words : Localization::Get("Sketches/NoEntry_Description"), type);
        });
    if (toolIcon) toolIcon->sprite = Constants::GetSprite(type);
    SetShown(toolIcon, toolIcon && toolIcon->sprite.Get());
}

// Filling.

void BlueprintSketchbookGridPage::PlayerLoaded() {
    // The flag must be set before Reload: CheckGridContent, which Reload ends with, makes empty
    // slots only once it is true. Later calls do nothing, and a page for a whole group is not
    // filled from here.
    if (playerLoadedSetupOnce) return;
    playerLoadedSetupOnce = true;
    if (!ShowsWholeGroup()) Reload();
}

void BlueprintSketchbookGridPage::Reload() {
    DrawingList owned;
    for (auto kind : Kinds())
        std::ranges::copy(PlayerData::Instance().GetSketchbookDrawings(kind), std::back_inserter(owned));
    // Drawings are compared by pointer. erase gives 1 for an entry whose drawing is still owned,
    // which also strikes it off the missing ones, and 0 for one to be removed. With A, B and C
    // owned and A and X shown, A stays, X goes, and B and C remain to be placed. A second entry
    // holding A would find it struck off already and go too.
    std::unordered_set missing(owned.begin(), owned.end());
    for (auto& entry : BlueprintEntries())
        if (!entry->defaultEntry && !missing.erase(entry->drawing)) DeleteFromGrid(entry);

    // While this is set CheckGridContent returns at once, so no slot is added or removed halfway
    // through the filling. The loop walks owned and not missing, because a hash set has no useful
    // order.
    reloading = true;
    for (auto& drawing : owned)
        if (auto entry = missing.contains(drawing) ? FirstFreeEntry() : nullptr) entry->SetDrawing(drawing);
    reloading = false;
    CheckGridContent();
    UpdateFilters();
}

// Returns an empty Ref when an equal drawing is already on the page, and also when no entry could
// be made, so callers can't tell these apart. It uses SetupDrawing, unlike Reload, so that whoever
// waits for the drawing hears of it.
Ref<BlueprintGridEntry> BlueprintSketchbookGridPage::SetupGridElement(
    const std::shared_ptr<DrawingData>& drawing) {
    for (auto& entry : BlueprintEntries())
        if (!entry->defaultEntry && entry->drawing->Equals(drawing.get())) return {};
    auto entry = FirstFreeEntry();
    if (entry) entry->SetupDrawing(drawing);
    return entry;
}

void BlueprintSketchbookGridPage::RefreshDrawing(const std::shared_ptr<DrawingData>& drawing) {
    if (!drawing) return;
    for (auto& entry : BlueprintEntries()) {
        const DrawingData& held = *entry->drawing;
        bool standIn = !held.instanceReference ||
                       held.instanceReference->Annotation == Constants::Purchase_LocalPurchase;
        if (standIn && held.type == drawing->type && held.name == drawing->name)
            return entry->SetDrawing(drawing);
    }
}

// The picture is written before the record is saved, so a record is never saved without its
// picture. If the record is then refused, the picture is deleted again so that no file is left
// without an owner. Each failure shows the player a message and returns false.
static bool GiveCopyToPlayer(const std::shared_ptr<DrawingData>& copy) {
    auto picture = copy->GetPNGByte();
    bool hasPicture = picture && copy->SavePNGFile(*picture);
    if (hasPicture && PlayerData::Instance().SaveCopyDrawing(copy)) return true;
    if (hasPicture) copy->DeletePicture();
    ShowMessage({Localization::Get("Drawing/NotKept_Title"), ExplainRefusal("Drawing/CopyNotKept_Message")});
    return false;
}

void BlueprintSketchbookGridPage::CopyDrawing(const std::shared_ptr<DrawingData>& copy) {
    if (GiveCopyToPlayer(copy)) SetupGridElement(copy);
}

void BlueprintSketchbookGridPage::CopyDrawing(Ref<BlueprintGridEntry> target,
                                              const std::shared_ptr<DrawingData>& copy) {
    // The copy has to be kept before the target's drawing is given up; if it is refused, the
    // target stays as it was.
    if (!GiveCopyToPlayer(copy)) return;
    // An empty slot has only its own empty record, so there is no item or drawing to take from the
    // player.
    if (!target->defaultEntry) {
        Files::Together([&] {
            auto& player = PlayerData::Instance();
            player.purchaseManager->TakeItemFromPlayer(target->drawing);
            player.RemoveDrawing(target->drawing);
        });
    }
    target->SetupDrawing(copy);
}

// Slots.

Ref<BlueprintGridEntry> BlueprintSketchbookGridPage::GetFirstDefaultGridEntry() const {
    for (auto& entry : gridEntries)
        if (entry && entry->defaultEntry) return entry->GetComponent<BlueprintGridEntry>();
    return {};
}

// The result is null when there is no empty slot and AddNewGridEntry makes none, so callers have
// to test it.
Ref<BlueprintGridEntry> BlueprintSketchbookGridPage::FirstFreeEntry() {
    if (auto slot = GetFirstDefaultGridEntry()) return slot;
    auto made = AddNewGridEntry();
    return made ? made->GetComponent<BlueprintGridEntry>() : nullptr;
}

// A page with six drawings and three empty slots gives 9 with includeDefault and 6 without;
// excluding one of the drawings makes that 8 and 5. A null excludeGridEntry excludes nothing.
int BlueprintSketchbookGridPage::CountEntries(bool includeDefault,
                                              Ref<SketchbookGridEntry> excludeGridEntry) const {
    return int(std::ranges::count_if(gridEntries, [&](auto& entry) {
        return entry && entry != excludeGridEntry && (includeDefault || !entry->defaultEntry);
    }));
}

void BlueprintSketchbookGridPage::AddDefaultGridEntryIfNone() {
    if (!GetFirstDefaultGridEntry()) AddNewGridEntry();
}

// The order matters: duplicates go first so that ShareThePage counts what will remain, and
// Scrolled comes last because it needs the final entries. A page for one kind gets its slots only
// after PlayerLoaded; before that, missing drawings would look like free room.
void BlueprintSketchbookGridPage::CheckGridContent() {
    if (reloading) return;
    RemoveDuplicateGridEntries();
    ShareThePage();
    SketchbookGridPage::CheckGridContent();
    if (ShowsWholeGroup())
        NoEntries(gridEntries.empty());
    else if (playerLoadedSetupOnce && HasEmptySlots())
        KeepEmptySlots();
    Scrolled();
}

// Surplus ones go from the end: the first may be in drawing mode. Drawings stay where the player put them.
void BlueprintSketchbookGridPage::KeepEmptySlots() {
    // Giving up when no entry can be made keeps this from looping for ever.
    while (GetEntryCount() < maxEntries)
        if (!AddNewGridEntry()) return;
    auto entries = BlueprintEntries();
    // The count is read anew for each entry, so deletion stops as soon as the page fits. With
    // maxEntries 9, eight drawings and three slots lose the last two slots; ten drawings and one
    // slot lose the slot and keep all ten drawings.
    for (auto& entry : entries | std::views::reverse)
        if (entry->defaultEntry && GetEntryCount() > maxEntries) DeleteFromGrid(entry);
}

// Nobody can draw a ready-made hero.
bool BlueprintSketchbookGridPage::HasEmptySlots() const {
    return !ShowsWholeGroup() && sketchDrawingType != SketchbookDrawingType::RararadiPro;
}

// Where there are no empty slots, up to four drawings fill the page.
void BlueprintSketchbookGridPage::ShareThePage() {
    if (HasEmptySlots() || !grid) return;
    rows = columns = GetEntryCount() <= 4 ? 2 : 3;
    grid->lines = columns;
    grid->linesOnAScreen = rows;
    // One gap is added to the room because n cells have only n - 1 gaps between them. With a width
    // of 290, a gap of 10 and three columns, 300 / 3 - 10 gives cells of 90, and 3 * 90 + 2 * 10
    // is 290 again.
    Vector2 gap = grid->spacing, room = grid->GetComponent<Rectangle>()->Size() + gap;
    grid->cellSize = Vector2{room.x / float(columns), room.y / float(rows)} - gap;
}

// The address of the record is compared, not its content. Empty slots each have a record of their
// own and so don't count as duplicates of one another. The first entry with a record stays.
void BlueprintSketchbookGridPage::RemoveDuplicateGridEntries() {
    std::unordered_set<const DrawingData*> seen;
    for (auto& entry : BlueprintEntries())
        if (!seen.insert(entry->drawing.get()).second) DeleteFromGrid(entry);
}

void BlueprintSketchbookGridPage::DeleteFromGrid(Ref<BlueprintGridEntry> entry) {
    // The entry leaves the list and the highlight before it is destroyed, so that neither
    // ShowSelection nor a later count meets it.
    std::erase(gridEntries, Ref<SketchbookGridEntry>(entry));
    if (highlightedGridEntry.Get() == entry) highlightedGridEntry = nullptr;
    entry->object.SetActive(false);
    // The grid's children are its entries, also for the rest of this frame.
    entry->object.SetParent(&object, false);
    entry->object.Destroy();
}

void BlueprintSketchbookGridPage::Updated(Ref<SketchbookGridEntry>, bool deleted, int idxEntry) {
    UpdateFilters();
    if (deleted) SelectInPlaceOf(idxEntry);
}

// Outside the Rararadi type, the first empty slot is shown only if the player has some blueprint.
// Scrolled follows because a hidden slot takes no place in view.
void BlueprintSketchbookGridPage::RefreshBlueprint() {
    if (auto slot = GetFirstDefaultGridEntry())
        SetShown(slot,
                 type == BlueprintType::Rararadi || !CollectBlueprint::GetBlueprintsPlayerHas().empty());
    Scrolled();
}

// What is in view.

void BlueprintSketchbookGridPage::SetActiveAll() {
    SketchbookGridPage::SetActiveAll();
    // The filter is applied again after the base call, so that kinds it leaves out end up hidden.
    if (filterPanel)
        for (auto kind : Kinds())
            if (std::ranges::count(filterPanel->includedTypes, kind) == 0) FilterChanged(false, kind);
    RefreshEntrySprites();  // one may have got an ink on another page
    ShowSelection();
    Scrolled();
}

void BlueprintSketchbookGridPage::Scrolled() {
    // Places are counted among active entries only, so filtered ones leave no holes. With 9
    // entries on a screen, scroll page 1 shows places 9 to 17. If EntriesPerScreen is 0 or less,
    // all active ones are in view.
    int first = currentScrollPage * EntriesPerScreen(), place = 0;
    inView.clear();
    for (auto& entry : BlueprintEntries()) {
        if (!entry->object.IsActiveSelf()) continue;
        bool seen = EntriesPerScreen() <= 0 || (place >= first && place < first + EntriesPerScreen());
        entry->SetInView(seen);
        if (seen) inView.push_back(entry);
        place++;
    }
}

void BlueprintSketchbookGridPage::OnFrame() {
    bool hasRead = false;
    // Once LoadPicture has done some work it isn't called again in this frame, but the loop goes
    // on because each entry's notification still needs refreshing. DeleteFromGrid doesn't touch
    // inView, hence the check for null.
    for (auto& entry : inView) {
        if (!entry) continue;
        if (!hasRead) hasRead = entry->LoadPicture();
        entry->RefreshNotification();
    }
}

void BlueprintSketchbookGridPage::RefreshEntrySprites() {
    for (auto& entry : BlueprintEntries()) entry->Refresh(false);
}

void BlueprintSketchbookGridPage::FilterChanged(bool on, SketchbookDrawingType kind) {
    for (auto& entry : BlueprintEntries())
        if (entry->drawing->GetSketchbookDrawingType() == kind) entry->object.SetActive(on);
    auto chosen = highlightedGridEntry.Get();
    if (chosen && !chosen->object.IsActiveSelf()) {
        highlightedGridEntry = nullptr;  // nobody buys an ink for what is out of sight
        ShowSelection();
    }
    // Hiding entries moves the later ones up, so what is in view has to be worked out again;
    // CheckGridContent ends with that.
    CheckGridContent();
}

void BlueprintSketchbookGridPage::UpdateFilters() {
    if (!filterPanel) return;
    // Asks the player's data and not the entries, so drawings hidden by the filter still count.
    for (auto kind : Kinds())
        filterPanel->UpdateFilterItems(kind, PlayerData::Instance().HasADrawingOfType(kind));
}

// The selection.

// Of the two kinds of heroes only one is in use.
static std::shared_ptr<DrawingData> DrawingInUse(SketchbookDrawingType kind) {
    bool isHero = IsHeroDrawing(Constants::GetDrawingType(kind));
    if (isHero && kind != Player::GetLastSketchbookDrawingType()) return nullptr;
    std::shared_ptr<DrawingData> drawing;
    return PlayerData::Instance().GetSelectedData(kind, drawing) ? drawing : nullptr;
}

// Looking at a page changes nothing: it shows what the player's data say.
void BlueprintSketchbookGridPage::ShowSelection() {
    DrawingList used;
    for (auto kind : Kinds()) used.push_back(DrawingInUse(kind));
    Ref<BlueprintGridEntry> focus;
    for (auto& entry : BlueprintEntries()) {
        entry->selected = !entry->defaultEntry && std::ranges::any_of(used, [&](auto& one) {
            return entry->drawing->Equals(one.get());
        });
        // A page for one kind focuses its selected entry. A group can have one selected for
        // several kinds, so there only the highlighted entry gets the focus, and only while it is
        // selected. In copy mode the book's focus is left alone.
        if (entry->selected && !ShowsWholeGroup()) focus = entry;
    }
    if (ShowsWholeGroup() && highlightedGridEntry.Get() && highlightedGridEntry.Get()->selected)
        focus = highlightedGridEntry.Get();
    if (auto book = SketchbookMenu::Instance(); book && !book->isCopyMode) book->Focus(focus);
}

void BlueprintSketchbookGridPage::SelectDrawing(Ref<BlueprintGridEntry> entry) {
    if (entry->defaultEntry) {
        entry->selected = false;
        return;
    }
    MarkSelected(entry);
    SketchbookController::HandleDrawingSelectionType(*entry->drawing);
}

void BlueprintSketchbookGridPage::MarkSelected(Ref<BlueprintGridEntry> entry) {
    DrawingType kind = entry->drawing->type;
    // Only entries of the same DrawingType lose their mark, so on a group's page the choices of
    // other types stand.
    for (auto& other : BlueprintEntries())
        if (other->drawing->type == kind) other->selected = other == entry;
    PlayerData::Instance().SelectDrawing(entry->drawing);
    highlightedGridEntry = entry;
}

// After a deletion that has left none selected: the next drawing on the page, or else the first. The hero
// holds it only if it held the deleted one.
void BlueprintSketchbookGridPage::SelectInPlaceOf(int deletedIndex) {
    auto entries = BlueprintEntries();
    if (std::ranges::any_of(entries, [](auto& entry) { return entry->selected.Get(); })) return;
    // The index is where the deleted entry stood, so its successor is there now. If C at 2 goes
    // from A, B, C, D, rotating A, B, D by 2 gives D, A, B, and D is tried first. If D at 3 goes,
    // the index equals the size, nothing moves, and A is first. Empty slots are passed over by the
    // search below.
    std::ranges::rotate(entries, entries.begin() + std::min(deletedIndex, int(entries.size())));
    auto found = std::ranges::find(entries, false, &BlueprintGridEntry::defaultEntry);
    if (found == entries.end()) return;
    auto next = *found;
    DrawingType kind = next->drawing->type;
    auto hero = Player::instance;
    // Heroes and the tool now in hand go through SketchbookController; for other kinds only the
    // stored choice and the marks change.
    if (IsHeroDrawing(kind) || (hero && hero->toolInHand == Constants::GetToolType(kind)))
        return SelectDrawing(next);
    MarkSelected(next);
}

// Goes the opposite way to ShowSelection: the marks on the page are written back into the player's
// data.
void BlueprintSketchbookGridPage::ReselectSelected() {
    for (auto& entry : BlueprintEntries())
        if (entry->selected) PlayerData::Instance().SelectDrawing(entry->drawing);
}

void BlueprintSketchbookGridPage::DeselectEntries() {
    for (auto& entry : BlueprintEntries()) entry->OnMouseOutCopyMode();
}

std::vector<Ref<BlueprintSketchbookGridPage>> BlueprintSketchbookGridPage::GetSpreadBlueprintPages() const {
    if (!spread) return {};
    return spread->object.GetComponentsInChildren<BlueprintSketchbookGridPage>(true);
}

void BlueprintSketchbookGridPage::EnableDrawingActionsPanel(Ref<BlueprintGridEntry> entry) {
    for (auto& other : BlueprintEntries())
        if (other != entry) other->HideDrawingActionDialog(false);
}

// Square cells, a fifth of their width apart.
void BlueprintSketchbookGridPage::CalculateGridSize() {
    if (!grid) return;
    Vector2 room = grid->GetComponent<Rectangle>()->Size();
    // A grid without a size yet borrows that of the object two levels above it; if that has none
    // either, the layout stays unchanged.
    if (room.x == 0 || room.y == 0) {
        auto above = grid->object.Parent() ? grid->object.Parent()->Parent() : nullptr;
        if (!above || !above->GetComponent<Rectangle>()) return;
        room = above->GetComponent<Rectangle>()->Size();
    }
    Vector2 cell = grid->cellSize, gap = grid->spacing;
    if (room.x > 0 && room.y > 0 && columns != 0) {
        // A row has columns cells and columns + 1 gaps, counting both margins. A width of 400 with
        // three columns gives 400 / 3.8, about 105.3, with gaps of 21 across and 44 down.
        // Truncating the gaps keeps the row within the width.
        cell.x = room.x / (float(columns + 1) / 5 + float(columns));
        gap = {std::trunc(cell.x / 5), std::trunc(cell.x / 5 * 2.1f)};
    }
    // The smaller side makes the square, so it fits both ways; if that is not positive, the larger
    // one is used.
    float side = std::min(cell.x, cell.y) > 0 ? std::min(cell.x, cell.y) : std::max(cell.x, cell.y);
    grid->left = std::trunc(gap.x);
    grid->right = std::trunc(gap.x);
    grid->top = 0;
    grid->bottom = 0;
    grid->spacing = gap;
    grid->cellSize = Vector2{side, side};
    grid->count = GridCount::Columns;
    grid->lines = columns;
}
