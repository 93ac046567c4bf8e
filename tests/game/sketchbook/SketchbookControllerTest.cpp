/*
 * Plays the drawing desk from end to end: requests for a drawing, keeping and discarding, closing
 * the window in mid-work, sharing, a full disk, guides, colors and sound. Requests go through Ask,
 * which counts the answers, while stored drawings are opened with Edit from the book. The desk
 * stops game time while it is up, so several tests end by checking that time runs again. What was
 * stored is judged by names and by painted pixels, mostly after another start.
 */
#include "engine/core/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "game/audio/FMODController.h"
#include "game/audio/VolumeController.h"
#include "game/drawing/ColorBuddyButton.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/GlitterDrawing.h"
#include "game/drawing/TexturePainter.h"
#include "game/sketchbook/guides/SketchbookGuidePanel.h"
#include "tests/game/sketchbook/OpenBook.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Listening.h"

// The counter goes up whenever a request made by Ask is answered, so it shows whether those who
// asked were told, and how often.
struct DrawingModeTest : OpenBook {
    int told = 0;

    void Ask(Kind kind = Kind::Rararadi) {
        desk->CreateNewDrawing(kind, false, true, [this] { told++; });
        Wait();
    }
    // Two lines at different heights, such as 300 and 500, lie apart, so the second one adds to
    // the number of painted pixels.
    void Line(float y) { Stroke({{400, y}, {600, y}}); }
    void CloseWindow() {  // and the next start
        loop->Quit();
        // The loop gets one more frame after Quit, before the next start replaces everything.
        loop->Step(0.02f);
        Open();
    }
    // Counts the pixels with any paint in the stored picture. The file must be there, as a missing
    // picture is not handled.
    static long Painted(const std::shared_ptr<DrawingData>& drawing) {
        auto picture = drawing->LoadTextureFromFile();
        return std::ranges::count_if(picture->Pixels(), [](Color32 pixel) { return pixel.a > 0; });
    }
};

TEST_F(DrawingModeTest, TheFirstHeroIsDrawnOnceForAllWhoAsk) {
    Open();
    Ask();
    // The second request joins the first: one hero is drawn, and both are told.
    Ask();
    EXPECT_EQ(Time::Scale(), 0);
    // There is no way back while the game still needs its first hero.
    desk->OnClick_BackButton();
    EXPECT_TRUE(SketchbookController::Visible());
    DrawingManager::instance->SetColor(Color::Red);
    desk->UpdateLineThickness(1);
    Stroke({{400, 300}, {600, 300}, {600, 350}});
    desk->OnClick_CompleteButton();  // under the name that was suggested
    EXPECT_EQ(told, 2);
    EXPECT_FALSE(SketchbookController::Visible() || book->isSketchbookActive());
    EXPECT_EQ(Time::Scale(), 1);

    Open();
    // One name in the list shows that two requests did not make two heroes.
    EXPECT_EQ(Owned(), Names{"Doodle"});
    std::map<uint32_t, int> colors;
    auto picture = Selected()->LoadTextureFromFile();
    // With alpha in the lowest byte, opaque red counts under 0xff0000ff and untouched paper under
    // 0. A third key would mean blurred edges or traces of the paper.
    for (Color32 pixel : picture->Pixels()) colors[pixel.r << 24 | pixel.g << 16 | pixel.b << 8 | pixel.a]++;
    EXPECT_EQ(colors.size(), 2u);  // exactly red, and nothing where the paper was
    EXPECT_GT(colors[0xff0000ff], 10000);
    EXPECT_GT(colors[0], 900000);
}

