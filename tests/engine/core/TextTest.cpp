#include "engine/core/Text.h"

#include <gtest/gtest.h>

TEST(TextTest, BytesSurviveAsBase64) {
    struct {
        std::string bytes, text;
    } cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {std::string("\xff\0\xfe", 3), "/wD+"}};
    for (auto& one : cases) {
        EXPECT_EQ(EncodeBase64(one.bytes), one.text);
        EXPECT_EQ(DecodeBase64(one.text), one.bytes);
    }
    for (auto broken : {"Zg=", "Z===", "Zg==Zg==", "Zm9-", "===="}) EXPECT_FALSE(DecodeBase64(broken)) << broken;
}
