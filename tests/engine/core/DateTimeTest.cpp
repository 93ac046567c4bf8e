#include "engine/core/DateTime.h"

#include <gtest/gtest.h>

#include <ctime>

TEST(DateTimeTest, NowIsWhatTheClockSays) {
    DateTime epoch({1970, 1, 1});
    EXPECT_NEAR(DateTime::Now().SecondsSince(epoch), double(std::time(nullptr)), 2);
}
