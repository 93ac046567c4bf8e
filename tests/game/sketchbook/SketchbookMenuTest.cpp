/*
 * Drives a whole sketchbook from the outside, as a player would: a test gives the player drawings,
 * opens the book, taps entries, tabs and dialog buttons, then looks at what the grid pages and the
 * player's data hold. Setup runs inside the callback given to Open, and a second Open without a
 * callback shows which changes outlived the first book. Many checks come in pairs for that reason,
 * one on the open page and one after reopening. Screens hold a fixed number of slots, so the
 * expected entry counts include empty ones.
 */
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "game/drawing/SketchbookDrawingPanel.h"
#include "game/hero/Player.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/EnhancementData.h"
#include "game/progress/Finds.h"
#include "game/sketchbook/dialogs/BlueprintDrawingActionsDialog.h"
#include "game/sketchbook/dialogs/ConfirmationPanel.h"
#include "game/sketchbook/dialogs/DrawingDialogs.h"
#include "game/sketchbook/grid/EnhancementSketchbookGridPage.h"
#include "game/sketchbook/spreads/SketchbookTab.h"
#include "tests/game/sketchbook/OpenBook.h"
#include "tests/support/FullDisk.h"

// Adds two shortcuts to the open book: one fills it with drawings of a single type, the other
// reads a page back as plain names that can be compared with a list.
struct SketchbookTest : OpenBook {
    void OpenWith(DrawingType type, const Names& names) {
        Open([&] {
            for (auto& name : names) Own(type, name);
        });
    }
    // Walks the entries in the order the grid returns them and leaves out the default ones. An
    // empty slot between two drawings therefore doesn't show: a drawing in slot 7 can directly
    // follow the one in slot 1.
    Names OnPage(Kind kind = Kind::Rararadi) {
        Names names;
        for (auto& entry : Page(kind)->grid->object.GetComponentsInChildren<BlueprintGridEntry>(true))
            if (!entry->defaultEntry) names.push_back(entry->drawing->name);
        return names;
    }
};

TEST_F(SketchbookTest, EveryKindComesBackAndLookingChoosesNothing) {
    Open([] {
        Own(DrawingType::Tree, "Oak");
        Own(DrawingType::Rararadi, "Al");
        PlayerData::Instance().SelectDrawing(Own(DrawingType::Rararadi, "Bo"));
    });
    // No setup this time, so the drawings and the selection checked below must come from what the
    // first opening left behind.
    Open();
    for (auto kind : book->SketchesSpread()->gridPageDrawingTypes) {
        ShowPage(kind);
        // Ready-made heroes come with the game: there is no slot to draw one.
        EXPECT_EQ(Page(kind)->GetEntryCount(), kind == Kind::RararadiPro ? 3 : 12);
    }
    EXPECT_EQ(OnPage(), (Names{"Al", "Bo"}));
    EXPECT_EQ(OnPage(Kind::Tree), Names{"Oak"});
    EXPECT_TRUE(Find::ByName("Tree tab"));  // though there is no blueprint for it
    EXPECT_FALSE(Find::ByName("Building tab"));
    // Closing the book on the ready-made heroes must not make them the remembered page. The book
    // falls back to Rararadi, and Bo is still selected after every page was looked at.
    ShowPage(Kind::RararadiPro);
    book->CloseSketchbook();
    EXPECT_EQ(Player::GetLastSketchbookDrawingType(), Kind::Rararadi);
    EXPECT_EQ(Selected()->name, "Bo");
}

TEST_F(SketchbookTest, AFoundDrawingIsInTheOpenBookAtOnce) {
    Open();
    // The drawing is queued first and only becomes the player's with the update. The book isn't
    // reopened in between, so the page has to take up the new drawing by itself.
    PlayerData::Instance().CollectDrawings.push_back({Kind::Tree, "OakTreeDrawing"});
    PlayerData::Instance().UpdateCollectDrawings();
    ASSERT_EQ(Owned(DrawingType::Tree).size(), 1u);
    EXPECT_EQ(OnPage(Kind::Tree), Owned(DrawingType::Tree));
}

