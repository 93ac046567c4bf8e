/*
 * Keeps contents pages as grids with a slot for each listed page, and tells the caller through a
 * status whether there was room. AddPage makes a slot and reports when it took the last cell,
 * while RemoveSlotItem frees a cell again. The world book's variant counts invitations as free
 * cells and clears them away once a hub needs the space. Cell sizes are set when carouselSetup
 * turns true; the starting corner follows the window on each frame.
 */
#include "game/menus/bookshelf/ContentsBookPage.h"

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/render/Graphics.h"
#include "engine/render/Texture.h"
#include "engine/ui/LayoutGroup.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/menus/bookshelf/SlotItem.h"

REFLECT(ContentsBookPage) {
    BASE(BookPage);
    FIELD(contentsSlotPrefab);
    FIELD(grid);
    FIELD(rows);
    FIELD(columns);
}

REFLECT(ContentsStoryBookPage) { BASE(ContentsBookPage); }

REFLECT(ContentsWorldBookPage) {
    BASE(ContentsBookPage);
    FIELD(rararadiAvatar);
    FIELD(playerAvatar);
    FIELD(rararadiBackgroundColor);
    FIELD(rararadiBorderColor);
    FIELD(playerBackgroundColor);
    FIELD(playerBorderColor);
}

bool ContentsBookPage::ValidateComponents(bool valid) {
    // The &= form evaluates its right side whatever valid is, so one failed check does not keep
    // the later ones from running.
    valid &= IsSet(contentsSlotPrefab, "contentsSlotPrefab");
    valid &= IsSet(grid, "grid");
    valid &= IsSet(rows >= 1, "rows");
    valid &= IsSet(columns >= 2 && columns % 2 == 0, "an even number of columns");
    return valid;
}

void ContentsBookPage::SetBookshelf(Ref<BookshelfUIControl> menu) {
    BookPage::SetBookshelf(menu);
    // SetPadding derives the cells from the page's size, so it waits for carouselSetup.
    if (menu && grid) menu->carouselSetup.OnceTrue(this, [this] { SetPadding(); });
}

void ContentsBookPage::SetPadding() {
    Vector2 size = GetComponent<Rectangle>()->Size(), spacing = grid->spacing;
    grid->startAxis = GridAxis::Vertical;
    grid->count = GridCount::Columns;
    grid->lines = columns;
    grid->top = std::floor(size.y / 10);
    grid->bottom = std::floor(size.y / 20);
    // Top and bottom must be set before this, as the height uses them. For a page of 800 by 600
    // with 2 rows, 2 columns, spacing 20 and no side margins, top is 60 and bottom 30, so a cell
    // is (800 - 20) / 2 = 390 wide and (600 - 60 - 30 - 20) / 2 = 245 high.
    grid->cellSize =
        Vector2{(size.x - grid->left - grid->right - spacing.x * float(columns - 1)) / float(columns),
                (size.y - grid->top - grid->bottom - spacing.y * float(rows - 1)) / float(rows)};
}

// In a tall window the book lies on its side: its lower row is on the left.
void ContentsBookPage::OnFrame() {
    if (!grid) return;
    Vector2 screen = Graphics::ScreenSize();
    grid->startCorner = screen.y > screen.x ? GridCorner::LowerLeft : GridCorner::UpperLeft;
}

int ContentsBookPage::HowManySlotsOpen() const {
    // Counts whatever hangs under the grid, invitations included. Without a grid it is 0, so
    // AddPage stops before it would use the grid.
    return grid ? rows * columns - int(grid->object.ChildCount()) : 0;
}

ContentsBookPage::AddPageStatus ContentsBookPage::AddPage(Ref<BookPage> page) {
    // Named with its class to pass by the override, which would count cells still held by
    // invitations. It is read before the slot is made, so 1 means that this slot fills the page: 2
    // by 2 cells with 3 children give NeedEmptyPage.
    int open = ContentsBookPage::HowManySlotsOpen();
    if (open < 1 || !AddSlotItem(page)) return AddPageStatus::Error;
    return open == 1 ? AddPageStatus::NeedEmptyPage : AddPageStatus::Added;
}

