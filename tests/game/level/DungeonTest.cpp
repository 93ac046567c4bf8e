#include "game/level/DungeonManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/DialogsDevice.h"

using DungeonRun = DialogsDevice;

TEST_F(DungeonRun, EndsAfterThreeMinutesUnlessItWasWon) {
    DungeonManager::DungeonName = "Nowhere";
    auto dungeon = SceneObject::Create("Dungeon")->AddComponent<DungeonManager>();
    {
        ExpectedErrors missing{"GrindableArea/Nowhere/Nowhere"};
        Run(0.1f);
    }
    for (bool won : {true, false}) {
        dungeon->InitGame();
        dungeon->StartGame();
        Run(178);
        EXPECT_FALSE(Dialogs::AnyOpen());
        if (won) dungeon->EndGame(true);
        Run(4);
        EXPECT_EQ(Dialogs::AnyOpen(), !won);
    }
    EXPECT_EQ(WordsOnTopDialog("Title"), "Time is up");

    dungeon->object.DestroyNow();
    EXPECT_FALSE(DungeonManager::IsInDungeon());
    EXPECT_EQ(DungeonManager::DungeonName, "");
}
