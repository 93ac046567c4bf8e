/*
 * Drives the bookshelf menu as a player would, pressing buttons and letting time run, and checks
 * progress, page turning, the walking marker and the start of a stage. OpenShelf::Open stores the
 * progress first and then loads the scene, because the books fill themselves from it shortly
 * afterwards. Tests then read the menu, the current story page and the saved player data, which
 * have to agree. A started stage is recognised by the game screen trying to load and by the name
 * of the next scene.
 */
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/services/HostedRecords.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Rectangle.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TransitionControl.h"
#include "game/menus/bookshelf/BookCarousel.h"
#include "game/menus/bookshelf/BookshelfBook.h"
#include "game/menus/bookshelf/BookshelfStoryBook.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/menus/bookshelf/BookshelfWorldBook.h"
#include "game/menus/bookshelf/LevelUnlockButton.h"
#include "game/menus/bookshelf/SlotItem.h"
#include "game/menus/bookshelf/StageNode.h"
#include "game/menus/bookshelf/StoryBookPage.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/PageInfo.h"
#include "game/progress/LevelDetails.h"
#include "game/services/VersionManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

// The real bookshelf, without the village behind it.
struct OpenShelf : PlayersDevice {
    // Members are built in the order of declaration, so Start has run before the others are made.
    PlayerData& player = Start();
    Complaints complaints;
    Ref<BookshelfUIControl> menu;
    Ref<StoryBookPage> page;

    // Runs after each test body while the members still exist, so a test also fails when it leaves
    // unusual complaints behind.
    ~OpenShelf() override { EXPECT_EQ(complaints.TakeUnusual(), std::vector<std::string>{}); }

    // The furthest stage is saved before the current one: saving an earlier stage later moves the
    // current stage but keeps the progress. The menu and page can be fetched only at the end, when
    // the scene has built them.
    void Open(const char* furthest, const char* current) {
        Localization::Import(*Resources::LoadFile("Localization.csv"));
        player.SaveCurrentStage(furthest);
        player.SaveCurrentStage(current);
        CatalogData::Instance().catalogDataLoaded = true;
        Scenes::Load("BookshelfMenu");
        Run(0.1f);  // the books are not filled yet
        // Has to be set between the two runs, after the scene has created the instance and before
        // the books are filled from it.
        LevelDetails::instance->levelsIncluded = {1};
        Run(0.5f);
        menu = BookshelfUIControl::Instance();
        page = Find::First<StoryBookPage>();
    }
    void Press(Ref<Button> button, float seconds) {
        button->Click();
        Run(seconds);
    }
    // Gives the number of the stage within 1 unit of the marker, or 0 while the marker is on its
    // way between two.
    int StageUnderMarker() const {
        for (auto& [number, node] : page->stages)
            if (Distance(node->transform.Position(), page->currentProgressMarker->transform.Position()) < 1)
                return number;
        return 0;
    }
    static Ref<Button> PlayButton() { return Find::First<LevelUnlockButton>()->playButton; }
    static bool IsLeaving() { return GameScreen::Instance()->tryingToLoad; }
    // Lists the slots in the order they are found. The button for adding friends is shown as "+"
    // and its info is not read.
    static std::vector<std::string> Hubs() {
        std::vector<std::string> names;
        for (auto& slot : Find::All<HubSlotItem>(true))
            names.push_back(slot->friendButton ? "+" : slot->info->GetName());
        return names;
    }
    void SetFriends(std::initializer_list<const char*> names) {
        std::vector<std::shared_ptr<FriendInfo>> friends;
        for (const char* name : names) {
            // The name doubles as the friend's id, so the same name in a later list means the same
            // friend.
            friends.push_back(std::make_shared<FriendInfo>());
            friends.back()->FriendPlayFabId = friends.back()->TitleDisplayName = name;
        }
        player.SetFriends(friends);
        Run(0.1f);
    }
};

TEST_F(OpenShelf, StagesOpenByProgressAndOnlyPassedOnesHaveAStar) {
    Open("Level_1x2", "Level_1x1");
    using enum StageStatus;
    // Stage 2 is the furthest, so 1 counts as passed and has a star, 2 is open without one, and 3
    // is closed.
    for (auto [number, status, stars] : {std::tuple{1, Current, 1}, {2, Available, 0}, {3, Unavailable, 0}}) {
        EXPECT_EQ(page->stages[number]->stageStatus.Get(), status) << number;
        EXPECT_EQ(page->stages[number]->stars, stars) << number;
    }
}

TEST_F(OpenShelf, TheHeroWalksOnToTheNewestStageOnlyOnce) {
    Open("Level_1x3", "Level_1x3");
    // The marker starts one stage back and walks, while the saved stage is already the new one.
    EXPECT_EQ(StageUnderMarker(), 2);
    EXPECT_EQ(player.CurrentStage(), "Level_1x3") << "also for a player who leaves meanwhile";
    Run(2);
    EXPECT_EQ(StageUnderMarker(), 3);
    Press(menu->rightPageButton, 1);
    Press(menu->leftPageButton, 0.7f);
    // Turning the page away and back must not start the walk again from stage 2.
    EXPECT_EQ(StageUnderMarker(), 3);
}

