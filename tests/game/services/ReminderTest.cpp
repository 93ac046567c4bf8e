/*
 * Checks when leaving the game puts a reminder on the device, and that a push token stays out of
 * the log. A test fetches settings, pauses the game and counts the scheduled rows, then returns at
 * a device time of its choice. Whether the reminder had come due by then decides if the next pause
 * schedules one again.
 */
#include "engine/core/Log.h"
#include "engine/services/Notifications.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/services/UTNotificationManager.h"
#include "tests/game/services/ServicesDevice.h"

struct ReminderTest : ServicesDevice {
    static constexpr double WEEK = 168 * 3600;

    static LocalNotifications& Device() { return static_cast<LocalNotifications&>(Notifications::Get()); }
    // The game schedules while it is being paused, so the rows are counted afterwards. It stays
    // paused, and a second call in a row must still find one row, not two.
    size_t AfterLeaving() {
        Pause(true);
        return LocalNotifications::Rows().size();
    }
    void Return(double secondsLater) {
        // The clock is ahead just for the resume, which clears the rows and judges by it whether
        // the reminder was due.
        Device().secondsAhead = secondsLater;
        Pause(false);
        Device().secondsAhead = 0;
        EXPECT_TRUE(LocalNotifications::Rows().empty());
    }
};

TEST_F(ReminderTest, OneIsOwedUntilItWasDelivered) {
    Fetch();
    ASSERT_EQ(AfterLeaving(), 1u);
    EXPECT_NEAR(LocalNotifications::Rows()[0].fireTime.SecondsSince(DateTime::Now()), WEEK, 60);
    EXPECT_EQ(AfterLeaving(), 1u);
    Return(60);
    EXPECT_EQ(AfterLeaving(), 1u);

    Start();
    Fetch();
    EXPECT_TRUE(LocalNotifications::Rows().empty()) << "a new start is a return";
    EXPECT_EQ(AfterLeaving(), 1u);
    // A minute past 604800 seconds counts as delivered, so nothing more is owed; the return after
    // 60 seconds did not.
    Return(WEEK + 60);
    EXPECT_EQ(AfterLeaving(), 0u);

    Fetch(R"({"LEVEL_STATES": true, "LOCAL_NOTIFICATION_INACTIVE_ONETIME": false})");
    EXPECT_EQ(AfterLeaving(), 1u);
}

TEST_F(ReminderTest, NoneWhenSwitchedOffOrWhenTheDeviceCannotTell) {
    Fetch();
    Device().knowsStatus = false;
    EXPECT_EQ(AfterLeaving(), 0u);
    Device().knowsStatus = true;
    EXPECT_EQ(AfterLeaving(), 1u);

    PlayerTitleData::SaveSetting(PlayerTitleData::PlayerTitleData_Key_PushNotification, "False");
    UTNotificationManager::Instance().SetEnableNotifications(false);
    EXPECT_EQ(AfterLeaving(), 0u);
}

TEST_F(ReminderTest, ThePushTokenIsNeverLogged) {
    std::string log;
    Log::Listening listening([&](LogLevel, std::string_view line) { log += line; });
    PlayFabWrapper::Instance().DefaultLogin();
    Run(0.5f);
    UTNotificationManager::Instance().SendRegistrationId("FCM", "very secret");
    Run(0.1f);
    // This shows that the listener heard the registration. With an empty log the next check would
    // pass without proving anything.
    EXPECT_THAT(log, testing::HasSubstr("registration succeeded"));
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("very secret")));
}
