#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "game/foundation/ValidatedBehaviour.h"
#include "game/menus/bookshelf/ContentsBookPage.h"

class SketchbookSpreadCover;
class TurningPage;

// A book on the shelf: pages to leaf through, behind its contents if it has any. They turn in real time.
class BookshelfBook : public ValidatedBehaviour {
public:
    CLASS_ENUM(StartingType, Contents, Page)
    enum class PageTurnState { Right, Left };

    StartingType startSelectedType = StartingType::Contents;
    Ref<SceneObject> pages;
    std::shared_ptr<Template> contentTemplate;  // none: it has no contents
    Ref<TurningPage> pageAnimator;
    Ref<SketchbookSpreadCover> spreadCoverLeft, spreadCoverRight;
    Property<int> selectedPage{0};

    bool Ready() const;
    void SetBookShelfUI(Ref<BookshelfUIControl> menu);
    void OnSelection(Ref<BookshelfUIControl> menu);  // the carousel has come to it
    virtual void SetupMainTitle() = 0;
    virtual void ShowMarker(bool show) {}

    Ref<BookPage> AddPage(const Template& look, std::shared_ptr<PageInfo> info);  // none when it is refused
    void RemovePage(Ref<BookPage> page);
    int GetActiveBookPageCount() const;

    bool Select(Ref<BookPage> page);  // false: it is another book's
    void PageLeft() { TurnBy(-1); }
    void PageRight() { TurnBy(1); }
    void CloseBook();

    void OnStart() override;

protected:
    bool ValidateComponents(bool valid) override;
    virtual void Init() = 0;  // adds the pages, once the player's data and the catalog are there
    virtual void SetSelectedPage() {}
    virtual void ShowSelected();
    virtual int LeafCount() const { return int(bookPages.size()); }  // of the pages that can be turned to
    virtual void OnContentsPageAdded(ContentsBookPage& contents, Ref<BookPage> lastListed) {}

    Ref<BookshelfUIControl> bookshelfUI;
    std::vector<Ref<BookPage>> bookPages;  // the contents first
    std::vector<Ref<ContentsBookPage>> contentPages;

private:
    Routine LoadPages();
    Ref<BookPage> CreatePage(const Template& look, std::shared_ptr<PageInfo> info);
    void AddToTableOfContents(Ref<BookPage> page);
    Ref<ContentsBookPage> AddContentPage();
    void SetPageButtons();
    void ShowHideLeftPanel(bool show);
    void TurnBy(int step);
    void TurnPage(std::function<void()> action, PageTurnState state);
    void Cover(bool covered);

    bool pagesLoaded = false, turning = false;
};
