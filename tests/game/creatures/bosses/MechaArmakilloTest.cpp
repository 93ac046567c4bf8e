/*
 * Fights the boss through its three areas and checks its attacks, its roll and the trap that holds
 * it. The fixture wakes it once, after which Begin narrows the choice of attacks to one and starts
 * a series, and Drain leads it from the trap's first line to the drained state. A trap holds the
 * boss only once its three lines have power; the console then drains it, and if that does not
 * happen in time it breaks out. The last test needs neither boss nor hero and draws real wires to
 * a trap instead.
 */
#include "game/creatures/bosses/armakillo/MechaArmakillo.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/physics/ContactStreams.h"
#include "game/creatures/bosses/armakillo/MechaContainmentDevice.h"
#include "game/pencils/Terminal.h"
#include "game/pencils/things/Health.h"
#include "tests/support/DrawingGround.h"
#include "tests/support/HeroLevel.h"
#include "tests/support/World.h"

namespace {
struct ArmakilloFight : HeroLevel {
    using State = MechaArmakillo::ArmakilloState;
    using Attack = MechaArmakillo::Attack;

    Ref<MechaArmakillo> boss;
    Ref<MechaContainmentDevice> trap;

    // The boss has woken; it stands 30 units from the hero, and the trap lies aside.
    ArmakilloFight() {
        // The boss's offsets 23 and 19 give a distance of about 29.8, the square root of 890. It
        // is created inactive and is switched on only after the lookup, which therefore has to ask
        // for inactive objects.
        Open(R"(
          { "name": "Two", "at": "Spawn", "position": [-10, 0, 60] }, { "name": "Three", "at": "Spawn", "position": [0, 0, 30] },
          { "name": "Zone", "at": "Spawn", "template": "Levels/Factory/Zone" },
          { "name": "Boss", "at": "Spawn", "position": [23, 0, 19], "template": "Creatures/Armakillo/Armakillo", "active": false,
            "MechaArmakillo": { "areaTwoJumpSpot": "Two", "areaThreeJumpSpot": "Three", "hazardZones": ["Zone"],
                                "distToStartNextPhase": 0 } })");
        // Tests that only count hazards need a hero who survives them; those that measure damage
        // switch this off.
        hero->DebugInvincible = true;
        boss = Find::First<MechaArmakillo>(true);
        boss->object.SetActive(true);
        Step();
    }
    bool Reaches(State state, float seconds = 40) {
        return RunUntil([&] { return boss->CurrentState() == state; }, seconds);
    }
    void Begin(Attack attack) {
        // Both lists get the same single entry, so whichever one the boss draws from, the result
        // is this attack. They are filled before the state changes, because entering Attacking
        // starts the series.
        boss->availableLightningActions = boss->availableOtherActions = {attack};
        boss->armakilloState = State::Attacking;
    }
    void LayTrapUnderBoss() {
        auto pad = Resources::Load<Template>("Levels/Factory/Trap")
                       ->Instantiate(boss->transform.Position() + Vector3(3, 0, 0));
        trap = pad->GetComponent<MechaContainmentDevice>();
        // The third line stays without power, so the caller decides when the trap closes.
        Run(0.1f);
        trap->Line1Powered(true);
        trap->Line2Powered(true);
    }
    void Drain() {
        LayTrapUnderBoss();
        trap->Line3Powered(true);
        ASSERT_TRUE(Reaches(State::Contained, 1));
        // The drain takes effect within the call, so the state is compared without a step in
        // between.
        trap->ConsoleActivated();
        ASSERT_EQ(boss->CurrentState(), State::Drained);
    }
    // How many objects of that name appear before the condition holds.
    size_t Count(const std::string& name, const std::function<bool()>& done, float seconds) {
        // A hazard that lives through many checks has one id and is counted once. Objects are
        // gathered before the condition is asked, so those present at the last check count as
        // well, and so do leftovers from before the call.
        std::set<uint64_t> seen;
        RunUntil(
            [&] {
                for (auto& contacts : Find::All<ContactStreams>())
                    if (contacts->object.name == name) seen.insert(contacts.Id());
                return done();
            },
            seconds);
        return seen.size();
    }
};
}  // namespace

TEST_F(ArmakilloFight, ItWakesMakesThreeAttacksAndRollsAtTheHero) {
    boss->BeginBattle();
    EXPECT_EQ(boss->availableOtherActions.size(), 1u);
    ASSERT_TRUE(Reaches(State::Attacking, 4));

    std::vector<Attack> series;
    ASSERT_TRUE(RunUntil(
        [&] {
            auto attack = boss->CurrentAttack();
            // Pauses between attacks give no value and are skipped, and an attack is entered only
            // when it differs from the one before.
            if (attack && (series.empty() || series.back() != attack)) series.push_back(*attack);
            return boss->CurrentState() == State::Rolling;
        },
        40));
    ASSERT_EQ(series.size(), 3u);
    // The first phase offers a single action of the other kind, and it is the one that comes
    // between the two lightning attacks.
    EXPECT_EQ(series[1], Attack::FlameGrenade);

    hero->DebugInvincible = false;
    int health = hero->health;
    ASSERT_TRUE(RunUntil([&] { return hero->health < health; }, 7));
    EXPECT_EQ(hero->health, health - boss->rollDamage);
    // One hit has been measured; the rest of the roll must not hurt him any more.
    hero->DebugInvincible = true;
    EXPECT_TRUE(Reaches(State::Attacking, boss->rollDuration));
}

