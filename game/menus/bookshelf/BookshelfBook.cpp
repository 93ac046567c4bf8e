#include "game/menus/bookshelf/BookshelfBook.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "game/foundation/ChannelLogger.h"
#include "game/menus/bookshelf/BookCarousel.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/PageInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/spreads/SketchbookSpread.h"
#include "game/sketchbook/spreads/TurningPage.h"

REFLECT(BookshelfBook) {
    FIELD(startSelectedType);
    FIELD(pages);
    FIELD(contentTemplate);
    FIELD(pageAnimator);
    FIELD(spreadCoverLeft);
    FIELD(spreadCoverRight);
}

bool BookshelfBook::ValidateComponents(bool valid) { return IsSet(pages, "pages") && valid; }

void BookshelfBook::OnStart() { StartRoutine(LoadPages()); }

Routine BookshelfBook::LoadPages() {
    while (!PlayerData::Instance().playerDataLoaded || !CatalogData::Instance().catalogDataLoaded)
        co_await NextFrame();
    Init();
    if (startSelectedType == StartingType::Page) selectedPage = int(contentPages.size());
    pagesLoaded = true;
}

bool BookshelfBook::Ready() const {
    return pagesLoaded && std::ranges::all_of(bookPages, [](auto& page) { return page && page->ready; });
}

Ref<BookPage> BookshelfBook::CreatePage(const Template& look, std::shared_ptr<PageInfo> info) {
    auto page = look.Instantiate(pages)->GetComponent<BookPage>();
    if (!page) return {};
    page->parentBook = this;
    page->SetInfo(std::move(info));
    page->SetBookshelf(bookshelfUI);
    page->Show(false);
    return page;
}

Ref<BookPage> BookshelfBook::AddPage(const Template& look, std::shared_ptr<PageInfo> info) {
    if (info && std::ranges::any_of(bookPages, [&](auto& page) { return page->info == info; })) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "AddPage {0} already exists in book, skipping",
                                  info->GetName());
        return {};
    }
    auto page = CreatePage(look, std::move(info));
    if (!page || !page->valid) return {};
    AddToTableOfContents(page);
    bookPages.push_back(page);
    SetPageButtons();
    return page;
}

void BookshelfBook::AddToTableOfContents(Ref<BookPage> page) {
    auto contents = contentPages.empty() ? AddContentPage() : contentPages.back();
    if (!contents || contents->AddPage(page) != ContentsBookPage::AddPageStatus::NeedEmptyPage) return;
    if (auto next = AddContentPage()) OnContentsPageAdded(*next, page);
}

Ref<ContentsBookPage> BookshelfBook::AddContentPage() {
    if (!contentTemplate) return {};
    Ref<ContentsBookPage> page = dynamic_cast<ContentsBookPage*>(CreatePage(*contentTemplate, nullptr).Get());
    if (!page) return {};
    bookPages.insert(bookPages.begin() + std::ssize(contentPages), page);
    contentPages.push_back(page);
    return page;
}

void BookshelfBook::RemovePage(Ref<BookPage> page) {
    std::erase(bookPages, page);
    for (auto& contents : contentPages) contents->RemoveSlotItem(page->info);
    page->object.SetActive(false);
}

int BookshelfBook::GetActiveBookPageCount() const {
    return int(std::ranges::count_if(bookPages, [](auto& page) { return page->valid; }));
}

void BookshelfBook::SetBookShelfUI(Ref<BookshelfUIControl> menu) {
    bookshelfUI = menu;
    for (auto& page : bookPages) page->SetBookshelf(menu);
    ShowSelected();
}

void BookshelfBook::OnSelection(Ref<BookshelfUIControl> menu) {
    bookshelfUI = menu;
    SetupMainTitle();
    menu->pageNumberDisposable.Dispose();
    menu->pageNumberDisposable =
        selectedPage.Subscribe(menu, [menu](int index) { menu->mainTitlePageNumber = index + 1; });
    SetSelectedPage();
    SetBookShelfUI(menu);
}

bool BookshelfBook::Select(Ref<BookPage> page) {
    auto found = std::ranges::find(bookPages, page);
    if (found == bookPages.end()) return false;
    selectedPage = int(found - bookPages.begin());
    ShowSelected();
    return true;
}

// A page that cannot be opened gives way to the nearest one before it.
void BookshelfBook::ShowSelected() {
    if (!bookshelfUI || !pagesLoaded) return;
    for (auto& page : bookPages) page->Show(false);
    int index = std::min(std::max(selectedPage.Get(), 0), LeafCount() - 1);
    while (index >= 0 && !bookPages[index]->OnSelection()) index--;
    if (index < 0) return CloseBook();

    selectedPage = index;
    bookPages[index]->Show(true);
    pages->SetActive(true);
    SetPageButtons();
    ShowHideLeftPanel(bookPages[index]->IsPlayable());
    bookshelfUI->mainTitlePageCount = GetActiveBookPageCount();
}

void BookshelfBook::SetPageButtons() {
    if (!bookshelfUI || bookshelfUI->bookCarousel->ShownBook().Get() != this) return;
    bookshelfUI->leftPageButton->interactable = selectedPage > 0;
    bookshelfUI->rightPageButton->interactable = selectedPage + 1 < LeafCount();
}

void BookshelfBook::ShowHideLeftPanel(bool show) {
    if (auto panel = bookshelfUI ? bookshelfUI->leftUI : nullptr) show ? panel->Show() : panel->Hide();
}

void BookshelfBook::TurnBy(int step) {
    int index = selectedPage + step;
    if (turning || index < 0 || index >= LeafCount()) return;
    auto open = [this, index] {
        selectedPage = index;
        if (bookshelfUI && bookshelfUI->bookCarousel->ShownBook().Get() == this) ShowSelected();
    };
    TurnPage(open, step > 0 ? PageTurnState::Right : PageTurnState::Left);
}

void BookshelfBook::CloseBook() {
    TurnPage([this] { object.SetActive(false); }, PageTurnState::Left);
}

// The pages fade to blank paper, a leaf swings over, and what the action has opened fades in.
void BookshelfBook::TurnPage(std::function<void()> action, PageTurnState state) {
    if (!pageAnimator) return action();
    turning = true;
    ShowMarker(false);
    Cover(true);
    ShowHideLeftPanel(false);
    pageAnimator->SetTrigger(state == PageTurnState::Right ? "PageRight" : "PageLeft");
    After(pageAnimator->seconds, ClockKind::Real).Subscribe(this, [this, action] {
        turning = false;
        action();
        Cover(false);
    });
}

void BookshelfBook::Cover(bool covered) {
    for (auto& cover : {spreadCoverLeft, spreadCoverRight})
        if (cover) cover->Fade(covered, 0.33f);
}