TEST_F(DrawingModeTest, ARequestWaitsForTheDrawingThatIsOnTheDesk) {
    Open();
    Ask(Kind::Sword);
    Line(300);
    // The sword is half drawn, so the axe has to wait. Keeping "Pointy" stores the sword, and the
    // page that follows is for the axe.
    Ask(Kind::Axe);
    Keep("Pointy");
    EXPECT_EQ(Owned(DrawingType::Sword), Names{"Pointy"});
    Line(300);
    Keep("Choppy");
    EXPECT_EQ(Owned(DrawingType::Axe), Names{"Choppy"});
    EXPECT_EQ(told, 2);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(DrawingModeTest, GlitterAloneIsNotDroppedWithoutAsking) {
    Open([] { Own(DrawingType::Rararadi, "Plain"); });
    Edit("Plain");
    // Glitter is no pencil line, so a check that looked at lines alone would close here without a
    // question.
    desk->EnableGlitterDrawing(true);
    Line(300);
    desk->OnClick_BackButton();
    Answer("Save");
    Edit("Plain");
    // Nothing was touched after the save, so no dialog may come; an open question would leave the
    // desk visible.
    desk->OnClick_BackButton();
    EXPECT_FALSE(SketchbookController::Visible()) << "nothing has changed this time";
}

TEST_F(DrawingModeTest, ANewNameAloneIsNotDroppedWithoutAsking) {
    Open([] { Own(DrawingType::Rararadi, "Bo"); });
    // Opens "Bo", types a name and goes back. An empty answer means that no question is expected;
    // if one came, the desk would still be there and the check below would fail.
    auto rename = [&](const char* name, const char* answer) {
        Edit("Bo");
        desk->drawingName->SetValue(name);
        desk->OnClick_BackButton();
        if (*answer) Answer(answer);
        EXPECT_FALSE(SketchbookController::Visible()) << name;
    };
    // An emptied field does not count as a new name.
    rename("", "");
    rename("Bob", "Discard");
    EXPECT_EQ(Owned(), Names{"Bo"});
    Edit("");
    desk->drawingName->SetValue("Nobody");
    desk->OnClick_BackButton();
    EXPECT_FALSE(SketchbookController::Visible()) << "there is nothing to keep";

    Edit("Bo");
    desk->drawingName->SetValue("Zip");
    // On closing, nobody can be asked whether to rename. The drawing is stored a second time as
    // "Zip" and "Bo" stays; answering "Save" further down does rename it.
    CloseWindow();
    EXPECT_EQ(Owned(), (Names{"Bo", "Zip"}));
    rename("Bob", "Save");
    EXPECT_EQ(Owned(), (Names{"Bob", "Zip"}));
}

TEST_F(DrawingModeTest, WhoClosesTheWindowFindsTheDrawingBesideTheStoredOnes) {
    Open([] { Own(DrawingType::Rararadi, "Bo"); });
    // Kept sorted, as the stored names are listed in order; upper_bound finds the place for a new
    // one.
    Names owned{"Bo"};
    // Takes the name that closing should add, or "" for none. The selected hero must still be "Bo"
    // with his 64 pixels, and the added ones must hold a real line.
    auto closeWindow = [&](const char* added) {
        CloseWindow();
        if (*added) owned.insert(std::ranges::upper_bound(owned, added), added);
        EXPECT_EQ(Owned(), owned);
        EXPECT_EQ(Selected()->name, "Bo");
        for (auto& hero : PlayerData::Instance().GetSketchbookDrawings(Kind::Rararadi))
            if (hero == Selected())
                EXPECT_EQ(Painted(hero), 64) << "as it was";
            else
                EXPECT_GT(Painted(hero), 500) << hero->name;
    };
    Edit("");
    closeWindow("");
    Edit("");
    Line(300);
    // The name is taken, so the drawing is stored as "Bo1" and does not replace the hero.
    desk->drawingName->SetValue("Bo");
    closeWindow("Bo1");
    Edit("");
    desk->EnableGlitterDrawing(true);
    Line(300);
    // Glitter is enough to be worth storing, and the untouched name field supplies "Doodle".
    closeWindow("Doodle");
    Edit("Bo");
    closeWindow("");
    // The page was cleared and a new line begun, with the finger still down when the window
    // closes. The line counts, and as "Bo" and "Bo1" are taken it becomes "Bo2".
    Edit("Bo");
    desk->OnClick_ClearButton();
    Answer("Yes");
    Input::Feed({.kind = Input::Happening::TouchDown, .position = {400, 300}});
    loop->Step(0.02f);
    Input::Feed({.kind = Input::Happening::TouchMove, .position = {600, 300}});
    loop->Step(0.02f);
    closeWindow("Bo2");
    // Lifts the finger that was left down, so that the strokes below start with a fresh touch.
    Input::Feed({.kind = Input::Happening::TouchUp, .position = {600, 300}});

    Edit("Pip", Kind::RararadiPro);
    Line(300);
    // The window closes while the desk still waits for an answer. The changed hero is stored among
    // the player's own as "Pip", and the ready-made one stays without changes.
    desk->OnClick_BackButton();
    Wait();
    closeWindow("Pip");
    EXPECT_FALSE(Selected(Kind::RararadiPro)->hasChanges);
    EXPECT_EQ(Settings::GetText("SelectedRararadiType"), "RararadiPro") << "whom the player chose last";
}

TEST_F(DrawingModeTest, WhoClosesTheWindowBeforeThereIsAHeroIsAskedForHimAgain) {
    // Reads what the page shows at this moment, not what is stored.
    auto onDesk = [this] { return desk->sketchbookRenderTexture->Read()->Pixels(); };
    Open();
    Ask();
    // The look of an untouched page, for the comparisons further down.
    auto empty = onDesk();
    desk->UpdateLineThickness(1);
    Line(300);
    DrawingManager::instance->SetColor(Color::White);
    // Erases across the middle of the line. The gap has to come back as well, so lines and erasing
    // must both be remembered.
    Stroke({{500, 200}, {500, 400}});
    desk->drawingName->SetValue("Zip");
    Wait();
    auto drawn = onDesk();
    for (int i = 0; i < 2; i++) {  // also when nothing was added the next time
        CloseWindow();
        // The unfinished hero is not among the drawings. He waits apart until someone asks for a
        // hero again.
        EXPECT_EQ(Owned(), Names{});
        Ask();
        EXPECT_TRUE(onDesk() == drawn);
        EXPECT_EQ(desk->drawingName->Value(), "Zip");
    }
    Wait();  // as the tick does
    desk->OnClick_CompleteButton();
    EXPECT_EQ(Owned(), Names{"Zip"});
    EXPECT_GT(Painted(Selected()), 1000);

    // Neither a finished hero nor a reset may leave the old page behind, or the next first hero
    // would begin with someone else's lines.
    PlayerData::Instance().ResetAllDrawings();
    Open();
    Ask();
    EXPECT_TRUE(onDesk() == empty) << "he is no longer the first";
    Line(300);
    CloseWindow();
    PlayerData::Instance().ResetAllDrawings();
    Ask();
    EXPECT_TRUE(onDesk() == empty) << "all starts over";

    Open();
    // The first line is a usable name but the rest is no picture. The record is then ignored as a
    // whole, so the name is "Doodle" and not "Zip".
    ASSERT_TRUE(Files::Write("SketchbookDrawings/UnfinishedHero", "Zip\nno picture"));
    Ask();
    EXPECT_TRUE(onDesk() == empty);
    EXPECT_EQ(desk->drawingName->Value(), "Doodle");
}

TEST_F(DrawingModeTest, WhoClosesTheWindowOverAToolsFirstDrawingHasIt) {
    Open();
    Ask(Kind::Sword);
    Line(300);
    // A cleared name field must not cost the player the drawing, so the sword is stored all the
    // same.
    desk->drawingName->SetValue("");
    CloseWindow();
    EXPECT_EQ(Owned(DrawingType::Sword).size(), 1u);
}

TEST_F(DrawingModeTest, WhatIsSharedIsStored) {
    Open([] { Own(DrawingType::Rararadi, "Bo"); });
    // Adds a line, shares the drawing and closes whatever dialog the sharing opened.
    auto share = [&](float y) {
        Edit("Bo");
        Line(y);
        desk->OnClick_ShareButton();
        Wait();
        Dialogs::HideAll(true);
        Wait();
    };
    share(300);
    desk->OnClick_BackButton();
    EXPECT_FALSE(SketchbookController::Visible()) << "there is nothing to bin";
    EXPECT_GT(Painted(Selected()), 1000);
    share(500);
    // After the undo the page differs from what sharing stored, so going back has to ask again.
    desk->OnClick_UndoButton();
    Wait();
    desk->OnClick_BackButton();
    Answer("Save");
    EXPECT_FALSE(SketchbookController::Visible());
}

TEST_F(DrawingModeTest, ARequestWithoutAPageLetsTheGameGoOn) {
    Open();
    // The book has no page for this kind. The request is answered at once; otherwise the caller
    // would wait forever with time standing still.
    Ask(Kind::Friend);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(DrawingModeTest, AHeroIsAskedForUntilTheBookIsThere) {
    Open();
    book->object.DestroyNow();
    Ask();
    // Without a book the request stays open and is not answered. It is taken up when a new book
    // appears, without a second Ask.
    EXPECT_EQ(told, 0);
    Resources::Load<Template>("Interface/Sketchbook/Book")->Instantiate();
    Wait();
    EXPECT_TRUE(SketchbookController::Visible());
}

TEST_F(DrawingModeTest, ItSaysWhatIsMissing) {
    Open([] { Own(DrawingType::Rararadi, "Bo"), Own(DrawingType::Sword, "Edge"); });
    Edit("");
    // Tries to keep the page under a name and returns the hint that refused it, or "kept" when the
    // desk has closed.
    auto hintAfter = [&](const char* name) {
        Keep(name);
        return SketchbookController::Visible() ? desk->drawingNameHint->text.Get() : "kept";
    };
    EXPECT_EQ(hintAfter("Al"), "Draw something first");
    Line(300);
    DrawingManager::instance->SetColor(Color::White);
    desk->UpdateLineThickness(1);
    // Reaches 20 beyond both ends of the line, so that no paint is left. The undo after it brings
    // the line back.
    Stroke({{380, 300}, {620, 300}});
    EXPECT_EQ(hintAfter("Al"), "Draw something first") << "all was erased";
    desk->OnClick_UndoButton();
    Wait();
    EXPECT_EQ(hintAfter(""), "Give it a name. How about this one?");
    EXPECT_EQ(desk->drawingName->Value(), "Doodle") << "who cannot write taps the tick once more";
    // As long as the suggested name stands untouched, typing replaces it: of "DooZdle" just the
    // new letter remains.
    desk->drawingName->SetValue("DooZdle");
    EXPECT_EQ(desk->drawingName->Value(), "Z") << "the name gives way to the first letter";
    EXPECT_EQ(hintAfter("Bo"), "Another drawing has that name");
    // The space, the slash and the number sign are dropped; letters and digits stay.
    desk->drawingName->SetValue("Sir Bo/#1");
    EXPECT_EQ(desk->drawingName->Value(), "SirBo1");
    // A sword has this name, but names need to differ only within a kind, so a hero may have it
    // too.
    EXPECT_EQ(hintAfter("Edge"), "kept");
    EXPECT_TRUE(book->isSketchbookActive());
    EXPECT_EQ(Time::Scale(), 0);
}

TEST_F(DrawingModeTest, ChangingAHeroLeavesTheOthersAlone) {
    Open([] { Own(DrawingType::Rararadi, "First"); });
    Edit("");
    Line(500);
    desk->drawingName->SetValue("Shared");
    // Sharing stores the drawing as "Shared". Keeping it as "Another" must rename that one, which
    // is why two names are listed below and not three.
    desk->OnClick_ShareButton();
    Wait();
    EXPECT_TRUE(Dialogs::AnyOpen()) << "where the shared picture is";
    Dialogs::HideAll(true);
    Stroke({{450, 300}, {450, 500}});
    Keep("Another");
    EXPECT_EQ(Owned(), (Names{"Another", "First"}));
    EXPECT_EQ(Entry("Another")->drawing, Selected());
    auto painted = Selected()->LoadTextureFromFile()->Pixels();

    Edit("Another");
    Stroke({{550, 300}, {550, 500}});
    Keep("Second");
    auto changed = Selected()->LoadTextureFromFile()->Pixels();
    size_t more = 0, gone = 0;
    for (size_t i = 0; i < painted.size(); i++) {
        more += changed[i].a > painted[i].a;
        gone += changed[i].a < painted[i].a;
    }
    // The new stroke has to add paint without taking away what was there, so no pixel may lose
    // alpha.
    EXPECT_GT(more, 1000u);
    EXPECT_EQ(gone, 0u);

    // First the hero is kept unchanged, then a line is drawn and discarded. After a restart the
    // pixels must equal those from before both.
    Edit("Second");  // only to look at it
    Keep("Second");
    Edit("Second");
    Line(200);
    desk->OnClick_BackButton();
    Answer("Discard");
    EXPECT_FALSE(SketchbookController::Visible());
    Open();
    EXPECT_EQ(Owned(), (Names{"First", "Second"}));
    EXPECT_TRUE(Selected()->LoadTextureFromFile()->Pixels() == changed);
    EXPECT_EQ(Painted(Entry("First")->drawing), 64);
}

TEST_F(DrawingModeTest, OnAFullDiskTheDrawingStaysOnThePage) {
    ExpectedErrors expected{"cannot be written"};
    // Fails to keep the drawing on a full disk, then keeps it with room, and returns the painted
    // pixels found after a restart.
    auto keepWhenThereIsRoom = [&](const char* name) {
        Names before = Owned();
        desk->drawingName->SetValue(name);
        {
            // Full until the closing brace, so the Keep below succeeds.
            FullDisk full;
            desk->OnClick_CompleteButton();
        }
        Wait();
        EXPECT_TRUE(SketchbookController::Visible());
        EXPECT_TRUE(Dialogs::AnyOpen()) << "the player is told";
        EXPECT_EQ(Owned(), before);
        Dialogs::HideAll(true);
        Keep(name);
        Open();
        // One name also in the second round: there "Bo" is renamed to "SirBo" and does not stay
        // beside him.
        EXPECT_EQ(Owned(), Names{name});
        return Painted(Selected());
    };
    Open();
    Ask();
    Line(300);
    long painted = keepWhenThereIsRoom("Bo");
    EXPECT_GT(painted, 1000);
    // The failed attempt must not answer the request; the later success does so once.
    EXPECT_EQ(told, 1);
    Edit("Bo");
    Line(500);
    EXPECT_GT(keepWhenThereIsRoom("SirBo"), painted + 1000);
}

TEST_F(DrawingModeTest, NothingIsPaintedThroughWhatCoversThePage) {
    Open();
    Ask();
    auto& history = DrawingManager::instance->actionHistory;
    // The pencil goes first, then glitter. As size_t(glitter) is 0 and then 1, the history must
    // hold 0 actions after the covered stroke and 1 after the line, then 1 and 2.
    for (bool glitter : {false, true}) {
        desk->EnableGlitterDrawing(glitter);
        // The open guide panel lies over the point where the next stroke falls, and that stroke
        // must not reach the page.
        desk->guideToggle->SetOn(true);
        Wait();
        Stroke({{500, 140}, {520, 140}});
        EXPECT_EQ(history.size(), size_t(glitter));
        desk->guideToggle->SetOn(false);
        Wait();
        Line(300);
        ASSERT_EQ(history.size(), size_t(glitter) + 1);
        EXPECT_EQ(history.back().type == DrawingManager::ActionType::AddGlitter, glitter);
    }
    desk->OnClick_ClearButton();
    Answer("No");
    EXPECT_EQ(history.size(), 2u);
    desk->OnClick_ClearButton();
    Answer("Yes");
    EXPECT_FALSE(DrawingManager::instance->HasDrawing());
}

TEST_F(DrawingModeTest, AReadyMadeHeroIsTracedChangedAndReverted) {
    Open();
    Edit("Pip", Kind::RararadiPro);
    // A ready-made hero not yet changed is offered as a guide to trace, and the page itself is
    // empty.
    EXPECT_FALSE(DrawingManager::instance->HasDrawing());
    EXPECT_TRUE(desk->guideImage->object.IsActive());
    Line(300);
    Keep("Mine");
    long traced = Painted(Selected(Kind::RararadiPro));
    // Keeping him once more without a stroke must not alter the picture or lose the mark that he
    // was changed.
    Edit("Mine", Kind::RararadiPro);
    Keep("Mine");
    Open();
    EXPECT_TRUE(Selected(Kind::RararadiPro)->hasChanges);
    EXPECT_EQ(Painted(Selected(Kind::RararadiPro)), traced);

    Edit("Mine", Kind::RararadiPro);
    desk->RestoreSketchbookDrawing();
    Answer("Yes");
    // The restored hero is called "Pip" again, so typing "Mine" is a change and going back asks.
    // "Cancel" leaves the desk open for the next steps.
    desk->drawingName->SetValue("Mine");
    desk->OnClick_BackButton();
    Answer("Cancel");
    desk->drawingName->SetValue("Pip");
    desk->OnClick_CompleteButton();
    EXPECT_EQ(Selected(Kind::RararadiPro)->name, "Pip");
    EXPECT_FALSE(Selected(Kind::RararadiPro)->hasChanges);
    // The full ready-made picture covers far more than one traced line; five times is a wide
    // margin.
    EXPECT_GT(Painted(Selected(Kind::RararadiPro)), 5 * traced);
}

TEST_F(DrawingModeTest, WhatWasPaintedOnAReadyMadeHeroStays) {
    using GuideType = SketchbookGuideEntry::sketchbookGuideType;
    auto selected = [] { return Selected(Kind::RararadiPro); };
    Open();
    // One hero is painted with the pencil and the other with glitter, as both must survive being
    // opened again.
    for (std::string name : {"Pip", "Mimi"}) {
        Edit(name, Kind::RararadiPro);
        desk->EnableGlitterDrawing(name == "Mimi");
        Line(300);
        Keep(name);
        long painted = Painted(selected());

        Edit(name, Kind::RararadiPro);
        // Once the player has painted on him, he opens with that painting and without the guide,
        // which a click on its button brings back.
        EXPECT_FALSE(desk->guideImage->object.IsActive());
        for (auto& guide : desk->guidePanel->Buttons())
            if (guide->guideType == GuideType::proGuide) guide->OnButtonClick();
        EXPECT_TRUE(desk->guideImage->object.IsActive());
        Line(500);
        Keep(name);
        EXPECT_GT(Painted(selected()), painted);
    }
}

TEST_F(DrawingModeTest, TheGuideAndItsLayerAreRemembered) {
    Open();
    Ask();
    EXPECT_FALSE(desk->guideImage->object.IsActive());
    desk->guidePanel->Buttons().front()->OnButtonClick();
    desk->guideLayerToggle->SetOn(true);
    // Kept for comparison: the choice of guide carries over to the sword, but with a picture that
    // suits the sword.
    auto ofHero = desk->guideImage->sprite.Get();
    Open();
    Ask(Kind::Sword);
    EXPECT_TRUE(desk->guideImage->object.IsActive());
    EXPECT_NE(desk->guideImage->sprite.Get(), ofHero);
    // A higher sibling index than the canvas means that the guide lies above the drawing, as the
    // layer toggle was set before the restart.
    EXPECT_GT(desk->guideImage->object.SiblingIndex(), desk->drawCanvas->object.SiblingIndex());
    desk->guidePanel->Buttons().back()->OnButtonClick();
    EXPECT_FALSE(desk->guideImage->object.IsActive());
}

TEST_F(DrawingModeTest, ThePickerOffersWhatThePlayerOwns) {
    Open();
    Ask();
    auto picker = ColorPicker::instance;
    for (auto& button : picker->Buttons()) {
        // The eraser has no color to compare, so it is passed over.
        if (button->palloColor == PalloColor::None) continue;
        EXPECT_EQ(button->button->colors.Get().selected, button->color) << "also under the mouse";
    }
    struct Case {
        const char* stored;
        ColorPaletteType palette;
        PalloColor color;
    };
    for (auto& one : {Case{"Green", ColorPaletteType::Green, PalloColor::Green},
                      Case{"BlizzardBlue", ColorPaletteType::BlackAndWhite, PalloColor::PaletteBlack},
                      Case{"Nonsense", ColorPaletteType::BlackAndWhite, PalloColor::PaletteBlack},
                      Case{"None", ColorPaletteType::BlackAndWhite, PalloColor::PaletteBlack}}) {
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(
            PlayerTitleData::PlayerTitleData_Key_LastColorPicked, one.stored);
        picker->SetPlayerDefaults();
        EXPECT_EQ(picker->PaletteType(), one.palette);
        EXPECT_EQ(picker->SelectedPalloColor(), one.color);
    }
    picker->SetPalette(ColorPaletteType::Special);  // nothing in it is the player's
    EXPECT_EQ(picker->PaletteType(), ColorPaletteType::BlackAndWhite);
    EXPECT_EQ(picker->Buttons().size(), 3u);  // eraser, black, white
    EXPECT_FALSE(picker->scrollButton->object.IsActive());
    picker->SelectColor(Color::White);
    EXPECT_EQ(picker->SelectedPalloColor(), PalloColor::None);
    EXPECT_EQ(DrawingManager::instance->selectedColor, Color::White);

    for (int i = 0; i < 4; i++) picker->AddEraser();  // more than the strip can show
    picker->SetPalette(ColorPaletteType::Red);
    EXPECT_TRUE(picker->scrollButton->object.IsActive());
    // The first click scrolls to the far end at 1 and mirrors the arrow, the second goes back to 0
    // and turns it round again.
    for (float there : {1.0f, 0.0f}) {
        picker->scrollButton->Click();
        Wait();
        EXPECT_EQ(picker->scrollView->Position().x, there);
        EXPECT_EQ(picker->scrollArrow->transform.LocalScale().x, there == 1 ? -1 : 1);
    }
}

TEST_F(DrawingModeTest, TheBrushPaintsWhatTheStripShows) {
    constexpr auto LAST_PICKED = PalloColor::Terracotta;  // not its palette's first
    Open([&] {
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(
            PlayerTitleData::PlayerTitleData_Key_LastColorPicked, ToText(LAST_PICKED));
        Own(DrawingType::Rararadi, "Blue")->lastLineColor = PalloColor::Blue;
        Own(DrawingType::Rararadi, "Erased")->lastLineColor = PalloColor::PaletteBlackAndWhite;
    });
    // A drawing brings its own last color. A new page and one whose last stroke has no single
    // color take the one picked last, and strip and brush must agree in each case.
    for (auto& [name, color] :
         {std::pair{"", LAST_PICKED}, {"Blue", PalloColor::Blue}, {"Erased", LAST_PICKED}}) {
        Edit(name);
        EXPECT_EQ(ColorPicker::instance->SelectedPalloColor(), color) << name;
        EXPECT_EQ(desk->texturePainter->CurrentColor(), PalloColors::GetColorFromEnum(color)) << name;
        EXPECT_EQ(Selection::Current(), Ref<SceneObject>(&desk->drawingName->object)) << name;
        desk->EnableGlitterDrawing(true);
        ColorPicker::instance->SelectColor(Color::White);
        // Choosing the eraser also ends glitter drawing.
        EXPECT_FALSE(desk->GlitterDrawingEnabled);
        // Leaves the desk without a question, so that the next round starts from the book.
        desk->OnClick_DiscardButton();
        Wait();
    }
}

TEST_F(DrawingModeTest, StoredDrawingsGetTheirPicturesAgain) {
    Open();
    Ask();
    Stroke({{400, 200}, {600, 200}, {600, 260}});
    Keep("Bo");
    auto painted = Selected()->LoadTextureFromFile()->Pixels();
    auto manager = DrawingManager::instance;

    // Nothing that goes wrong holds up the next one.
    for (auto rig : {Template::Of(SceneObject::Create("empty rig")), std::shared_ptr<Template>()}) {
        manager->DrawingCapture = rig;
        manager->GeneratePNGFromLineData(Selected(), {});
        loop->Step(0.2f);
    }
    // The last request has put its rig into the scene. Destroying it interrupts the painting, and
    // the queue must still go on.
    Find::ByTag("Drawing")->Parent()->Destroy();
    auto unpainted = std::make_shared<DrawingData>();
    unpainted->type = DrawingType::Sword;
    manager->GeneratePNGFromLineData(unpainted, {});

    // Two empty slots on other pages receive the hero's picture, so it is plain which request has
    // been served.
    auto first = Entry("", Kind::Tree), second = Entry("", Kind::Object);
    manager->GeneratePNGFromLineData(Selected(), first);
    manager->GeneratePNGFromLineData(Selected(), second);
    for (int i = 0; i < 20 && !first->setup; i++) loop->Step(0.2f);
    // The second request may not be served before the first has finished; the loops give each up
    // to 20 frames.
    EXPECT_FALSE(second->setup);
    for (int i = 0; i < 20 && !second->setup; i++) loop->Step(0.2f);
    EXPECT_EQ(second->drawing, Selected());
    // Painted again from its lines, the picture must match the one stored from the desk pixel for
    // pixel.
    EXPECT_TRUE(Selected()->LoadTextureFromFile()->Pixels() == painted);
    EXPECT_EQ(Owned(), Names{"Bo"});
    loop->Step(0.2f);
    EXPECT_FALSE(Find::ByTag("Drawing"));
}

TEST_F(DrawingModeTest, PencilAndButtonsAreHeard) {
    Open();
    FMODController::Instance()->TurnOnSounds();
    Ask();
    Wait();
    Audio::StartRecording();
    // Waits until earlier sounds are over, empties the recording, then returns the loudest sample
    // of the deed alone.
    auto peakWhile = [&](std::function<void()> deed) {
        Wait();
        Audio::TakeRecording();
        deed();
        return Heard::Take().peak;
    };
    VolumeController::SetMusicVolume(0.0f);
    EXPECT_LT(peakWhile([&] { Wait(); }), 1e-4f);
    EXPECT_GT(peakWhile([&] {
                  Stroke({{400, 300}, {450, 300}, {500, 320}, {550, 350}, {600, 300}});
              }),
              0.01f);
    // No pencil sound may linger after the touch has ended.
    EXPECT_LT(peakWhile([&] { Wait(); }), 1e-4f);
    auto undo = [&] {
        Find::ByName("Undo")->GetComponent<Button>()->Click();
        Wait();
    };
    EXPECT_GT(peakWhile(undo), 0.01f);
}