TEST_F(ArmakilloFight, EveryAttackSendsItsNumberOfHazardsAndEnds) {
    struct Case {
        Attack attack;
        const char* hazard;
        size_t count;
    };
    for (auto [attack, hazard, count] : {Case{Attack::LightningFollow, "Lightning strike", 2},
                                         {Attack::LightningSmash, "Lightning strike", 6},
                                         {Attack::LightningStorm, "Lightning strike", 27},
                                         {Attack::FlameGrenade, "Flame grenade", 3},
                                         {Attack::FreezeRay, "Ice shot", 9},
                                         {Attack::LaserEyes, "Heat", 1}}) {
        SCOPED_TRACE(int(attack));
        Begin(attack);
        // A series has three attacks before the roll, so a storm of 27 strikes gives 81, while the
        // laser keeps using the same object.
        size_t inAllThree = attack == Attack::LaserEyes ? count : 3 * count;  // there is only one beam
        EXPECT_EQ(Count(
                      hazard, [&] { return boss->CurrentState() == State::Rolling; }, 45),
                  inAllThree);
        // Count also returns when time runs out, so the state has to show that the series really
        // ended.
        ASSERT_EQ(boss->CurrentState(), State::Rolling);
        boss->armakilloState = State::Flipped;
        // Three of the cases count objects of the same name, so old strikes need time to go before
        // the next count.
        Run(3);
    }
}

TEST_F(ArmakilloFight, AHeroWhoStandsStillIsHurtByWhatIsAimedOrSweeps) {
    hero->DebugInvincible = false;
    for (auto [attack, damage] : {std::pair{Attack::LightningFollow, 3},
                                  {Attack::LaserEyes, 4},
                                  {Attack::FlameGrenade, 4},
                                  {Attack::FreezeRay, 1}}) {
        SCOPED_TRACE(int(attack));
        // Healing comes before the reading, so the comparison covers exactly one hit of this
        // attack.
        hero->GainHealth(100);
        int health = hero->health;
        Begin(attack);
        ASSERT_TRUE(RunUntil([&] { return hero->health < health; }, 12));
        EXPECT_EQ(hero->health, health - damage);
        boss->ShutDown();
        // A fire that kept burning would take health during the next case and spoil its exact
        // number.
        hero->PutFireOut();
        Run(6);
    }
}

TEST_F(ArmakilloFight, CaughtInMidAttackItStartsNothingNewUntilItBreaksOut) {
    Begin(Attack::LightningFollow);
    LayTrapUnderBoss();
    EXPECT_FALSE(Reaches(State::Contained, 1));

    trap->Line3Powered(true);
    ASSERT_TRUE(Reaches(State::Contained, 0.2f));
    // The condition never holds, so the count runs for the full time, ending one second before the
    // breakout. No strike may be seen, not even one left from the interrupted attack.
    EXPECT_EQ(Count(
                  "Lightning strike", [] { return false; }, boss->containmentDuration - 1),
              0u);
    EXPECT_LT(Distance(boss->transform.Position(), trap->transform.Position()), 1.5f);
    EXPECT_TRUE(trap->containmentConsole->IsActive());

    ASSERT_TRUE(Reaches(State::Attacking, 3));
    EXPECT_FALSE(trap->linesPowered.Get());
    EXPECT_FALSE(trap->containmentConsole->IsActive());
}

TEST_F(ArmakilloFight, ThreeDrainsLeadThroughTheAreasAndTakeItsShield) {
    auto health = boss->GetComponent<Health>();
    // The first drain sends it to "Two" with two other actions, the second to "Three" with four.
    // At both places it waits idle and a blow costs it nothing.
    for (auto [spot, attacks] : {std::pair{"Two", 2u}, {"Three", 4u}}) {
        Drain();
        ASSERT_TRUE(Reaches(State::Idle, 6));
        EXPECT_FALSE(trap);
        EXPECT_LT(Distance(boss->transform.Position(), Find::ByName(spot)->transform.Position()), 1);
        EXPECT_EQ(boss->availableOtherActions.size(), attacks);
        EXPECT_FALSE(Reaches(State::Attacking, 3));
        health->Hurt(10);
        EXPECT_EQ(health->health.Get(), health->maxHealth);
    }

    // The third drain leads to no further area: the boss attacks again at once, without its
    // shield, and one full blow kills it.
    Drain();
    ASSERT_TRUE(Reaches(State::Attacking, 2.2f));
    health->Hurt(float(health->maxHealth));
    EXPECT_TRUE(Reaches(State::Dead, 1));
    EXPECT_FALSE(boss->lightningShield);
    EXPECT_EQ(boss->phase.Get(), 3);
}

struct ContainmentWires : World, DrawingGround {};

TEST_F(ContainmentWires, ABreakOutTearsEveryWireOffTheTrap) {
    auto trap = Put("Levels/Factory/Trap", {0, 10})->GetComponent<MechaContainmentDevice>();
    trap->transform.SetRotation(Quaternion::Euler(0, 50, 0));
    constexpr Vector2 WEST{-22, -12}, EAST{22, -12}, LEFT{-17, 10}, FRONT{0, -2}, RIGHT{17, 10};
    Put("Things/PowerSource", WEST);
    Put("Things/PowerSource", EAST);
    std::vector<Ref<WorldDrawing>> wires;
    // Four wires lead to three ends, and FRONT gets one from both sources. If only one of those
    // two were torn off, that terminal would keep its power.
    for (auto [from, to] : {std::pair{WEST, LEFT}, {WEST, FRONT}, {EAST, FRONT}, {EAST, RIGHT}})
        wires.push_back(Cast(DrawingType::Wire, Straight(from, to)));
    ASSERT_TRUE(trap->linesPowered.Get());

    trap->BrokeContainmentField();
    Step();
    EXPECT_FALSE(trap->linesPowered.Get());
    for (auto& wire : wires) EXPECT_FALSE(wire);
    for (auto& terminal : trap->terminals) EXPECT_FALSE(terminal->powered.Get());
}
