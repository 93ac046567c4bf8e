/*
 * Checks the queue of analytics events, the fields they carry, and the play time and tutorial
 * steps kept between sessions. The tests put events in the manager's queue and either read the
 * latest waiting one or let time run and see what was sent. A probe event stands in where the
 * result of sending has to be controlled. Order counts: an event at the head of the queue holds
 * back those behind it until time runs.
 */
#include "engine/core/Log.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/FtueSteps.h"
#include "tests/game/services/ServicesDevice.h"

struct AnalyticsTest : ServicesDevice {
    using Step = Constants::Analytics_FTUE_Step;
    using Result = Analytics::AnalyticsSendResult;

    // An event whose name is its number. It looks up the result when it is executed, so changing
    // the fixture's field also affects probes already waiting. It holds a reference to the fixture
    // and must not be executed after the test has ended.
    struct Probe : Analytics::AnalyticsEventInstruction {
        Probe(AnalyticsTest& test, int number) : AnalyticsEventInstruction(ToText(number)), test(test) {}
        Result OnExecute(const std::string& name, const Json&) override {
            if (test.result == Result::Ok) test.sent.push_back(name);
            return test.result;
        }
        AnalyticsTest& test;
    };
    std::vector<std::string> sent;
    Result result = Result::Ok;

    AnalyticsTest() { Run(1); }  // the start's own events are out
    void Queue(int number) {
        AnalyticsManager::Instance().QueueEvent(std::make_unique<Probe>(*this, number));
    }
    // Reads the newest event without sending it. The queue must not be empty, as back() has no
    // answer then.
    static std::string Latest() {
        auto& latest = *AnalyticsManager::Instance().Waiting().back();
        return latest.eventName + " " + latest.eventData.Write();
    }
};

TEST_F(AnalyticsTest, EventsLeaveOneByOneAndTheOldestGivesWay) {
    result = Result::TooManyRequests;
    // Queues 501 events, 0 to 500, one more than fits. The oldest is dropped, so the first to be
    // sent later is "1".
    for (int number = 0; number <= 500; number++) Queue(number);
    Run(1);
    EXPECT_TRUE(sent.empty());

    result = Result::Ok;
    Pause(false);
    // This short run lets out exactly three events, in the order they were queued and not in one
    // burst.
    Run(0.23f);
    EXPECT_THAT(sent, testing::ElementsAre("1", "2", "3"));
}

TEST_F(AnalyticsTest, EventsCarryTheirFields) {
    Queue(0);  // the next ones wait behind it
    // No start was reported for this level, so there is no stopwatch to read and the time is given
    // as -1.
    AnalyticsManager::LevelCompletedEvent("Level_1x2", true);
    EXPECT_THAT(Latest(),
                testing::StartsWith(R"(level_end {"sceneName":"Level_1x2","firstTime":true,"time":-1)"));
    AnalyticsManager::LevelStartedEvent("Level_1x2", true);
    AnalyticsManager::PlayerDeathEvent("Obstacle_Lava", "Level_1x2");
    // The start above set the stopwatch going. A result of 0 or more means it was still there
    // after the death, where a missing one would give a negative time.
    EXPECT_GE(AnalyticsManager::Instance().EndTimer("Level_1x2", false), 0)
        << "a death leaves the stopwatch running";
    AnalyticsManager::UserRatingAppEvent(true, false, false, true);
    EXPECT_EQ(Latest(), R"(app_rating {"step":"Reviewed"})");
    AnalyticsManager::StaticMainFtueEvent(Step::draw_hero_draw);
    EXPECT_EQ(Latest(), R"(ftue_m_re_v1_6 {"step_id":"draw_hero_draw"})");

    size_t waiting = AnalyticsManager::Instance().Waiting().size();
    AnalyticsManager::StaticMainFtueEvent(Step::draw_hero_draw);
    EXPECT_EQ(AnalyticsManager::Instance().Waiting().size(), waiting) << "a step is told once";
}

TEST_F(AnalyticsTest, PlayTimeAndStepsOutliveAClosedWindow) {
    // This object is meant to last until its step has been passed: it is still there after 4.5
    // seconds and gone once the step is reported.
    auto hint = SceneObject::Create("Hint");
    hint->AddComponent<FTUEObjectActivator>()->ftueStep = Step::tos_ok;
    Run(4.5f);
    EXPECT_TRUE(hint);
    Pause(true);
    Run(10);
    Pause(false);
    AnalyticsManager::StaticMainFtueEvent(Step::tos_ok);
    Run(2);
    EXPECT_FALSE(hint);
    loop->Quit();
    Run(0.02f);

    Start();
    // One second from the constructor, 4.5 before the pause and 2 after it make 7.5, read as 7
    // whole seconds. The ten paused seconds are left out, or it would be 17.
    EXPECT_EQ(AnalyticsManager::Instance().GetTotalGamePlayTime(), 7);
    EXPECT_TRUE(AnalyticsManager::StaticHasPassedMainFtueEvent(Step::tos_ok));
    EXPECT_FALSE(AnalyticsManager::StaticHasPassedMainFtueEvent(Step::hub_map));
}

TEST_F(AnalyticsTest, ADeviceFromBeforeTheFunnelsHasPassedEveryStep) {
    // The three bytes in front are a UTF-8 byte order mark, which the reader has to accept. The
    // file must exist before Start for the new session to find it.
    ASSERT_TRUE(Files::Write("ftue.json", "\xEF\xBB\xBF{\"version\":\"v0\"}"));
    Start();
    AnalyticsManager::StaticMainFtueEvent(Step::launch);
    // Reporting a step and pausing are both occasions to save, and still no ftue_m.json may
    // appear.
    Pause(true);
    EXPECT_TRUE(AnalyticsManager::StaticHasPassedMainFtueEvent(Step::hub_map));
    EXPECT_FALSE(Files::Exists("ftue_m.json"));
}

TEST_F(AnalyticsTest, ACrashReportDoesNotGiveTheLoginAway) {
    std::string reported = AnalyticsManager::Instance().CrashMetadata().at("userid");
    // An empty id would pass the next check without proving anything.
    EXPECT_FALSE(reported.empty());
    EXPECT_THAT(reported, testing::Not(testing::HasSubstr(PlayFabWrapper::Instance().GetUserId())));
}

TEST_F(AnalyticsTest, AGainedItemLeavesOutWhatIsNotKnownOfIt) {
    std::vector<std::string> lines;
    // Catches log lines for as long as it lives. The expected list is exact, so any other line
    // logged meanwhile would fail the test.
    Log::Listening listening([&](LogLevel, std::string_view line) { lines.emplace_back(line); });
    // The two events differ in the level alone, so the one that names a level logs one field more.
    for (const char* level : {"", "Level_1x1"})
        Analytics::AnalyticsEventInstructionItemAcquired("Soft", "Chest", 5, "IK", "", level, "", {})
            .Execute();
    EXPECT_THAT(lines, testing::ElementsAre(testing::EndsWith("ItemAcquired :: 4 fields"),
                                            testing::EndsWith("ItemAcquired :: 5 fields")));
}
