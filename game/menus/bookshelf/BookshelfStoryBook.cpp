/*
 * Fills a book with level pages, opens it at the player's progress and puts the hero's drawing on
 * the open page. Init adds the pages in the order of the level table. The first ShowSelected picks
 * the opening page through SetSelectedPage; later ones keep the page that is selected by then.
 * PutHeroOnPage runs after a page is shown and also when the flag for a newly selected hero turns
 * true. Both routes share stickFigureDrawing, which LoadRararadi builds again only if the drawing
 * has changed.
 */
#include "game/menus/bookshelf/BookshelfStoryBook.h"

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "game/appflow/GameScreen.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/hero/RararadiDrawing.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/menus/bookshelf/StoryBookPage.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PageInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/NPCQuestController.h"

REFLECT(BookshelfStoryBook) {
    BASE(BookshelfBook);
    FIELD(storyBookPageTemplate);
    FIELD(blankPageTemplate);
    FIELD(HubButton);
    OPERATION(OnClick_HubButton);
}

void BookshelfStoryBook::Init() {
    auto table = LevelDetails::instance;
    if (!table)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "BookshelfStoryBook LevelDetails.instance is null");
    for (auto& level : table->levels) {
        // With no blankPageTemplate, a level that is not included gets no page. A page's index
        // therefore says nothing certain about its level number, and code that looks for a level
        // must read the page's own level.
        if (auto& look = table->Includes(level.number) ? storyBookPageTemplate : blankPageTemplate)
            AddPage(*look, std::make_shared<LevelPageInfo>(std::make_shared<LevelDetail>(level)));
    }
    if (HubButton) HubButton->SetActive(false);
    PlayerData::Instance().playerDataNewRararadiSelected.Is(true).Subscribe(this,
                                                                            [this] { PutHeroOnPage(); });
}

void BookshelfStoryBook::SetupMainTitle() {
    bookshelfUI->mainTitle = Localization::Get("BookshelfMenu/StoryBookTitle_Contents");
    bookshelfUI->mainTitleType = SketchbookBookType::StoryBook;
}

// The cast gives none for pages of another kind, such as contents pages, so callers must test the
// result even when the index is in range.
Ref<StoryBookPage> BookshelfStoryBook::StoryPageAt(int index) const {
    if (index < 0 || index >= int(bookPages.size())) return {};
    return dynamic_cast<StoryBookPage*>(bookPages[index].Get());
}

// A player who has passed the last level that is written finds the book open there.
void BookshelfStoryBook::SetSelectedPage() {
    int level = 1, stage = 1;
    PlayerData::Instance().TryGetStage(PlayerTitleData::PlayerTitleData_Key_CurrentStage, level, stage);
    // The last match wins, which relies on pages standing in ascending order of level. With
    // contents at index 0 and levels 1, 2 and 3 after it, current level 2 selects index 2, and
    // level 9 selects index 3. Without a match selectedPage stays as it was.
    for (int i = 0; i < int(bookPages.size()); i++)
        if (auto page = StoryPageAt(i); page && page->level <= level) selectedPage = i;
}

// Opening a page makes one of its stages the current one, so the book must not open at another one first.
void BookshelfStoryBook::ShowSelected() {
    if (!wasOpened) SetSelectedPage();
    wasOpened = true;
    BookshelfBook::ShowSelected();
    PutHeroOnPage();
}

void BookshelfStoryBook::PutHeroOnPage() {
    auto page = StoryPageAt(selectedPage);
    if (!page) return;
    // The result is ignored on purpose: false can also mean that the drawing is unchanged, and
    // then it must still move to the page now open.
    LoadRararadi();
    if (stickFigureDrawing) page->SetStickFigureDrawing(stickFigureDrawing);
}

void BookshelfStoryBook::ShowMarker(bool show) {
    for (int i = 0; i < int(bookPages.size()); i++) bookPages[i]->ShowMarker(show && i == selectedPage);
}

bool BookshelfStoryBook::LoadRararadi() {
    std::shared_ptr<DrawingData> drawn;
    if (!PlayerData::Instance().GetSelectedData(Player::GetLastSketchbookDrawingType(), drawn)) return false;
    std::string name = drawn->name.empty() ? Localization::Get("Drawing/DefaultName") : drawn->name;
    if (stickFigureDrawing) {
        // The name alone is not enough, since a drawing can be altered and keep its name; the date
        // catches that.
        if (stickFigureDrawing->object.name == name && currStickFigureLastUpdate == drawn->lastModified)
            return false;
        stickFigureDrawing->object.DestroyNow();
    }
    currStickFigureLastUpdate = drawn->lastModified;
    stickFigureDrawing = SceneObject::Create(name)->AddComponent<RararadiDrawing>();
    stickFigureDrawing->LoadDrawing(drawn, true, false, false);
    stickFigureDrawing->Complete();
    return true;
}

void BookshelfStoryBook::OnClick_HubButton() {
    if (NPCQuestController::Exists()) NPCQuestController::Instance().RefreshActiveQuest(false, NPCType::None);
    if (auto screen = GameScreen::Instance()) screen->LoadSceneByDefaults(Constants::Scene_PlayerHub);
}