TEST_F(SketchbookTest, TheFirstBlueprintCanBeDrawnFromThePausePage) {
    Open();
    auto buttonsShown = [&] {
        book->ToggleActive(true);
        book->TabToPage(SketchbookTabType::Paused);
        Wait();
        auto note = Find::First<SketchbookDrawingPanel>()->note;
        size_t count = note->GetComponentsInChildren<Button>().size();
        book->ToggleActive(false);
        Wait();
        // Read after the book was closed, so this must be the note's own flag and not whether it
        // can be seen. A hidden note counts as zero even if it holds buttons.
        return note->IsActiveSelf() ? count : 0;
    };
    EXPECT_EQ(buttonsShown(), 0u);
    PlayerData::Instance().AddPurchasedItemsToInventory(
        {Finds::NewInstance("PickaxeToolBlueprint", CatalogInfo::Catalog_Item_Blueprint)});
    EXPECT_EQ(buttonsShown(), 1u);
}

TEST_F(SketchbookTest, OnlyThePicturesInViewAreRead) {
    Names names;
    // Twenty-four heroes, Hero10 to Hero33, fill exactly two screens of 12. Two-digit numbers keep
    // the order by name the same as the order by number.
    for (int i = 10; i < 34; i++) names.push_back("Hero" + ToText(i));
    OpenWith(DrawingType::Rararadi, names);
    Open();
    auto read = [] {
        return std::ranges::count_if(PlayerData::Instance().GetSketchbookDrawings(Kind::Rararadi),
                                     [](auto& drawing) { return drawing->sprite.Get() != nullptr; });
    };
    EXPECT_EQ(read(), 0);
    ShowPage();
    Run(0.4f);
    EXPECT_EQ(read(), 12);
    // 24 drawings leave no free slot on two screens, so a third one of 12 empty slots is added: 36
    // entries.
    EXPECT_EQ(Page()->GetEntryCount(), 36);  // there is always room for one more
    EXPECT_FALSE(book->previousPageButton->IsActive());
    Vector3 firstPlace = Entry("Hero10")->transform.Position();
    book->NextScroll();
    Run(0.4f);
    EXPECT_EQ(read(), 24);
    // Hero22 is the thirteenth drawing and so the first on the second screen. After one scroll it
    // must stand where Hero10 stood before.
    EXPECT_LT(Distance(Entry("Hero22")->transform.Position(), firstPlace), 0.1f);
    book->NextScroll();
    // The second of these calls starts on the last screen, index 2, and must not go past it.
    book->NextScroll();
    EXPECT_EQ(Page()->currentScrollPage, 2);
    EXPECT_FALSE(book->nextPageButton->IsActive());
    // 23 drawings and one free slot fit into 24 entries. The third screen is dropped, and the page
    // showing it has to step back from 2 to 1.
    Entry("Hero33")->DeleteThis();
    EXPECT_EQ(Page()->currentScrollPage, 1) << "the last screen has gone";

    // Even with a row count of zero the check must finish and keep 24 entries, enough for the 23
    // drawings and a free slot.
    Page()->rows = 0;
    Page()->CheckGridContent();
    EXPECT_EQ(Page()->GetEntryCount(), 24);
}