TEST_F(OpenShelf, AStageThatIsNotReachedIsWalkedToButNeitherPlayedNorRemembered) {
    Open("Level_1x1", "Level_1x1");
    Press(page->stages[3]->button, page->tweenTime);
    // The marker goes from node to node, one tweenTime for each leg: after the first it is at 2,
    // and later at 3.
    EXPECT_EQ(StageUnderMarker(), 2);
    Run(1);
    EXPECT_EQ(StageUnderMarker(), 3);
    EXPECT_FALSE(PlayButton()->interactable);
    // Calls the page directly, past the disabled button, since the page itself has to refuse too.
    page->Play();
    Run(0.1f);
    EXPECT_FALSE(IsLeaving());
    EXPECT_EQ(player.CurrentStage(), "Level_1x1");
    EXPECT_FALSE(player.IsPlayerPassedLevel(1, 1));
}

TEST_F(OpenShelf, ANodeOnlyChoosesAndThePlayButtonStarts) {
    Open("Level_1x3", "Level_1x1");
    Press(page->stages[2]->button, 1);
    EXPECT_FALSE(IsLeaving());
    Press(PlayButton(), 0.2f);
    EXPECT_TRUE(IsLeaving());
    EXPECT_EQ(NextScene::nextScene, "Level_1x2");
    EXPECT_TRUE(player.IsPlayerPassedLevel(1, 2)) << "an earlier stage takes no progress away";
}

TEST_F(OpenShelf, TheBottomButtonStartsTheStageToo) {
    Open("Level_1x3", "Level_1x1");
    // Two legs of walking, from 1 to 3, have to be over before the bottom button is looked at.
    Press(page->stages[3]->button, 1.5f);
    ASSERT_TRUE(menu->bottomButton->object.IsActive());
    Press(menu->bottomButton, 0.2f);
    EXPECT_TRUE(IsLeaving());
    EXPECT_EQ(NextScene::nextScene, "Level_1x3");
}

TEST_F(OpenShelf, StartingAStageResetsTheTweensButNotThoseOfTheInterface) {
    Open("Level_1x3", "Level_1x1");
    VersionManager::Instance().RemoteSettingsDevConfig.TweenReset = true;
    // The tween's callback keeps a copy of this pointer, so a count of 1 after the click shows
    // that the tween and its callback are gone. Both tweens last 9 seconds and no time runs, so
    // neither can have ended by itself.
    auto held = std::make_shared<int>();
    Tween::Value({}, 0.0f, 1.0f, 9, [held](float) {});
    Tween fading = Tween::Value({}, 0.0f, 1.0f, 9, [](float) {}).OfInterface();
    PlayButton()->Click();
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_TRUE(fading.Running());
}

TEST_F(OpenShelf, BeyondTheLastChapterThatIsWrittenThePagesAreBlank) {
    Open("Level_2x1", "Level_2x1");
    // Only chapter 1 is included, so the book opens there although the player has reached chapter
    // 2.
    EXPECT_EQ(menu->mainTitlePageNumber.Get(), 1);
    EXPECT_EQ(page->stages[3]->stars, 1);
    EXPECT_FALSE(menu->leftPageButton->interactable);
    size_t chapters = LevelDetails::instance->levels.size();
    // One press more than there are chapters, although from page 1 the last page is chapters - 1
    // turns away. The surplus presses must change nothing.
    for (size_t turns = 0; turns <= chapters; turns++) Press(menu->rightPageButton, 0.7f);
    EXPECT_EQ(menu->mainTitle.Get(), Format("Chapter {0}", chapters));
    EXPECT_FALSE(menu->rightPageButton->interactable);
    EXPECT_FALSE(Find::First<LevelUnlockButton>());
    EXPECT_FALSE(Find::First<StageNode>());
}

TEST_F(OpenShelf, TheWorldBookFollowsTheFriendsAndLeadsToMimisGarden) {
    Open("Level_1x1", "Level_1x1");
    using Names = std::vector<std::string>;
    SetFriends({"Ann", "Bo"});
    EXPECT_EQ(Hubs(), (Names{"[Player]", "Mimi", "Ann", "Bo", "+"}));
    EXPECT_TRUE(menu->rightPageButton->interactable) << "the buttons are still the story book's";
    SetFriends({"Bo", "Cy"});
    EXPECT_EQ(Hubs(), (Names{"[Player]", "Mimi", "Bo", "Cy", "+"}));
    // Bo leaves from before Cy, so the slots have to be matched to friends anew and not just cut
    // off at the end.
    SetFriends({"Cy"});
    EXPECT_EQ(Hubs(), (Names{"[Player]", "Mimi", "Cy", "+"})) << "it was made for Bo, and has to outlast him";

    menu->bookCarousel->ShiftRight();
    Run(1.2f);
    EXPECT_EQ(menu->mainTitlePageCount.Get(), 2);
    // Slot 1 is Mimi's, right after the player's own.
    Press(Find::All<HubSlotItem>()[1]->button, 0.1f);
    EXPECT_EQ(NextScene::nextScene, "RararadiHub");
}

