/*
 * Fights the dragon on a small level written out here, with short times so that each phase can be
 * timed. A test usually calls Provoke to get the attack it wants announced, then either lets her
 * perform it or interrupts her with a pencil. Announces and Performs tell those two phases apart,
 * and RunUntil gives each a limit. Stop ends whatever she is doing before the next case begins.
 */
#include "game/creatures/bosses/dragon/Dragon.h"

#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "tests/support/HeroLevel.h"

namespace {
struct DragonFight : HeroLevel {
    using Action = Dragon::Action;
    using State = Dragon::DragonState;

    // The hero stands in the flame's way, on the storm's only cell.
    DragonFight() {
        // She stands exactly on station A, so she begins where curDragonPosition says she is. The
        // tests' limits follow from the times set here: 1 second to prepare, 2 disrupted and 0.25
        // to change places.
        Open(R"({ "at": "Spawn", "name": "A", "position": [30, 0, 20] },
                { "at": "Spawn", "name": "B", "position": [20, 0, 30] },
                { "at": "Spawn", "name": "Begin", "position": [-10, 0, 10] },
                { "at": "Spawn", "name": "End", "position": [10, 0, -10] },
                { "name": "Target" },
                { "at": "Spawn", "name": "Storm", "position": [1, 1, 1],
                  "BoxCollider": { "size": [2, 2, 2], "isTrigger": true },
                  "SummonGrid": { "widthSubdivisions": 1, "depthSubdivisions": 1 } },
                { "at": "Spawn", "name": "Dragon", "template": "Creatures/Dragon/Dragon", "position": [30, 0, 20],
                  "StateMachine": { "states": { "Unstaged": {} } },
                  "Dragon": { "attackPrepTime": 1, "disruptedTime": 2, "dragonChangePositionsTime": 0.25,
                              "dragonPositionA": "A", "dragonPositionB": "B", "curDragonPosition": "A",
                              "flameStreamTarget": "Target", "flameStreamTargetBegin": "Begin",
                              "flameStreamTargetEnd": "End", "summonGrid": "Storm", "lightningStormDelay": 1,
                              "flameStreamDamage": 1, "freezeGrenadeDamage": 1, "lightningStrikeDamage": 1 } })");
        dragon = Find::First<Dragon>();
    }

    // Has her choose again until she announces that.
    void Provoke(Action action) {
        dragon->BeginBattle();
        // Which attack she announces is not in the caller's hands, so she is made to choose up to
        // 200 times. Each try stops her, sets her back on her station and enters Attacking anew.
        // Writing the state directly matters, because after a Stop BeginBattle alone leaves her
        // Idle.
        for (int tries = 0; tries < 200 && dragon->AnnouncedAction() != action; tries++) {
            dragon->Stop();
            dragon->transform.SetPosition(dragon->curDragonPosition->transform.Position());
            dragon->dragonState = State::Attacking;
        }
        ASSERT_EQ(dragon->AnnouncedAction(), action);
    }
    bool Announces() const { return dragon->AnnouncedAction() != Action::None; }
    // Attacking covers both the announcement and the attack itself; she performs once the
    // announced action is None again.
    bool Performs() const { return dragon->dragonState.Get() == State::Attacking && !Announces(); }

    Ref<Dragon> dragon;
};
}  // namespace

TEST_F(DragonFight, EveryAttackHurtsInItsOwnWayAndEnds) {
    struct Case {
        Action action;
        DamageSource source;
        float seconds;
    };
    for (auto [action, source, seconds] : {Case{Action::FlameStream, DamageSource::Fire, 10},
                                           {Action::LightningStorm, DamageSource::Storm, 5},
                                           {Action::FreezeGrenades, DamageSource::Freeze, 6}}) {
        SCOPED_TRACE(int(action));
        hero->health = hero->maxHealth.Get();
        Provoke(action);
        // The announcement lasts attackPrepTime, 1 second, so 1.1 leaves a little room.
        ASSERT_TRUE(RunUntil([&] { return Performs(); }, 1.1f));
        EXPECT_FALSE(dragon->PM_HitWithDrawing(DrawingType::Rain));

        float began = Time::Now();
        bool suffered = false;
        ASSERT_TRUE(RunUntil([&] {
            // The damage source is looked at on each check and remembered, since it need not still
            // be set when the attack ends.
            suffered |= hero->CurrentDamageSource() == source;
            return !Performs();
        }));
        EXPECT_NEAR(Time::Now() - began, seconds, 0.1f);
        EXPECT_LT(hero->health, hero->maxHealth.Get());
        EXPECT_TRUE(suffered);
        EXPECT_FALSE(dragon->flameStreamObj->IsActive());

        dragon->Stop();
        // The condition is never met, so this simply lets 4 seconds pass before the next attack.
        RunUntil([] { return false; }, 4);
    }
}

TEST_F(DragonFight, OnlyTheRightPencilDisruptsAndTheAttackNeverComes) {
    EXPECT_FALSE(dragon->PM_HitWithDrawing(DrawingType::None));
    for (auto [action, pencil] : {std::pair{Action::FlameStream, DrawingType::Rain},
                                  {Action::FreezeGrenades, DrawingType::Fire},
                                  {Action::LightningStorm, DrawingType::Lodestone}}) {
        SCOPED_TRACE(int(action));
        Provoke(action);
        // The right pencil is skipped by the short circuit and stays unused for the next check.
        for (auto other : {DrawingType::Rain, DrawingType::Fire, DrawingType::Lodestone, DrawingType::Wind})
            EXPECT_FALSE(other != pencil && dragon->PM_HitWithDrawing(other));
        EXPECT_TRUE(dragon->PM_HitWithDrawing(pencil));
        EXPECT_FALSE(dragon->PM_HitWithDrawing(pencil));
        // Without the hit she would perform after 1 second. She stays disrupted for 2, so 1.4 lies
        // between the two.
        EXPECT_FALSE(RunUntil([&] { return Performs(); }, 1.4f));
        EXPECT_TRUE(RunUntil([&] { return Announces(); }, 4));
    }
}

TEST_F(DragonFight, SheDivesFromStationToStation) {
    for (const char* station : {"B", "A"}) {
        dragon->dragonState = State::ChangePositions;
        // The station changes as soon as the state is entered, before she has moved; the flight
        // follows.
        ASSERT_EQ(dragon->curDragonPosition->name, station);
        Vector3 goal = dragon->curDragonPosition->transform.Position();
        ASSERT_TRUE(RunUntil([&] { return Distance(dragon->transform.Position(), goal) < 0.001f; }, 0.6f));
        dragon->Stop();
        dragon->curDragonPosition = Find::ByName(station);
    }
}

TEST_F(DragonFight, OnceStoppedSheStaysCalmWhateverSheWasDoing) {
    Provoke(Action::FlameStream);
    ASSERT_TRUE(RunUntil([&] { return dragon->flameStreamObj->IsActive(); }, 1.1f));
    dragon->Stop();
    EXPECT_FALSE(dragon->flameStreamObj->IsActive());

    Provoke(Action::FreezeGrenades);
    // This time she is stopped while disrupted, so the end of the disruption must not start her
    // again either.
    ASSERT_TRUE(dragon->PM_HitWithDrawing(DrawingType::Fire));
    dragon->Stop();
    dragon->BeginBattle();
    EXPECT_FALSE(RunUntil([&] { return dragon->dragonState.Get() != State::Idle; }, 11));
}
