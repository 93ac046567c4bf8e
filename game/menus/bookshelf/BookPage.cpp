#include "game/menus/bookshelf/BookPage.h"

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/menus/bookshelf/BookshelfBook.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/menus/bookshelf/LevelProgressPanel.h"
#include "game/playerdata/PageInfo.h"
#include "game/progress/LevelDetails.h"

REFLECT(BookPage) {
    FIELD(hasBottomButton);
    FIELD(bottomButtonText);
    FIELD(pageElement);
    FIELD(leftUITemplate);
    FIELD(rightUITemplate);
}

REFLECT(BlankBookPage) { BASE(BookPage); }
REFLECT(WorldBookPage) { BASE(BookPage); }

void BookPage::SetBookshelf(Ref<BookshelfUIControl> menu) {
    bookshelfUI = menu;
    ready = true;
}

void BookPage::SetInfo(std::shared_ptr<PageInfo> pageInfo) {
    info = std::move(pageInfo);
    if (!info) return;
    object.name = info->GetName() + "WorldPage";
    bottomTitle = info->Title();
}

void BookPage::Select() {
    if (bookshelfUI) bookshelfUI->Select(this);
}

bool BookPage::OnSelection() {
    TimeController::ResumeTime("BookPage:OnSelection");
    if (!valid || !object.IsActiveSelf()) return false;
    if (!bookshelfUI) {
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "BookshelfBook OnSelection bookshelfUI is null");
        return false;
    }
    SetupBookshelfLeftSideUI();
    SetupBookshelfRightSideUI();
    SetupBottomButton();
    bookshelfUI->settingsButtonText = Localization::Get("BookshelfMenu/SettingsButton");
    SetupBottomTitle();
    SetupMainTitle();
    return true;
}

bool BookPage::Show(bool show) {
    if (!object.IsActiveSelf()) return false;
    if (pageElement) pageElement->SetActive(show);
    return true;
}

void BookPage::Remove() {
    valid = false;
    if (parentBook) parentBook->RemovePage(this);
    object.SetActive(false);
}

// At once: the next page may look for a panel in this very frame.
static void EmptySidePanel(SceneObject& container) {
    container.SetActive(false);
    for (auto& child : container.Children()) child->DestroyNow();
}

Ref<SceneObject> BookPage::SetupBookshelfLeftSideUI() {
    if (!bookshelfUI || !bookshelfUI->leftUI) return {};
    SceneObject& container = bookshelfUI->leftUI->object;
    if (!leftUITemplate) {
        EmptySidePanel(container);
        return {};
    }
    container.SetActive(true);
    if (!leftUI) {
        auto shared = container.GetComponentInChildren<LevelProgressPanel>(true);
        leftUI = shared ? Ref<SceneObject>(&shared->object) : leftUITemplate->Instantiate(&container);
    }
    leftUI->SetActive(true);
    return leftUI;
}

void BookPage::SetupBookshelfRightSideUI() {
    auto container = bookshelfUI->rightUI;
    if (!container) return;
    if (!rightUITemplate) return EmptySidePanel(*container);
    if (!rightUI) rightUI = rightUITemplate->Instantiate(container);
    container->SetActive(true);
    rightUI->SetActive(true);
}

void BookPage::SetupMainTitle() {
    if (!mainTitle.empty())
        bookshelfUI->mainTitle = mainTitle;
    else if (parentBook)
        parentBook->SetupMainTitle();
}

void BookPage::SetupBottomTitle() { bookshelfUI->bottomLevelTitle = bottomTitle; }

void BookPage::SetupBottomButton() {
    bookshelfUI->bottomButton->clicked.RemoveListeners();
    bookshelfUI->bottomButton->object.SetActive(hasBottomButton);
    bookshelfUI->bottomButtonText = bottomButtonText;
}

void BlankBookPage::SetInfo(std::shared_ptr<PageInfo> pageInfo) {
    BookPage::SetInfo(std::move(pageInfo));
    auto* chapter = dynamic_cast<LevelPageInfo*>(info.get());
    if (!chapter || !chapter->level) return;
    object.name = info->GetName() + "BlankPage";
    mainTitle = Format(Localization::Get("BookshelfMenu/StoryBookLevelDefault"), chapter->level->number);
    bottomTitle = Localization::Get("BookshelfMenu/StoryBookTitle_Blank");
}

void WorldBookPage::OnStart() {
    valid = false;
    object.SetActive(false);
    if (bookshelfUI) bookshelfUI->SetPageCount();
}

void WorldBookPage::Select() {
    if (auto screen = GameScreen::Instance(); screen && !screen->tryingToLoad) screen->LoadHub(info);
}
