/*
 * Checks the pause menu inside a level and the corner button that opens and closes it. The first
 * test loads an empty level ahead of the book, then answers the menu's question and goes back. The
 * second builds the button by hand from its components and records what its clicks report.
 */
#include "game/sketchbook/PauseMenu.h"

#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/ui/AnimatedElement.h"
#include "game/foundation/Constants.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookButtonController.h"
#include "tests/game/sketchbook/OpenBook.h"

using PauseMenuTest = OpenBook;

TEST_F(PauseMenuTest, ANewPlayerCannotLeaveAndANoKeepsItOpen) {
    Open([this] {
        // The level has no content; it is there so that the game believes itself in level 1x1.
        Scenes::Define(Constants::Scene_Level_1x1, [] {});
        Scenes::Load(Constants::Scene_Level_1x1);
        loop->Step(0.02f);
    });
    GameScreen::Instance()->ShowPauseMenu(false, false);
    Wait();
    auto menu = PauseMenu::Instance;
    EXPECT_FALSE(menu->exitButton->object.IsActive() || menu->quitButton->object.IsActive());
    menu->restartButton->Click();
    // Declining the restart must leave the menu open, or there would be nothing left for
    // HandleBack to close.
    Answer("No");
    EXPECT_TRUE(menu->HandleBack());
    Wait();
    EXPECT_FALSE(PauseMenu::Instance);
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(PauseMenuTest, TheButtonFlipsOnlyWhileItShows) {
    Start();
    auto corner = SceneObject::Create("Corner");
    auto holder = SceneObject::Create("Pause", corner);
    holder->AddComponent<AnimatedElement>();
    auto control = holder->AddComponent<Button>();
    auto button = holder->AddComponent<SketchbookButton>();
    auto controller = corner->AddComponent<SketchbookButtonController>();
    std::vector<bool> closed;
    controller->onClickOverride.Subscribe([&](bool state) { closed.push_back(state); });
    Wait();
    // Before Show the button is not available, and a direct OnClick does nothing. That is why
    // closed holds two entries and not three: false from the first real click, true from the
    // second.
    EXPECT_FALSE(button->Available());
    button->OnClick();
    controller->Show();
    control->Click();
    control->Click();
    EXPECT_EQ(closed, (std::vector{false, true}));
}