TEST_F(OpenShelf, AWindowThatIsWidenedShowsNoSecondBook) {
    Window::Open({"test"});
    Open("Level_1x1", "Level_1x1");
    // Four times as wide as high. The left edge of the next book must still lie at or beyond the
    // right edge of the screen, with one pixel allowed for rounding.
    Window::SetResolution({1600, 400}, false);
    Run(0.1f);
    auto next = Find::First<BookshelfWorldBook>()->GetComponent<Rectangle>();
    EXPECT_GE(next->ShareToScreen({0, 0.5f}).x, Graphics::ScreenSize().x - 1);
}

TEST_F(OpenShelf, ALaidTrailJoinsTwoStagesAndShowsOnceTheSecondIsOpen) {
    Open("Level_1x2", "Level_1x1");
    page->stageTrailTemplate = Resources::Load<Template>("Interface/Kit/Shade");
    // The trail template is put in by hand, so the trails have to be laid by hand as well. A trail
    // carries the number of the stage where it ends.
    page->AddStageTrails();
    EXPECT_FALSE(Find::ByName("StageTrail_3"));
    auto trail = Find::ByName("StageTrail_2");
    ASSERT_TRUE(trail);
    // The trail runs along its own x axis, so the point at its full width is its far end.
    Vector3 end = trail->transform.PointToWorld({trail->GetComponent<Rectangle>()->Width(), 0, 0});
    EXPECT_LT(Distance(end, page->stages[2]->transform.Position()), 0.1f);
    page->stages[3]->SetStatus(1, 1, 3);
    EXPECT_TRUE(Find::ByName("StageTrail_3"));
}

TEST_F(OpenShelf, AnArrowPointsAtTheStageThatIsNextAndGoesAlongWithItsBook) {
    // Stage 1 is the last one played and stage 2 is open, which makes 2 the next.
    player.SaveFurthestStagePlayed("Level_1x1");
    Open("Level_1x2", "Level_1x1");
    auto arrow = page->stages[2]->arrow;
    ASSERT_TRUE(arrow->IsActive());
    menu->bookCarousel->ShiftRight();
    Run(1.2f);
    // The arrow's child has to travel with it when the carousel moves the book, and not stay at
    // the place where it was first shown.
    EXPECT_NEAR(arrow->Children()[0]->transform.Position().x, arrow->transform.Position().x, 0.1f);
}

TEST_F(OpenShelf, ContentsInFrontOfTheStoryLeadToItsChapters) {
    Open("Level_1x2", "Level_1x2");
    auto models = SceneObject::Create("Models");
    // The contents page is put together under an inactive parent, so it is not live in the scene
    // while its fields are still being filled in.
    models->SetActive(false);
    auto contents = SceneObject::Create("Contents", models);
    contents->AddComponent<Rectangle>()->FillParent(0);
    auto list = contents->AddComponent<ContentsStoryBookPage>();
    list->pageElement = SceneObject::Create("Slots", contents);
    list->grid = list->pageElement->AddComponent<GridLayout>();
    list->contentsSlotPrefab = Resources::Load<Template>("Interface/Bookshelf/HubSlot");
    // A copy of the story book is given the contents page and then takes the place of the original
    // template. The open books do not change by this; they have to be rebuilt.
    auto book = menu->bookTemplates[0]->Instantiate(models);
    book->GetComponent<BookshelfStoryBook>()->contentTemplate = Template::Of(contents);
    menu->bookTemplates[0] = Template::Of(book);
    for (const char* language : {"zh-CN", "en"})
        Localization::SetLanguage(language);  // the books are made anew
    Run(0.5f);
    // The page found by Open belonged to the old book.
    page = Find::First<StoryBookPage>();
    int chapters = int(LevelDetails::instance->levels.size()), firstChapter = menu->mainTitlePageNumber;
    // Four chapters fill a page, so 3 chapters need one page and 4 already need two.
    int pagesOfContents = chapters / 4 + 1;  // a full one is followed by the next
    EXPECT_EQ(menu->mainTitlePageCount.Get(), pagesOfContents + chapters);
    EXPECT_EQ(firstChapter, pagesOfContents + 1);

    // The book opens at the first chapter, so this many turns lead back to page 1.
    for (int turns = 0; turns < pagesOfContents; turns++) Press(menu->leftPageButton, 0.7f);
    EXPECT_EQ(menu->bottomStageTitle.Get(), "Contents");
    EXPECT_FALSE(Find::First<StageNode>());
    auto slots = Find::First<BookshelfStoryBook>()->object.GetComponentsInChildren<SlotItem>();
    ASSERT_EQ(slots.size(), 4u);
    Press(slots[0]->button, 3);
    EXPECT_EQ(menu->mainTitlePageNumber.Get(), firstChapter);
    // Reached through the contents, the chapter still shows the player at the current stage.
    EXPECT_EQ(StageUnderMarker(), 2);
}
