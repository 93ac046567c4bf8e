/*
 * Tests a boss's states and its queue of attacks apart from any real boss, level or hero.
 * Callbacks write down each state entered, each timer that rings and each attack made, and the
 * tests compare those lists with what should have happened.
 */
#include <gtest/gtest.h>

#include "engine/core/SceneObject.h"
#include "game/creatures/bosses/AttackQueue.h"
#include "game/creatures/bosses/BossState.h"

namespace {
enum class Mood { Asleep, Waking, Angry };
enum class Blow { Swipe, Spawn, Spray };

struct MoodyBoss : Component {
    BossState<Mood> state{*this};
};
}  // namespace

TEST(BossState, AStatesTimersEndWithItAndAnEntryMaySetTheNext) {
    Loop loop;
    auto boss = SceneObject::Create("Boss")->AddComponent<MoodyBoss>();
    std::vector<Mood> entered, rung;
    boss->state.OnEnter([&](Mood mood) {
        entered.push_back(mood);
        boss->state.After(1, [&, mood] { rung.push_back(mood); });
        if (mood == Mood::Waking) boss->state = Mood::Angry;
    });

    boss->state = Mood::Waking;
    // He is Angry already, so this must not count as another entry.
    boss->state = Mood::Angry;
    for (int frame = 0; frame < 100; frame++) loop.Step(0.02f);

    EXPECT_EQ(entered, (std::vector{Mood::Asleep, Mood::Waking, Mood::Angry}));
    // Asleep and Waking are left before their one-second timers are due; only Angry lasts through
    // the 2 seconds stepped.
    EXPECT_EQ(rung, std::vector{Mood::Angry});
}

TEST(AttackQueue, MakesOneAttackAtATimeByRank) {
    std::vector<Blow> made;
    AttackQueue<Blow> attacks([&](Blow blow) { made.push_back(blow); });
    for (Blow blow : {Blow::Spray, Blow::Swipe, Blow::Swipe, Blow::Spawn}) attacks.AddOnce(blow);
    attacks.SortActions();

    attacks.BeginAction();
    attacks.BeginAction();
    // Swipe is unfinished, so the second BeginAction makes nothing.
    EXPECT_EQ(made, std::vector{Blow::Swipe});

    attacks.FinishAction();
    attacks.BeginAction();
    // The second Swipe was dropped when added, so Spawn is next.
    EXPECT_EQ(attacks.Current(), Blow::Spawn);

    attacks.Clear();
    attacks.BeginAction();
    EXPECT_EQ(made, (std::vector{Blow::Swipe, Blow::Spawn}));
}