Ref<SlotItem> ContentsBookPage::AddSlotItem(Ref<BookPage> page) {
    auto slot = contentsSlotPrefab->Instantiate(&grid->object)->GetComponent<SlotItem>();
    // The hub slot gets its parent page before SetInfo, so the parent is already known when the
    // info arrives.
    if (auto* hub = dynamic_cast<HubSlotItem*>(slot.Get())) hub->SetParent(this);
    if (slot) slot->SetInfo(page);
    return slot;
}

// At once, so that its cell is free for the next.
void ContentsBookPage::RemoveSlotItem(const std::shared_ptr<PageInfo>& pageInfo) {
    for (auto& slot : object.GetComponentsInChildren<SlotItem>(true))
        if (slot->info == pageInfo) slot->object.DestroyNow();
}

void ContentsStoryBookPage::SetupBottomTitle() {
    bookshelfUI->bottomLevelTitle = Localization::Get("BookshelfMenu/StoryBookTitle_Contents");
    bookshelfUI->bottomStageTitle = Localization::Get("BookshelfMenu/BottomTitle_StoryBook_Contents");
}

void ContentsWorldBookPage::SetupBottomTitle() {
    bookshelfUI->bottomLevelTitle = Localization::Get("BookshelfMenu/WorldBookTitle_Contents");
    bookshelfUI->bottomStageTitle = Localization::Get("BookshelfMenu/BottomTitle_WorldBook_Contents");
}

std::vector<Ref<SlotItem>> ContentsWorldBookPage::Invitations() const {
    std::vector<Ref<SlotItem>> found;
    // A hub slot counts as an invitation as long as its friendButton is set.
    for (auto& slot : object.GetComponentsInChildren<HubSlotItem>(true))
        if (slot->friendButton) found.push_back(slot);
    return found;
}

int ContentsWorldBookPage::HowManySlotsOpen() const {
    return ContentsBookPage::HowManySlotsOpen() + int(Invitations().size());
}

ContentsBookPage::AddPageStatus ContentsWorldBookPage::AddPage(Ref<BookPage> page) {
    if (HowManySlotsOpen() < 1) return AddPageStatus::NotAdded;
    // Invitations go only when no cell is really free, and at once, so that the base class counts
    // the freed cell. With 4 cells, 3 hubs and 1 invitation, the first test sees 1 open and this
    // one 0; the invitation goes, the hub takes its cell and the status is NeedEmptyPage.
    if (ContentsBookPage::HowManySlotsOpen() < 1)
        for (auto& invitation : Invitations()) invitation->object.DestroyNow();
    auto status = ContentsBookPage::AddPage(page);
    // The new hub was added behind any invitation that is left, so the invitation is moved back to
    // the end.
    for (auto& invitation : Invitations()) invitation->object.SetSiblingIndex(grid->object.ChildCount() - 1);
    return status;
}

void ContentsWorldBookPage::AddFriend(Ref<BookPage> page) {
    // Goes straight to AddSlotItem, so room is not checked here and no status comes back.
    if (auto* slot = dynamic_cast<HubSlotItem*>(AddSlotItem(page).Get())) slot->SetAsFriend();
}

Color ContentsWorldBookPage::GetBackgroundColor(bool isRararadi) const {
    return isRararadi ? rararadiBackgroundColor : playerBackgroundColor;
}

Color ContentsWorldBookPage::GetOutlineColor(bool isRararadi) const {
    return isRararadi ? rararadiBorderColor : playerBorderColor;
}

std::shared_ptr<Sprite> ContentsWorldBookPage::GetAvatar(bool isRararadi) const {
    return isRararadi ? rararadiAvatar : playerAvatar;
}
