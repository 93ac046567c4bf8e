/*
 * Follows the player's values between memory, the file on the device and the answers of the
 * service. Changes are gathered and written later, and nothing is written until the values have
 * been loaded. The tests therefore compare what TryGetPlayerTitleData knows with what Saved reads
 * from the file, before and after Run. Settings kept on the device alone come last, with the way
 * texts become numbers.
 */
#include "engine/core/Text.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/GameJson.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/PlayersDevice.h"

struct PlayerTitleDataTest : PlayersDevice {
    static constexpr const char* FILE = "PlayerTitleData.json";

    // Reads the file and not the memory. The word none stands for a missing file or key, while a
    // key without a value gives an empty text.
    static std::string Saved(const std::string& key) {
        auto values = GameJson::DeserializePlayerTitleInternalData(Files::Read(FILE).value_or(""));
        return values.contains(key) ? values[key].Value.value_or("") : "none";
    }
    static PlayerTitleData& Values() { return PlayerTitleData::Instance(); }
};

TEST_F(PlayerTitleDataTest, ChangesOfThreeSecondsAreSavedTogether) {
    Start();
    Run(4);
    // Ten steps of 0.25 make 2.5 seconds, and the 0.6 after them pass the three seconds counted
    // from the first change. The sixth change passes true and is still expected to wait with the
    // others. Only the last value, 9, reaches the file.
    for (int i = 0; i < 10; i++) {
        Values().AddOrUpdatePlayerTitleData("count", ToText(i), i == 5);
        Run(0.25f);
        EXPECT_EQ(Saved("count"), "none");
    }
    EXPECT_TRUE(Values().HasRetryUpdateSubscription());
    Run(0.6f);
    EXPECT_EQ(Saved("count"), "9");
    EXPECT_FALSE(Values().HasRetryUpdateSubscription());

    Values().AddOrUpdatePlayerTitleData("count", "now", true);
    EXPECT_EQ(Saved("count"), "9") << "never inside the call";
    Run(0.1f);
    EXPECT_EQ(Saved("count"), "now");
}

TEST_F(PlayerTitleDataTest, NothingIsWrittenBeforeTheLoad) {
    EXPECT_TRUE(Files::Write(FILE, R"({"currentStage":"Level_2x1","name":"Zoe"})"));
    // A bare loop without Start leaves the values unloaded. A save now would replace the planted
    // file with the one changed name and lose currentStage.
    loop = std::make_unique<Loop>();
    PlayerData::Instance();
    Values().AddOrUpdatePlayerTitleData("name", "Max");
    EXPECT_FALSE(Values().TryGetPlayerTitleData("name"));
    EXPECT_FALSE(Values().ForceSavePlayerTitleData());
    Run(5);
    EXPECT_EQ(Saved("name"), "Zoe");

    Values().OfflineLogin();
    EXPECT_EQ(Values().TryGetPlayerTitleData("name"), "Max") << "earlier changes come on top";
    EXPECT_EQ(Values().TryGetPlayerTitleData("currentStage"), "Level_2x1");
    Run(5);
    EXPECT_EQ(Saved("name"), "Max");
    EXPECT_EQ(Saved("currentStage"), "Level_2x1");
}

// Killed at any moment of a save: what an earlier one has written is there.
TEST_F(PlayerTitleDataTest, AKillLosesNothingThatWasSaved) {
    // The second argument moves the kill from 0 to 959 in steps of 137, so it hits different
    // moments of a save. A count is reported only after its save has returned true; the file may
    // already hold the next one, hence at least and not equal.
    for (int delay = 0; delay < 8; delay++) {
        loop.reset();
        int saved = KillAfter(5, delay * 137, [&](auto& report) {
            Start();
            for (int count = 1;; count++) {
                Values().AddOrUpdatePlayerTitleData("count", ToText(count));
                if (!Values().SavePlayerTitleData(true)) return;
                report(count);
            }
        });
        Start();
        EXPECT_GE(PlayerTitleData::TryLoadSetting<int>("count").value_or(0), saved);
    }
}

