/*
 * Keeps a list of entries made from a template and shows them one screen at a time. SetFacing ends
 * the setup: it places the page on its half of the spread and subscribes to the data flags that
 * lead to PlayerLoaded and CatalogLoaded, so the type must be known by then. CheckGridContent
 * turns the number of filled entries into maxEntries, from which GetTotalPages and ScrollPageTo
 * get the number of screens.
 */
#include "game/sketchbook/grid/SketchbookGridPage.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Enumerations.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/SketchbookGridEntry.h"

REFLECT(SketchbookGridPage) {
    FIELD(title);
    FIELD(description);
    FIELD(noEntriesDescription);
    FIELD(noEntriesItems);
    FIELD(rows);
    FIELD(columns);
    FIELD(padding);
    FIELD(maxEntries);
    FIELD(scrollView);
    FIELD(grid);
    FIELD(gridElementTemplate);
    FIELD(previousPageButton);
    FIELD(nextPageButton);
    OPERATION(ScrollPageTo);
}

// The group's own text, or else a pattern filled with its name.
static std::string GroupText(const std::string& term, BlueprintType type, const char* builtInPattern) {
    // An empty text counts as missing. The order is the type's own text, then the localized
    // pattern, then the built-in one.
    std::string own = Localization::Find(term + ToText(type)).value_or("");
    if (!own.empty()) return own;
    std::string pattern = Localization::Find(term + "Format").value_or("");
    return Format(pattern.empty() ? builtInPattern : pattern, Enumerations::GetLocalized(type));
}

void SketchbookGridPage::NameObject() {
    object.name = Format("SketchbookGridPage_{0}_{1}", type, sketchDrawingType);
}

void SketchbookGridPage::SetSketchDrawingType(SketchbookDrawingType drawingType) {
    sketchDrawingType = drawingType;
    NameObject();
}

void SketchbookGridPage::SetType(BlueprintType blueprintType) {
    type = blueprintType;
    NameObject();
    PlayerData::Instance().blueprintUpdated.Is(type).Subscribe(this, [this] {
        // Updates that arrive before the player data has loaded are passed over.
        if (PlayerData::Instance().playerDataLoaded) RefreshBlueprint();
    });
    if (title) title->SetWords([this] { return GroupText("Sketches/Sketches_Title", type, "{0}'s"); });
    if (description)
        description->SetWords([this] {
            return GroupText("Sketches/Sketches_TitleDescription", type,
                             "Draw a {0} for your Rararadi to use!");
        });
}

void SketchbookGridPage::SetFacing(Facing direction) {
    leftOrRight = direction;
    auto area = object.GetOrAddComponent<Rectangle>();
    // The halves end at 0.49 and start at 0.51, which leaves a gutter of 2% of the width. The zero
    // offsets below make the page fill its anchors exactly.
    if (direction == Facing::Left)
        area->SetAnchors({0, 0}, {0.49f, 1});
    else
        area->SetAnchors({0.51f, 0}, {1, 1});
    area->SetOffsets({}, {});
    // PlayerLoaded waits for both flags and CatalogLoaded for its own, so neither may count on the
    // other having run.
    AllTrue({PlayerTitleData::Instance().dataLoaded, PlayerData::Instance().playerDataLoaded})
        .Is(true)
        .Subscribe(this, [this] { PlayerLoaded(); });
    CatalogData::Instance().catalogDataLoaded.Is(true).Subscribe(this, [this] { CatalogLoaded(); });
}

// Entries.

Ref<SketchbookGridEntry> SketchbookGridPage::AddNewGridEntry() {
    if (!grid || !gridElementTemplate) return {};
    auto entry = ComponentOrDestroy<SketchbookGridEntry>(gridElementTemplate->Instantiate(&grid->object));
    if (!entry) return {};
    // Named before it joins the list, so with the base GetEntryCount the first entry gets number
    // 0. Equals and CompareTo go by this name.
    entry->object.name = Format("BlueprintGridEntry_{0}_{1}", sketchDrawingType, GetEntryCount());
    gridEntries.push_back(entry);
    entry->SetGridPage(this);
    return entry;
}

int SketchbookGridPage::CountEntries(bool, Ref<SketchbookGridEntry> excludeGridEntry) const {
    return int(
        std::ranges::count_if(gridEntries, [&](auto& entry) { return entry && entry != excludeGridEntry; }));
}

void SketchbookGridPage::RemoveEntry(Ref<SketchbookGridEntry> entry) {
    // The index is taken before the erase, so that Updated learns where the entry was. For an
    // entry that is not in the list it equals the size of the list.
    int index = int(std::ranges::find(gridEntries, entry) - gridEntries.begin());
    std::erase(gridEntries, entry);
    Updated(entry, true, index);
    CheckGridContent();
}

void SketchbookGridPage::CheckGridContent() {
    int filled = int(std::ranges::count_if(
        gridEntries, [](auto& entry) { return !entry->defaultEntry && entry->object.IsActiveSelf(); }));
    int screen = EntriesPerScreen();
    int wanted = std::max(filled + (HasEmptySlots() ? 1 : 0), 1);
    // Rounds up to whole screens. With 4 rows and 3 columns, 12 filled entries and an empty slot
    // make 13, so (13 + 11) / 12 = 2 screens and maxEntries is 24. If rows or columns is 0, the
    // division is avoided and the plain count is used.
    maxEntries = screen > 0 ? screen * ((wanted + screen - 1) / screen) : wanted;
    // A step of 0 still pulls the current page back into range when screens have gone, and updates
    // the buttons.
    ScrollPageTo(0);
}

