/*
 * Opens overlays and checks what the whole set of them demands: time stopped, display hidden,
 * control taken, world covered, back key answered. Open returns a Hold, and the overlay lasts as
 * long as that Hold: closing it, assigning another or leaving its scope ends it.
 */
#include "engine/ui/Overlays.h"

#include "tests/support/World.h"

struct OverlaysTest : World {
    std::string answered;
    std::function<void()> Say(const char* name) {
        return [this, name] { answered += name; };
    }
    std::string Back() {
        // Tells apart a key that was not taken ("nobody") from one that was taken without a
        // callback ("").
        if (!Overlays::GoBack()) return "nobody";
        return std::exchange(answered, "");
    }
};

TEST_F(OverlaysTest, EachNeedLastsUntilTheLastWhoHasItIsGone) {
    std::string display;
    // The first value is skipped, so the string records changes only.
    Overlays::HideDisplay().Skip(1).Subscribe([&](bool hidden) { display += hidden ? "hidden " : "shown "; });
    Time::SetScale(0.33f);
    auto menu = Overlays::Open({.name = "menu", .stopsTime = true, .hidesDisplay = true});
    {
        auto card =
            Overlays::Open({.name = "card", .stopsTime = true, .hidesDisplay = true, .takesControl = true});
        EXPECT_EQ(Overlays::Uppermost(), "card");
        // The card has the same needs, so closing the menu changes nothing.
        menu.Close();
        EXPECT_TRUE(Overlays::StopTime() && Overlays::TakeControl() && Overlays::CoverWorld());
        Time::SetScale(1);  // somebody who knows nothing of the card
        // The new scale is kept for later: 0 is read while the card is open, and afterwards 1, not
        // the earlier 0.33.
        EXPECT_EQ(Time::Scale(), 0);
    }
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FALSE(Overlays::TakeControl() || Overlays::CoverWorld());
    EXPECT_EQ(display, "hidden shown ");

    menu = Overlays::Open({.stopsTime = true});
    // Overrules a hold that is still open, but not the next one that is opened.
    Overlays::LetTimeRun();
    EXPECT_EQ(Time::Scale(), 1);
    menu = Overlays::Open({.stopsTime = true});
    EXPECT_EQ(Time::Scale(), 0);
    menu = {};
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(OverlaysTest, TheUppermostAloneAnswersTheBackKey) {
    EXPECT_EQ(Back(), "nobody");
    auto book = Overlays::Open({.back = Say("book")});
    auto flight = Overlays::Open({.inWorld = true});  // it begins under the book
    EXPECT_EQ(Back(), "book");
    // Without a callback it still swallows the key, so the book does not hear it.
    auto film = Overlays::Open({.name = "film"});
    EXPECT_EQ(Back(), "");
    film.Close();
    book.Close();
    EXPECT_EQ(Back(), "nobody") << "a flight leaves the key to whoever pauses the game";
    auto pencil = Overlays::Open({.inWorld = true, .back = Say("pencil")});
    EXPECT_FALSE(Overlays::CoverWorld());
    EXPECT_EQ(Back(), "pencil");
    // Declared first, so that its callback can close the very hold it belongs to.
    Overlays::Hold page;
    page = Overlays::Open({.back = [&] { page.Close(); }});
    EXPECT_EQ(Back(), "");
    EXPECT_EQ(Back(), "pencil");
}

TEST_F(OverlaysTest, KeysReachOnlyWhatLiesOnTheUppermost) {
    auto below = SceneObject::Create(), card = SceneObject::Create(), button = SceneObject::Create("", card);
    // The card and what lies below it in the tree stay free; a later overlay without "on" covers
    // them too.
    auto hold = Overlays::Open({.on = card});
    EXPECT_TRUE(Overlays::Cover(*below));
    EXPECT_FALSE(Overlays::Cover(*card) || Overlays::Cover(*button));
    auto film = Overlays::Open({});
    EXPECT_TRUE(Overlays::Cover(*button));
}
