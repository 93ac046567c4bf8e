#pragma once

#include <memory>
#include <string>

#include "game/foundation/ValidatedBehaviour.h"

class BookshelfBook;
class BookshelfUIControl;
class PageInfo;
class Template;

// A page of a book on the shelf. While it is open, the menu's titles, button and side panels are its own.
class BookPage : public ValidatedBehaviour {
public:
    std::string bottomTitle;
    std::string mainTitle;  // empty: that of the book
    bool hasBottomButton = true;
    std::string bottomButtonText;
    Ref<SceneObject> pageElement;  // what is seen of it
    std::shared_ptr<Template> leftUITemplate, rightUITemplate;

    Ref<BookshelfBook> parentBook;
    std::shared_ptr<PageInfo> info;
    bool valid = true;  // it counts among the book's pages
    bool ready = false;

    virtual void SetBookshelf(Ref<BookshelfUIControl> menu);
    virtual void SetInfo(std::shared_ptr<PageInfo> pageInfo);
    virtual void Select();         // the book turns to it
    virtual bool OnSelection();    // false: it cannot be opened
    virtual bool Show(bool show);  // whether there is anything to show
    virtual void ShowMarker(bool show) {}
    virtual bool IsPlayable() const { return false; }
    void Remove();

protected:
    virtual void SetupMainTitle();
    virtual void SetupBottomTitle();
    virtual void SetupBottomButton();
    Ref<SceneObject> SetupBookshelfLeftSideUI();  // the pages of a book share one panel
    void SetupBookshelfRightSideUI();

    Ref<BookshelfUIControl> bookshelfUI;
    Ref<SceneObject> leftUI, rightUI;
};

// Keeps the place of a chapter that has not been written.
class BlankBookPage : public BookPage {
public:
    void SetInfo(std::shared_ptr<PageInfo> pageInfo) override;
};

// Stands for a hub in the world book's contents, and is never seen itself.
class WorldBookPage : public BookPage {
public:
    void Select() override;  // travels there

    void OnStart() override;
};