int SketchbookGridPage::DefaultFirst(Ref<SketchbookGridEntry> left, Ref<SketchbookGridEntry> right) {
    if (left->defaultEntry) return -1;
    return right->defaultEntry ? 1 : left->CompareTo(right);
}

void SketchbookGridPage::SetActiveAll() {
    SetShown(grid, true);
    for (size_t i = 0; i < gridEntries.size(); i++) {
        gridEntries[i]->object.SetActive(true);
        // The new names carry the place in the list, and comparisons between entries go by these
        // names.
        gridEntries[i]->object.name = "BlueprintGridEntry_" + ToText(type) + "_" + ToText(int(i));
    }
}

void SketchbookGridPage::Refresh() {
    // A page without a scroll view leaves here, so its no-entries items are not touched either.
    if (!scrollView) return;
    scrollView->SetEnabled(CheckIfScrollIsFull());
    NoEntries(
        std::ranges::none_of(gridEntries, [](auto& entry) { return entry && entry->object.IsActiveSelf(); }));
    scrollView->SetPosition({0, 1});
}

// This looks at all blueprints the player has, not at the entries of this page.
void SketchbookGridPage::RefreshBlueprint() { NoEntries(CollectBlueprint::GetBlueprintsPlayerHas().empty()); }

void SketchbookGridPage::NoEntries(bool show) {
    for (auto& item : noEntriesItems) SetShown(item, show);
}

// From screen to screen.

int SketchbookGridPage::GetTotalPages() const {
    return EntriesPerScreen() > 0 ? maxEntries / EntriesPerScreen() : 0;
}

void SketchbookGridPage::ScrollPageTo(int deltaPage) {
    if (!grid) return;
    // The inner max keeps the upper bound at 0 when there are no pages, as std::clamp needs a
    // range that is not reversed.
    int wanted = std::clamp(currentScrollPage + deltaPage, 0, std::max(GetTotalPages() - 1, 0));
    // Holds the steps really taken: on the last of two pages a delta of 1 gives 0, and the grid
    // stays put.
    int moved = wanted - std::exchange(currentScrollPage, wanted);
    if (moved != 0) {
        // Spacing is counted once per column, so the next screen starts exactly where this one
        // did. Cells of 100 with spacing 10 in 3 columns give 330, and one page forward moves the
        // grid 330 to the left.
        float screenWidth = (grid->cellSize.Get().x + grid->spacing.Get().x) * float(columns);
        auto area = grid->GetComponent<Rectangle>();
        area->SetAnchoredPosition(area->AnchoredPosition() - Vector2{screenWidth * float(moved), 0});
        Scrolled();
    }
    ShowPageButtons();
}

void SketchbookGridPage::ShowPageButtons() {
    auto book = SketchbookMenu::Instance();
    // Only an active page may use the book's buttons, or a hidden page would change them for the
    // visible one. The lack of a next button decides for both.
    bool borrows = !nextPageButton && book && object.IsActiveSelf();
    SetShown(borrows ? book->previousPageButton : previousPageButton, currentScrollPage > 0);
    SetShown(borrows ? book->nextPageButton : nextPageButton, currentScrollPage < GetTotalPages() - 1);
}

// Sizes.

bool SketchbookGridPage::CheckIfScrollIsFull() const {
    return scrollView && scrollView->content && scrollView->viewport &&
           SizeOfContents() >= scrollView->viewport->Height();
}

float SketchbookGridPage::SizeOfContents() const {
    if (!grid || grid->count.Get() == GridCount::Flexible) return 0;
    int lines = grid->lines;
    // Rounds up so that a partly filled line counts: 7 children over 3 lines give (7 + 2) / 3 = 3
    // cells.
    float cells = lines > 0 ? float((int(grid->object.ChildCount()) + lines - 1) / lines) : 0;
    Vector2 size = grid->cellSize.Get() * cells + grid->spacing.Get() * (cells - 1);
    return grid->count.Get() == GridCount::Rows ? size.y + grid->top + grid->bottom
                                                : size.x + grid->left + grid->right;
}

void SketchbookGridPage::CalculateGridSize() {
    if (!grid) return;
    Vector2 room = grid->GetComponent<Rectangle>()->Size(), cell = grid->cellSize;
    if (room.x > 0 && room.y > 0) {
        // Padding is taken off at both edges and between cells: a width of 340 with 3 columns and
        // padding 10 leaves (340 - 40) / 3 = 100 per cell. A count of 0, or an area without size,
        // keeps the old cell size.
        if (columns != 0) cell.x = (room.x - float(padding * (columns + 1))) / float(columns);
        if (rows != 0) cell.y = (room.y - float(padding * (rows + 1))) / float(rows);
    }
    for (auto* side : {&grid->left, &grid->right, &grid->top, &grid->bottom}) *side = float(padding);
    grid->cellSize = cell;
}
