/*
 * Tests when an ad may play, which refusal is reported, and what the caller hears when the ad
 * ends. A local ad network takes the place of a real one, and its fields decide whether ads exist,
 * fail or reward. After the settings are fetched, a test can overwrite the rules of a placement
 * and then ask the manager. Ads finish over simulated time, so the callbacks are checked after a
 * run.
 */
#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/services/AdNetwork.h"
#include "engine/ui/Dialogs.h"
#include "game/services/AdsManager.h"
#include "tests/game/services/ServicesDevice.h"

struct AdsTest : ServicesDevice {
    using Result = AdsManager::PlayAdResult;
    static constexpr auto BREAK = Constants::AdInterstitial::AdInterstitial_StartLevelv1_3;
    static constexpr auto GIFT = Constants::AdRewarded::AdRewarded_Health;

    LocalAdNetwork& network = AdNetwork::Use<LocalAdNetwork>();

    template <class Placement>
    static AdsManager::PlacementInfo& Rules(Placement placement) {
        // Hands out the manager's own entry, so an assignment changes the live rules. The tests
        // call it after Fetch, because the pointer is dereferenced unchecked.
        return *AdsManager::Instance()->GetPlacementInfo(ToText(placement));
    }
};

TEST_F(AdsTest, NothingPlaysBeforeTheSettingsHaveComeNorInTheFirstChapter) {
    // Until the settings arrive, the placement answers as if it were disabled.
    EXPECT_EQ(AdsManager::CanPlayAdRewarded(GIFT), Result::No_UnavaiableDisabled);
    EXPECT_FALSE(AdsManager::PlayAdInterstitial(BREAK));
    Fetch();
    // Two requests are swallowed by the skip count. Only then does the next rule get to answer,
    // which refuses until the second chapter is reached.
    for (int request = 0; request < 2; request++) {
        EXPECT_EQ(AdsManager::CanPlayAdInterstitial(BREAK), Result::No_SkipOnCount);
        EXPECT_FALSE(AdsManager::PlayAdInterstitial(BREAK));
    }
    EXPECT_EQ(AdsManager::CanPlayAdInterstitial(BREAK), Result::No_UnavailableByCondition);
    PlayerData::Instance().SaveFurthestStageReached("Level_2x1");
    EXPECT_EQ(AdsManager::CanPlayAdInterstitial(BREAK), Result::Yes);
}

// Most rows break several rules at once and expect the one that is checked first: disabled, then
// skips, delay, conditions and finally whether an ad is ready.
TEST_F(AdsTest, TheFirstRuleThatSaysNoIsTheReason) {
    const struct {
        AdsManager::PlacementInfo rules;
        const char* scene;
        bool hasAds;
        Result result;
    } CASES[] = {
        {{.disabled = true, .skips = 1}, "Level_1x2", true, Result::No_UnavaiableDisabled},
        {{.skips = 1, .nextAdRealtimeSecs = 99}, "Level_1x2", true, Result::No_SkipOnCount},
        {{.configSkipConditions = {"In_1x2"}, .nextAdRealtimeSecs = 99},
         "Level_1x2",
         false,
         Result::No_UnavailableDelayed},
        {{.configSkipConditions = {"Never", "in_1X2"}},
         "Level_1x2",
         false,
         Result::No_UnavailableByCondition},
        {{.configSkipConditions = {"In_Hub"}}, "PlayerHub", true, Result::No_UnavailableByCondition},
        {{.configSkipConditions = {"In_Hub", "In_1x1"}}, "Level_1x2", true, Result::Yes},
        {{}, "Level_1x2", false, Result::No_UnavaiableNotReady},
        {{.serverId = "worn out"}, "Level_1x2", true, Result::No_UnavaiableNotReady},
    };
    Fetch();
    // An ad with this server id counts as not ready even though the network has ads, as the last
    // row expects.
    network.capped = {"worn out"};
    // The conditions are matched with the loaded scene: "in_1X2" fits Level_1x2 in spite of its
    // case and its second place in the list, while "In_1x1" does not.
    for (auto& [rules, scene, hasAds, result] : CASES) {
        Scenes::Define(scene, [] {});
        Scenes::Load(scene);
        Run(0.02f);
        // Replaces all the rules of the placement, so nothing carries over from the row before.
        Rules(GIFT) = rules;
        network.hasAds = hasAds;
        EXPECT_EQ(ToText(AdsManager::CanPlayAdRewarded(GIFT)), ToText(result));
    }
}

TEST_F(AdsTest, ABreakEndsOnceAndTheNextWaitsInRealTime) {
    Fetch();
    // Also drops the fetched skips and conditions, so the ad can play although no stage has been
    // reached.
    Rules(BREAK) = {.configNextAdDelaySecs = 10};
    // Game time stands still from here on, so a delay measured in it would never run out.
    Time::SetScale(0);
    int ended = 0;
    ASSERT_TRUE(AdsManager::PlayAdInterstitial(BREAK, [&] { ended++; }));
    EXPECT_TRUE(Dialogs::AnyOpen());
    Run(7);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(AdsManager::CanPlayAdInterstitial(BREAK), Result::No_UnavailableDelayed);
    // After the 7 seconds the ad is still delayed; ten more cover the whole delay, and the next
    // call must succeed.
    Run(10);

    network.showFails = true;
    ASSERT_TRUE(AdsManager::PlayAdInterstitial(BREAK, [&] { ended++; }));
    EXPECT_EQ(ended, 1) << "never inside the call";
    Run(7);
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(AdsManager::CanPlayAdInterstitial(BREAK), Result::Yes) << "a failure starts no delay";
}

TEST_F(AdsTest, ARewardCountsUntilHalfASecondAfterTheClose) {
    // A reward 0.3 seconds after the close still counts and one after 0.8 seconds is too late. A
    // delay of -1 brings none at all, and a failed show is told as a reward named "err".
    const struct {
        float rewardDelay;
        bool showFails;
        const char* outcome;
    } CASES[] = {{0, false, "True Gift"},
                 {0.3f, false, "True Gift"},
                 {0.8f, false, "False"},
                 {-1, false, "False"},
                 {0, true, "False err"}};
    Fetch();
    for (auto [rewardDelay, showFails, outcome] : CASES) {
        network.rewardDelay = rewardDelay;
        network.showFails = showFails;
        // Collects what the callback says as text, so a second call would add to it and break the
        // comparison.
        std::string heard;
        ASSERT_TRUE(AdsManager::PlayAdRewarded(GIFT, [&](bool success, const AdsManager::Rewards& rewards) {
            heard += ToText(success);
            for (auto& [name, amount] : rewards) heard += " " + name;
        }));
        Run(8);
        EXPECT_EQ(heard, outcome) << rewardDelay;
    }
}
