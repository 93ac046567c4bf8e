/*
 * Taps on drawings of the green and on small animals, and reads the answer from a cutout's bounds
 * or from a machine's state.
 */
#include "engine/machines/StateMachine.h"
#include "engine/terrain/Cutout.h"
#include "game/hero/MainCamera.h"
#include "tests/support/HeroLevel.h"

struct Nudges : HeroLevel {};

TEST_F(Nudges, WhateverStandsOnTheGreenSwingsAtATapNearOrFar) {
    Open(R"({ "at": "Spawn", "template": "Village/Green/Green" })");
    for (const char* name : {"Balloons", "Hen", "Dovecote", "Pumpkin", "Bench"}) {
        SCOPED_TRACE(name);
        auto drawing = Find::ByName(name)->GetComponent<Cutout>();
        PutHeroAt(drawing->transform.Position() + hero->transform.Right() * 20);
        float still = drawing->GetBounds().extents.y;
        Tap(drawing->GetBounds().center);
        Run(0.1f);
        // Up or down, the height has to differ from the resting one by more than 2 percent: from
        // 10, both 10.3 and 9.7 pass.
        EXPECT_GT(std::abs(drawing->GetBounds().extents.y / still - 1), 0.02f);
        EXPECT_EQ(bool(Find::ByName("Feathers")), name == std::string("Hen"));
        Run(4);
        // Compared exactly, so the swing has to end where it began, without drift.
        EXPECT_EQ(drawing->GetBounds().extents.y, still);
    }
}

TEST_F(Nudges, ATapStartlesASmallAnimalWhereItIsSeen) {
    for (auto [animal, height] : {std::pair("Beetle", 2.0f), {"Butterfly", 7.0f}, {"Bee", 7.0f}}) {
        Open(Format(R"({ "at": "Spawn", "position": [24, 0, 0], "template": "Creatures/{0}/Critter" })",
                    animal));
        auto feels = Find::ByName("Whiskers")->GetComponent<StateMachine>();
        EXPECT_EQ(feels->State(), "Calm");
        // Flyers are seen above their Whiskers, so the tap goes higher for them.
        Tap(feels->transform.Position() + Vector3::Up * height);
        EXPECT_EQ(feels->State(), "Startled") << animal;
    }
}