TEST_F(PlayerTitleDataTest, AnAnswerOfTheServiceLosesNothing) {
    Start();
    auto answer = [](TitleDataType type, auto result) {
        PlayFabWrapper::AddToEventStream(std::make_shared<const TitleDataEvent>(type, std::move(result)));
    };
    Values().AddOrUpdatePlayerTitleData("here", "1");
    answer(TitleDataType::Player, UserDataRecords());
    EXPECT_EQ(Values().TryGetPlayerTitleData("here"), "1");
    // Once both answers are in, a save has to be waiting, because the service lacks the value that
    // the device has.
    answer(TitleDataType::PlayerInternal, CloudScriptResult());
    EXPECT_TRUE(Values().HasRetryUpdateSubscription());
    answer(TitleDataType::Player, UserDataRecords{{"there", {"2"}}});
    EXPECT_EQ(Values().TryGetPlayerTitleData("there"), "2");
    EXPECT_EQ(Values().TryGetPlayerTitleData("here"), "1") << "the service did not know of it";
}

TEST_F(PlayerTitleDataTest, QuittingHearsThatTheSaveIsDone) {
    Start();
    int finished = 0;
    auto watching =
        PlayFabWrapper::EventStream<TitleDataUpdateFinishedEvent>().Subscribe([&](auto&) { finished++; });
    EXPECT_TRUE(Values().ForceSavePlayerTitleData());
    EXPECT_EQ(finished, 0);
    Run(0.1f);
    EXPECT_EQ(finished, 1);
}

TEST_F(PlayerTitleDataTest, SettingsOfTheDeviceStayOnIt) {
    Start();
    PlayerTitleData::SaveSetting("musicVolume", "0.5", true);
    PlayerTitleData::SaveSetting("currentTool", "3", true);
    PlayerTitleData::SaveSetting("acceptedToS", "True");
    EXPECT_FALSE(Values().TryGetPlayerTitleData("musicVolume"));
    EXPECT_FALSE(PlayerTitleData::TryLoadSetting("currentTool"));
    Values().AddOrUpdatePlayerTitleData("musicVolume", "1");
    // The device's 0.5 goes before the 1 among the player's values, which shows only after the
    // device settings are cleared.
    EXPECT_EQ(PlayerTitleData::TryLoadSetting<float>("musicVolume"), 0.5f);
    EXPECT_EQ(PlayerTitleData::LoadSettingBool("acceptedToS"), true);
    PlayerTitleData::ClearDeviceSettings();
    EXPECT_EQ(PlayerTitleData::TryLoadSetting<float>("musicVolume"), 1.0f);
    EXPECT_TRUE(Settings::Has("acceptedToS"));

    // A whole number may be written with spaces, a zero fraction or an exponent. A real fraction,
    // an empty text, a word and a number beyond the range of int give no value instead of a
    // rounded or cut one.
    for (auto& [text, number] : std::map<std::string, std::optional<int>>{
             {" 12.0 ", 12}, {"1e2", 100}, {"2.5", {}}, {"", {}}, {"x", {}}, {"99999999999", {}}}) {
        Values().AddOrUpdatePlayerTitleData("number", text);
        EXPECT_EQ(PlayerTitleData::TryLoadSetting<int>("number"), number) << text;
    }
    EXPECT_EQ(PlayerTitleData::LoadLastLineThicknessPicked(), 0.2f);
    // One decimal is kept, and 1.25, which lies halfway, goes up to 1.3. A comma is read like a
    // point, so 0,5 gives 0.5.
    PlayerTitleData::SaveLastLineThicknessPicked(1.25f);
    EXPECT_EQ(Values().TryGetPlayerTitleData("lastLineThickness"), "1.3");
    Values().AddOrUpdatePlayerTitleData("lastLineThickness", "0,5");
    EXPECT_EQ(PlayerTitleData::LoadLastLineThicknessPicked(), 0.5f);
}
