#pragma once

#include "engine/core/DateTime.h"
#include "game/menus/bookshelf/BookshelfBook.h"

class RararadiDrawing;
class StoryBookPage;

// The book of the levels, a page for each. The player's hero stands on the open one.
class BookshelfStoryBook : public BookshelfBook {
public:
    std::shared_ptr<Template> storyBookPageTemplate;
    std::shared_ptr<Template> blankPageTemplate;  // for levels that are not included; none: they are left out
    Ref<SceneObject> HubButton;                   // hidden: the world book leads to the village

    void SetupMainTitle() override;
    void ShowMarker(bool show) override;
    bool LoadRararadi();  // whether the hero is another than before
    void OnClick_HubButton();

protected:
    void Init() override;
    void SetSelectedPage() override;
    void ShowSelected() override;

private:
    Ref<StoryBookPage> StoryPageAt(int index) const;  // or none
    void PutHeroOnPage();

    Ref<RararadiDrawing> stickFigureDrawing;
    DateTime currStickFigureLastUpdate;
    bool wasOpened = false;
};