TEST_F(SketchbookTest, FewDrawingsShareTheirPageAndManyGoOnBesideIt) {
    struct Case {
        int drawings, side, screens;
    };
    // A screen holds side times side cards. Four drawings still fit 2 by 2, the fifth forces 3 by
    // 3, and with eleven, two are left over for a second screen.
    for (auto& c : {Case{1, 2, 1}, Case{4, 2, 1}, Case{5, 3, 1}, Case{11, 3, 2}}) {
        Open([&] {
            // Drawings from the earlier cases are still owned, so only the missing ones are added:
            // the second case adds three to the one that is there. Counting from the current size
            // keeps the names distinct.
            while (int(Owned(DrawingType::Sword).size()) < c.drawings)
                Own(DrawingType::Sword, "S" + ToText(int(Owned(DrawingType::Sword).size()) + 10));
        });
        ShowPage();
        book->TabToEnhancements(BlueprintType::Tool);
        Wait();
        auto page = Find::First<BlueprintSketchbookGridPage>();
        auto& room = *page->grid->GetComponent<Rectangle>();
        auto cards = page->BlueprintEntries();
        ASSERT_EQ(int(cards.size()), c.drawings);
        for (size_t i = 0; i < cards.size(); i++) {
            Rectangle& card = *cards[i]->GetComponent<Rectangle>();
            EXPECT_NEAR(card.Width() * float(c.side), room.Width(), 40);
            // Cards past the first side times side must lie outside the visible area. For eleven
            // drawings these are indices 9 and 10.
            bool isOnFirstScreen = int(i) < c.side * c.side;
            EXPECT_EQ(room.Area().Contains(card.transform.LocalPosition().XY()), isOnFirstScreen) << i;
        }
        EXPECT_EQ(page->GetTotalPages() > 1, c.screens > 1) << c.drawings;
    }
}

TEST_F(SketchbookTest, ACopyFillsASlotOrReplacesADrawing) {
    OpenWith(DrawingType::Rararadi, {"Al", "Bo"});
    ShowPage();
    Tap("Bo");
    book->OnClickCopySketchButton();
    // Tapping the drawing that is being copied is no target: nothing is pasted and copy mode stays
    // on.
    Tap("Bo");
    EXPECT_TRUE(book->isCopyMode);
    // Slot 7 is empty, as only the first two are taken. The entry is kept to check later that the
    // same one holds the copy, not a new one or the next free slot.
    auto tapped = Page()->BlueprintEntries()[7];
    tapped->onClick.Raise();
    EXPECT_FALSE(book->isCopyMode);
    ShowPage();
    EXPECT_EQ(OnPage(), (Names{"Al", "Bo", "Bo1"}));
    EXPECT_EQ(Page()->BlueprintEntries()[7], tapped);
    EXPECT_EQ(tapped->drawing->name, "Bo1") << "it stays in the slot that the player chose";
    book->OnClickCopySketchButton();
    Tap("Al");
    Answer("Yes");
    // Al was occupied, so the paste asks first. The copy takes over Al's slot, which puts Bo2
    // ahead of Bo on the page, and it is called Bo2 because Bo1 is taken.
    EXPECT_EQ(OnPage(), (Names{"Bo2", "Bo", "Bo1"}));

    Open();
    EXPECT_EQ(Owned(), (Names{"Bo", "Bo1", "Bo2"}));
    EXPECT_EQ(Selected()->name, "Bo");
    // Comparing pixels shows that the replaced entry got Bo's picture and not just a new name over
    // Al's.
    EXPECT_TRUE(Entry("Bo2")->drawing->LoadTexture()->Pixels() == Selected()->LoadTexture()->Pixels());
}

TEST_F(SketchbookTest, ACopyThatTheDiskRefusesReplacesNothing) {
    // Must be alive before the write is tried. It fails the test if an error with other words is
    // logged, and also if this one never is.
    ExpectedErrors expected{"cannot be written"};
    OpenWith(DrawingType::Rararadi, {"Al", "Bo"});
    ShowPage();
    Tap("Bo");
    {
        // The inner block ends the disk trouble before the book is opened again, so the last check
        // sees what was really stored. The paste is called directly on Al, without the question
        // that a tap would raise.
        FullDisk full;
        book->ConfirmedPasteSketch(Entry("Al"));
    }
    EXPECT_EQ(OnPage(), (Names{"Al", "Bo"}));
    Open();
    EXPECT_EQ(Owned(), (Names{"Al", "Bo"}));
}

