/*
 * Drives the pause manager through pausing and continuing, and watches the time scale and an open
 * sketchbook. The sketchbook is reached through the level's button, and it is closed only once a
 * game screen exists as well.
 */
#include "game/foundation/PauseManager.h"

#include "game/appflow/GameScreen.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/SketchbookButton.h"
#include "tests/support/World.h"

namespace {
struct OpenSketchbook : SketchbookButton {
    OpenSketchbook() { sketchbookOpen = true; }
    bool Available() const override { return true; }
    void OnClick() override { sketchbookOpen = !sketchbookOpen; }
};
}  // namespace

using PauseManagerTest = World;

TEST_F(PauseManagerTest, TheWorldStandsStillUntilTheGameGoesOn) {
    auto manager = SceneObject::Create()->AddComponent<PauseManager>();
    Step();
    manager->gamePaused.Subscribe([&](bool paused) {
        // Pausing again from inside the pause event must neither recurse without end nor count as
        // a second pause: one ContinueGame has to bring the scale back to 1.
        if (paused) manager->PauseGame();
    });
    for (int times = 0; times < 2; times++) {
        manager->PauseGame();
        EXPECT_EQ(Time::Scale(), 0);
        manager->ContinueGame();
        EXPECT_EQ(Time::Scale(), 1);
    }
}

TEST_F(PauseManagerTest, AnOpenSketchbookIsClosed) {
    auto manager = SceneObject::Create()->AddComponent<PauseManager>();
    auto level = SceneObject::Create()->AddComponent<GamePlayController>();
    auto button = SceneObject::Create()->AddComponent<OpenSketchbook>();
    level->sketchbookButton = button;
    manager->PauseGame();
    EXPECT_TRUE(button->sketchbookOpen);  // there is no game screen yet
    SceneObject::Create()->AddComponent<GameScreen>();
    manager->PauseGame();
    EXPECT_FALSE(button->sketchbookOpen);
    // OnClick toggles, so a pause that clicked without looking at sketchbookOpen would open the
    // book again here.
    manager->PauseGame();
    EXPECT_FALSE(button->sketchbookOpen);
}
