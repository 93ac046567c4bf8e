/*
 * Checks how fetched settings reach the game: defaults, a failed fetch, unreadable records and the
 * split into test groups. Fetch puts a JSON text on the local server, runs the loop for a moment
 * and returns the version manager with the result. Several tests fetch repeatedly, because what an
 * earlier fetch left behind is part of what they check.
 */
#include "game/progress/LevelStateManager.h"
#include "game/services/AdsManager.h"
#include "tests/game/services/ServicesDevice.h"
#include "tests/support/Complaints.h"

using RemoteSettingsTest = ServicesDevice;

TEST_F(RemoteSettingsTest, TheGamesOwnKeepLevelsSaved) {
    // This has to come before Fetch, which runs the frames that complete the request.
    EXPECT_FALSE(VersionManager::Instance().isReady) << "a fetch never completes inside the call";
    EXPECT_TRUE(Fetch().isReady);
    EXPECT_TRUE(LevelStateManager::Enabled);
    EXPECT_TRUE(VersionManager::Instance().CheckAndHandleForcedUpdate());
    // Without LEVEL_STATES in the answer the saving of levels goes off; the fixture's destructor
    // turns it on again for later tests.
    Fetch("{}");
    EXPECT_FALSE(LevelStateManager::Enabled);
}

TEST_F(RemoteSettingsTest, AFailedFetchKeepsTheDefaults) {
    // The server answers with an error, so the 1 in the text below is not taken over and the
    // time-out stays at 20. The manager becomes ready all the same.
    RemoteSettings::Use<LocalRemoteSettings>().response = 503;
    auto& settings = Fetch(R"({"HANG_TIME_OUT": 1})");
    EXPECT_TRUE(settings.isReady);
    EXPECT_EQ(settings.RemoteSettingsHangTimeOut, 20);
    EXPECT_FALSE(AdsManager::IsActive());
}

TEST_F(RemoteSettingsTest, BrokenRecordsDoNoHarm) {
    auto& settings =
        Fetch(R"({"DEV_CONFIG": "{\"TweenReset\": true}", "LEVEL_STATES_VERSIONS": {"Level_1x1": 2}})");
    EXPECT_EQ(settings.RemoteSettingsLevelStatesVersions.Size(), 1u);
    ExpectedErrors expected{"switches cannot be read"};
    // The two records fail differently: an unreadable DEV_CONFIG leaves TweenReset as the previous
    // fetch set it, while versions that are no object empty the list.
    Fetch(R"({"DEV_CONFIG": "{oh", "LEVEL_STATES_VERSIONS": "[1]"})");
    EXPECT_TRUE(settings.RemoteSettingsDevConfig.TweenReset);
    EXPECT_EQ(settings.RemoteSettingsLevelStatesVersions.Size(), 0u);
}

// Each case begins with what the one before has left on the device.
TEST_F(RemoteSettingsTest, GroupBIsKeptOnlyWhileTheServerSaysSo) {
    // A flag named like the test key puts the player in B and stores "T_B". With the keep switch
    // that survives the loss of the flag, but only under the same key: "T_B" does not count for
    // test U, so the fourth case is back in A with nothing stored.
    const struct {
        const char* settings;
        bool inA;
        const char* kept;
    } CASES[] = {
        {R"({"AB_TESTING_KEY": "T"})", true, ""},
        {R"({"AB_TESTING_KEY": "T", "T": true})", false, "T_B"},
        {R"({"AB_TESTING_KEY": "T", "AB_TESTING_KEEP_GROUP": true})", false, "T_B"},
        {R"({"AB_TESTING_KEY": "U", "AB_TESTING_KEEP_GROUP": true})", true, ""},
        {R"({"AB_TESTING_KEY": "U", "U": true})", false, "U_B"},
        {R"({"AB_TESTING_KEY": "U"})", true, ""},
        {R"({"AB_TESTING_KEY": "U", "U": true})", false, "U_B"},
        {R"({"AB_TESTING_KEY": "NONE", "AB_TESTING_KEEP_GROUP": true})", false, ""},
    };
    for (auto [settings, inA, kept] : CASES) {
        EXPECT_EQ(Fetch(settings).isAinABTesting, inA) << settings;
        EXPECT_EQ(Settings::GetText("AB_TESTING_KEEP_GROUP"), kept) << settings;
    }
    auto& segment = Fetch(R"({"AB_TESTING_KEY": "T", "IRONSOURCE_SEGMENT_CUSTOM": {"a": "b"}})")
                        .RemoteSettingsIronSourceCustomSegment;
    // The running test is added behind the server's own entries, with "False" for a player in
    // group A.
    EXPECT_EQ(segment.Write(), R"({"a":"b","T":"False"})");
}
