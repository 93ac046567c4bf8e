/*
 * Checks the list helpers for choosing, removing and mixing elements, including what they return
 * when nothing fits or the list is empty.
 */
#include "game/foundation/Collections.h"

#include <gmock/gmock.h>

#include <set>
#include <string>

TEST(CollectionsTest, TheBestIsWhatTheComparerPrefers) {
    std::vector<std::string> words{"ink", "wood", "rain", "egg"};
    // On a tie the earlier word stays, so wood wins over rain, and ink over egg among the short
    // ones.
    auto longer = [](auto& best, auto& next) { return next.size() > best.size() ? next : best; };
    auto isShort = [](auto& word) { return word.size() < 4; };
    auto never = [](auto&) { return false; };
    EXPECT_EQ(Quenlo::GetBest(words, longer), "wood");
    EXPECT_EQ(Quenlo::GetBest(words, isShort, longer), "ink");
    EXPECT_EQ(Quenlo::GetBest(words, never, longer), std::nullopt);
}

TEST(CollectionsTest, RemovingKeepsTheOrder) {
    std::vector list{3, 1, 3, 2, 1, 7};
    // The result is a new list; the original keeps its duplicates for the removals below.
    EXPECT_THAT(Quenlo::RemoveDuplicates(list), testing::ElementsAre(3, 1, 2, 7));
    for (int value : {1, 7, 9})
        EXPECT_EQ(Quenlo::RemoveFirst(list, [value](int one) { return one == value; }), value != 9);
    EXPECT_THAT(list, testing::ElementsAre(3, 3, 2, 1));
}

TEST(CollectionsTest, ChanceReachesEveryOutcome) {
    Random::Seed(1);
    std::set<std::vector<int>> orders;
    std::set<int> choices;
    for (int i = 0; i < 100; i++) {
        std::vector list{1, 2, 3};
        choices.insert(Quenlo::RandomChoice(list));
        Quenlo::Shuffle(list);
        orders.insert(list);
    }
    // Three elements have 3! = 6 orders.
    EXPECT_EQ(orders.size(), 6u);
    EXPECT_THAT(choices, testing::ElementsAre(1, 2, 3));
    // An empty list yields a default value instead of failing.
    EXPECT_EQ(Quenlo::RandomChoice(std::vector<int>()), 0);
}
