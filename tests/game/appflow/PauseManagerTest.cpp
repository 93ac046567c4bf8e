/*
 * Checks that pausing stops the world's time and that going on restores it, however often pausing
 * is asked for. It builds the few objects it needs in a bare world, and the second test adds the
 * game screen late to show that the sketchbook button depends on it.
 */
#include "game/appflow/PauseManager.h"

#include "engine/ui/Button.h"
#include "game/appflow/GameScreen.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/sketchbook/SketchbookButton.h"
#include "tests/support/World.h"

using PauseManagerTest = World;

TEST_F(PauseManagerTest, TheWorldStandsStillUntilTheGameGoesOn) {
    auto manager = SceneObject::Create()->AddComponent<PauseManager>();
    Step();
    // The listener pauses again from within the announcement of the pause. That must neither
    // announce without end nor demand a second ContinueGame(), and the second round shows that
    // nothing is left over.
    manager->gamePaused.Subscribe([&](bool paused) {
        if (paused) manager->PauseGame();
    });
    for (int times = 0; times < 2; times++) {
        manager->PauseGame();
        EXPECT_EQ(Time::Scale(), 0);
        manager->ContinueGame();
        EXPECT_EQ(Time::Scale(), 1);
    }
}

TEST_F(PauseManagerTest, ThePauseButtonIsPressedOnce) {
    auto manager = SceneObject::Create()->AddComponent<PauseManager>();
    auto level = SceneObject::Create()->AddComponent<GamePlayController>();
    auto button = SceneObject::Create()->AddComponent<SketchbookButton>();
    button->button = button->object.AddComponent<Button>();
    level->sketchbookButton = button;
    manager->PauseGame();
    EXPECT_TRUE(button->IsSketchbookReadyToOpen());  // there is no game screen yet
    SceneObject::Create()->AddComponent<GameScreen>();
    manager->PauseGame();
    EXPECT_FALSE(button->IsSketchbookReadyToOpen());
    // A further pause must leave the button as it is. If pausing toggled it, the sketchbook would
    // be ready to open again.
    manager->PauseGame();
    EXPECT_FALSE(button->IsSketchbookReadyToOpen());
}