TEST_F(SketchbookTest, DeletingAsksSelectsAnotherAndSparesTheLast) {
    OpenWith(DrawingType::Rararadi, {"Al", "Bo", "Cy", "Di"});
    ShowPage();
    Tap("Al");
    book->OnClickDeleteSketchButton();
    Answer("No");
    // Only the first pair names its type; the others take it from there. Al can be tapped in the
    // first round only because the answer "No" above left it in place.
    for (auto [name, next] : {std::pair{"Al", "Bo"}, {"Bo", "Cy"}, {"Cy", "Di"}}) {
        Tap(name);
        book->OnClickDeleteSketchButton();
        Answer("Yes");
        EXPECT_TRUE(Entry(next)->selected) << "the one after " << name;
    }
    EXPECT_EQ(OnPage(), Names{"Di"});
    // Selected and focused are different things: Di was selected by the last deletion, but no
    // entry has the focus. Edit and copy work on the focused entry, so both must do nothing here.
    EXPECT_FALSE(book->focusedGridEntry);
    book->OnClickEditSketchButton();
    book->OnClickCopySketchButton();
    EXPECT_FALSE(SketchbookController::Visible() || book->isCopyMode);

    Tap("Di");
    book->OnClickDeleteSketchButton();
    EXPECT_FALSE(Dialogs::AnyOpen());
    // The button already refuses to delete the last drawing. Opening the dialog directly checks
    // that it refuses as well: it is answered with "Ok", and Di is still owned after reopening.
    DrawingDeleteConfirmDialog::Show(Entry("Di"));
    Answer("Ok");
    Open();
    EXPECT_EQ(Owned(), Names{"Di"});
}

TEST_F(SketchbookTest, TheMenusOfADrawingDoWhatTheySay) {
    OpenWith(DrawingType::Sword, {"Edge"});
    ShowPage(Kind::Sword);
    auto entry = Entry("Edge", Kind::Sword);
    entry->OpenDrawingActionMenu();
    Wait();
    auto& buttons = entry->drawingDialog->buttons;
    EXPECT_FALSE(buttons.back()->interactable) << "the only one cannot be deleted";
    buttons[2]->Click();
    EXPECT_EQ(Owned(DrawingType::Sword), (Names{"Edge", "Edge1"}));
    entry->CopyThis(Kind::Axe);
    // The copy keeps its plain name here, while the one among the swords became Edge1: a name only
    // has to be unique within its own kind.
    EXPECT_EQ(OnPage(Kind::Axe), Names{"Edge"});
    entry->OpenDrawingActionMenu();
    Entry("Edge", Kind::Axe)->OpenDrawingActionMenu();
    EXPECT_FALSE(entry->drawingDialog->isShown) << "only one is open, whichever page it is on";
    // Deleting is possible now because Edge1 is left. The page still has 12 entries afterwards, so
    // the slot is freed and not lost.
    DrawingActionDialog::Show(entry, true);
    Answer("Delete");
    EXPECT_EQ(OnPage(Kind::Sword), Names{"Edge1"});
    EXPECT_EQ(Page(Kind::Sword)->GetEntryCount(), 12);

    SelectDrawingTypeDialog::ShowDrawingActionDialog({Kind::Axe, Kind::Sword}, Entry("", Kind::Sword), false);
    Answer("Sword");
    EXPECT_TRUE(SketchbookController::Visible());
}

TEST_F(SketchbookTest, PagesTurnWhileTimeStandsStill) {
    Open();
    ShowPage();
    Time::SetScale(0);
    // Collects every active spread, so an old spread that isn't hidden when the page turns fails
    // the comparison just like a wrong one. Time is stopped, so turning must not depend on scaled
    // time.
    auto shown = [&] {
        Wait();
        Names names;
        for (auto& spread : book->spreads)
            if (spread->object.IsActive()) names.push_back(spread->object.name);
        return names;
    };
    // There is nothing before the sketches, so the book stays where it is.
    book->PreviousPage();
    EXPECT_EQ(shown(), Names{"Sketches"});
    book->NextPage();
    EXPECT_EQ(shown(), Names{"InksRararadi"});
    Find::ByName("ToolTab")->GetComponent<Button>()->Click();
    EXPECT_EQ(shown(), Names{"InksTool"});
    Find::ByName("PausedTab")->GetComponent<Button>()->Click();
    book->NextPage();
    EXPECT_EQ(shown(), Names{"Pause"});
    book->TabToPage(SketchbookTabType::Settings);
    EXPECT_EQ(shown(), Names{"Pause"});

    // Drawing is started from the pause spread, yet going back leads to the sketches, opened at
    // the kind that was to be drawn.
    desk->CreateNewDrawing(Kind::Tree, true, false);
    EXPECT_TRUE(SketchbookController::Visible());
    desk->OnClick_BackButton();
    EXPECT_EQ(shown(), Names{"Sketches"});
    EXPECT_TRUE(Page(Kind::Tree)->object.IsActive());
}

