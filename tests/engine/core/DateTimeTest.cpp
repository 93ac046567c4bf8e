/*
 * Compares the current time with the system clock, and local time with a zone set by hand.
 */
#include "engine/core/DateTime.h"

#include <gtest/gtest.h>

#include <ctime>

TEST(DateTimeTest, NowIsWhatTheClockSays) {
    DateTime epoch({1970, 1, 1});
    EXPECT_NEAR(DateTime::Now().SecondsSince(epoch), double(std::time(nullptr)), 2);
}

TEST(DateTimeTest, LocalTimeFollowsTheDevicesZone) {
    // POSIX counts zones westward, so 3:30 means UTC-03:30 and 02:00:09 becomes 22:30:09 the day
    // before.
    setenv("TZ", "WEST3:30", 1);
    DateTime local = DateTime({2031, 1, 1, 2, 0, 9}).ToLocal();
    EXPECT_EQ(local.Write("yyyy-MM-dd HH:mm hh:mm:sszzz"), "2030-12-31 22:30 10:30:09-03:30");
    EXPECT_EQ(local.Date(), DateTime({2030, 12, 31}));
    EXPECT_EQ(local.Date().Write("hh"), "12");
    EXPECT_EQ(DateTime::Read("2030-12-31 12", "yyyy-MM-dd hh"), local.Date());
    unsetenv("TZ");
}
