/*
 * Checks the dungeon's clock, its restart, its traps and its buttons by letting simulated time
 * pass and looking at dialogs, health and machine states. The area's name is static state that has
 * to be set before a manager is added and that is emptied when the manager goes, unless it was
 * kept for a restart.
 */
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "game/level/DungeonManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/DialogsDevice.h"
#include "tests/support/HeroLevel.h"

using DungeonRun = DialogsDevice;

TEST_F(DungeonRun, EndsAfterThreeMinutesUnlessItWasWon) {
    DungeonManager::DungeonName = "Nowhere";
    auto dungeon = SceneObject::Create("Dungeon")->AddComponent<DungeonManager>();
    {
        ExpectedErrors missing{"GrindableArea/Nowhere/Nowhere"};
        Run(0.1f);
    }
    // Both rounds use the same dungeon, so InitGame() and StartGame() have to set the clock back.
    // They look at 178 and 182 seconds, on either side of the limit, and the lost round comes last
    // so that its dialog is still open for the title check.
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

TEST_F(DungeonRun, ARestartLeadsIntoTheSameArea) {
    const std::string AREA = "Dungeon_Castle_TimeAttack_2_Easy_6";
    DungeonManager::DungeonName = AREA;
    // The name is set once, before the loop: the second round finds the area only if
    // KeepAreaForRestart() carried the name past the first manager's end.
    for (bool restarts : {true, false}) {
        auto dungeon = SceneObject::Create("Dungeon")->AddComponent<DungeonManager>();
        Run(0.1f);
        EXPECT_TRUE(dungeon->object.FindChild(AREA));
        if (restarts) dungeon->KeepAreaForRestart();
        dungeon->object.DestroyNow();
    }
}

using DungeonTraps = HeroLevel;

TEST_F(DungeonTraps, HurtOnlyAfterTheyWereSeenComing) {
    // The spikes are put right under the hero, while the cask starts 44 away and needs that
    // distance to roll. Both must spare the hero for 1.5 seconds and have hurt by 3.5.
    for (auto [trap, away] : {std::pair{"Spikes", 0.0f}, {"RollingCask", 44.0f}}) {
        Open();
        int health = hero->health;
        auto placed = Resources::Load<Template>(Format("GrindableArea/Things/{0}", trap))->Instantiate();
        placed->transform.SetPosition(Feet() - placed->transform.Right() * away);
        Run(1.5f);
        EXPECT_EQ(hero->health, health) << trap;
        Run(2);
        EXPECT_LT(hero->health, health) << trap;
    }
}

using DungeonFloor = HeroLevel;

TEST_F(DungeonFloor, ATapOnAnyOfAButtonsDrawingPressesIt) {
    for (const char* tapped : {"its edge", "its top", "its hourglass"}) {
        Open(
            R"({ "template": "GrindableArea/Things/Door", "name": "Door", "at": "Spawn", "position": [0, 0, 60] },
                { "template": "GrindableArea/Things/TimeButton", "name": "Timer", "at": "Spawn",
                  "position": [-24, 0, 0], "StateMachine": { "variables": { "door": "Door" } } })");
        auto timer = Find::ByName("Timer");
        Vector3 foot = timer->transform.Position();
        if (tapped == std::string("its edge")) Tap(foot + timer->transform.Right() * 4.8f);
        if (tapped == std::string("its top")) Tap(foot + Vector3::Up * 4.5f);
        if (tapped == std::string("its hourglass")) Tap(timer->FindChild("Hourglass")->transform.Position());
        auto machine = timer->GetComponent<StateMachine>();
        EXPECT_TRUE(RunUntil([&] { return machine->State() == "Done"; }, 6)) << tapped;
    }
}