TEST_F(SketchbookTest, AnInkIsBoughtForTheChosenDrawing) {
    OpenWith(DrawingType::Pickaxe, {"Pick"});
    auto& purse = *PlayerData::Instance().currencyManager;
    purse.SetCurrency({{"GM", 20}});
    ShowPage();
    book->TabToEnhancements(BlueprintType::Tool);
    Wait();
    auto inks = Find::First<EnhancementSketchbookGridPage>();
    auto offers = inks->object.GetComponentsInChildren<EnhancementGridEntry>();
    ASSERT_EQ(offers.size(), 3u);
    // An ink can be picked before a drawing. Its price shows at once, but the button needs both
    // choices.
    offers[0]->onClick.Raise();
    EXPECT_EQ(inks->currencyCostText->text.Get(), "10");
    EXPECT_FALSE(inks->applyButton->interactable) << "no drawing is chosen";
    Find::First<BlueprintGridEntry>()->onClick.Raise();
    EXPECT_FALSE(offers[2]->IsEnabled()) << "it does not fit a pickaxe";
    // 20 gems less the price of 10 leave 10. The purchase also clears the chosen ink, so it has to
    // be picked again for the next check.
    inks->applyButton->Click();
    EXPECT_EQ(purse.Balance(CurrencyType::GM), 10);
    EXPECT_FALSE(inks->selectedEnhancement);
    offers[0]->onClick.Raise();
    EXPECT_FALSE(inks->applyButton->interactable) << "the drawing has it already";

    offers[1]->onClick.Raise();
    inks->applyButton->Click();  // as many gems as it costs are not enough
    EXPECT_FALSE(inks->applyButton->interactable) << "the purchase is being made";
    Answer("Cancel");
    EXPECT_EQ(purse.Balance(CurrencyType::GM), 10);
    EXPECT_TRUE(inks->applyButton->interactable);
    inks->applyButton->Click();
    Answer("Two");
    EXPECT_TRUE(inks->object.IsActive()) << "this is a page of the market";
    purse.SetCurrency({{"GM", 3}});
    // Three gems aren't enough, so the dialog only offers "OK" and the purse must stay as it was.
    inks->applyButton->Click();
    Answer("OK");  // there is nothing to choose
    EXPECT_EQ(purse.Balance(CurrencyType::GM), 3);

    book->TabToPage(BlueprintType::Tool);
    ShowPage(Kind::Pickaxe);
    EXPECT_TRUE(Entry("Pick", Kind::Pickaxe)->enhancementParent->IsActiveSelf())
        << "its card says so at once";
    // The ink stays when the drawing is changed.
    Edit("Pick", Kind::Pickaxe);
    // The edited drawing is kept under a new name. The ink must move along to Picker, while the
    // market has to forget its choice of Pick.
    Stroke({{400, 300}, {600, 300}});
    Keep("Picker");
    book->TabToEnhancements(BlueprintType::Tool);
    Wait();
    EXPECT_FALSE(inks->applyButton->interactable) << "the drawing that was chosen is no more";
    Open();
    EXPECT_EQ(Owned(DrawingType::Pickaxe), Names{"Picker"});
    ASSERT_TRUE(Selected(Kind::Pickaxe)->GetEnhancement());
    EXPECT_EQ(Selected(Kind::Pickaxe)->GetEnhancement()->Name(), "Ember ink");
    EXPECT_TRUE(Entry("Picker", Kind::Pickaxe)->enhancementParent->IsActiveSelf()) << "its card says so";
}

TEST_F(SketchbookTest, WhatTheFilterHidesTakesNoPageAndNoInk) {
    Open([] {
        // Nine swords fill one screen of 3 by 3, and the wrench, as the tenth card, needs a
        // second.
        for (int i = 10; i < 19; i++) Own(DrawingType::Sword, "S" + ToText(i));
        Own(DrawingType::Wrench, "Twisty");
    });
    ShowPage();
    book->TabToEnhancements(BlueprintType::Tool);
    Wait();
    auto page = Find::First<BlueprintSketchbookGridPage>();
    auto inks = Find::First<EnhancementSketchbookGridPage>();
    inks->object.GetComponentsInChildren<EnhancementGridEntry>()[0]->onClick.Raise();
    page->BlueprintEntries().back()->onClick.Raise();
    EXPECT_TRUE(inks->applyButton->interactable);
    page->ScrollPageTo(1);
    // Hiding wrenches leaves nine cards and one screen. The page must return from 1 to 0, and the
    // chosen wrench must no longer count as a choice, so the button goes off though an ink is
    // still picked.
    page->filterPanel->FilterChanged(false, Kind::Wrench);
    EXPECT_EQ(page->currentScrollPage, 0);
    EXPECT_FALSE(page->nextPageButton->IsActive());
    EXPECT_FALSE(inks->applyButton->interactable);
    page->filterPanel->FilterChanged(true, Kind::Wrench);
    EXPECT_TRUE(page->nextPageButton->IsActive());
}

TEST_F(SketchbookTest, APlaceholderKeepsATabsPlaceInItsColumn) {
    Open();
    auto column = [] { return SceneObject::Create("Column")->AddComponent<SketchbookSectionTabs>(); };
    book->leftTabs = column();
    book->rightTabsActive = column();
    book->rightTabsInactive = column();
    auto original = SceneObject::Create()->AddComponent<SketchbookTabPlaceholder>();
    book->menuTabPlaceholder = Template::Of(&original->object);
    // The template is taken first. The original then has to go, or the search at the end could
    // count it along with the placeholders that the book made.
    original->object.DestroyNow();
    // Settings has to be among the included types before its tab is set up and placed.
    book->includedTabTypes.insert(book->includedTabTypes.begin(), SketchbookTabType::Settings);
    book->SetupTab(SketchbookTabType::Settings);
    book->SetTabLocationBasedOnActive(SketchbookTabType::Settings);
    for (auto& placeholder : Find::All<SketchbookTabPlaceholder>(true)) placeholder->Refresh();
    EXPECT_EQ(book->leftTabs->object.GetComponentInChildren<SketchbookTab>()->object.name, "SettingsTab");
    EXPECT_EQ(Find::All<SketchbookTabPlaceholder>().size(), 2u);
}

TEST_F(SketchbookTest, AConfirmationPanelRunsOnlyTheAnswerGiven) {
    Start();
    auto panel = SceneObject::Create()->AddComponent<ConfirmationPanel>();
    panel->uiElement = panel->object.AddComponent<AnimatedElement>();
    panel->panelNameTM = SceneObject::Create()->AddComponent<Text>();
    panel->panelContentTM = SceneObject::Create()->AddComponent<Text>();
    std::string answers;
    panel->ShowPanel(
        "Leave", [&] { answers += "y"; }, [&] { answers += "n"; });
    // No content was given, so the panel falls back to the general question.
    EXPECT_EQ(panel->panelContentTM->text.Get(), Localization::Get("Dialogs/AreYouSure"));
    panel->OnClick_Yes();
    // Shown again without an action for "No". Answering "No" must cope with that and must not run
    // the one from the first showing, which would make the answers "yn".
    panel->ShowPanel("Leave", [&] { answers += "y"; });
    panel->OnClick_No();
    EXPECT_EQ(answers, "y");
    EXPECT_FALSE(panel->isConfirmPanelActive());
}
