/*
 * Pins down the text helpers with tables of input and expected output: Base64 in both directions,
 * numbers formatted by a pattern, strict parsing of numbers, and an order of names for human
 * readers.
 */
#include "engine/core/Text.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/core/Unicode.h"

TEST(TextTest, BytesSurviveAsBase64) {
    struct {
        std::string bytes, text;
    } cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {std::string("\xff\0\xfe", 3), "/wD+"}};
    for (auto& one : cases) {
        EXPECT_EQ(EncodeBase64(one.bytes), one.text);
        EXPECT_EQ(DecodeBase64(one.text), one.bytes);
    }
    // In turn: too little padding, too much, data after the padding, a character outside the
    // alphabet, and padding alone.
    for (auto broken : {"Zg=", "Z===", "Zg==Zg==", "Zm9-", "===="})
        EXPECT_FALSE(DecodeBase64(broken)) << broken;
}

TEST(TextTest, NumbersFollowTheirPattern) {
    struct {
        const char* pattern;
        double number;
        const char* text;
    } cases[] = {{"{0:0.00}", 1 / 3.0, "0.33"},   {"{0:F2}", 1.005, "1.01"},
                 {"{0:0.0}", -0.04, "0.0"},       {"{0:0.##}", 2.5, "2.5"},
                 {"{0:00}h", 5, "05h"},           {"{0:D3}", -7, "-007"},
                 {"{0:N0}", 999.5, "1,000"},      {"{0:N0}", -1234567, "-1,234,567"},
                 {"{0:P0}", 0.456, "46%"},        {"{0:what}", 1.5, "1.5"},
                 {"{{{0}}} {{0}}", 1, "{1} {0}"}, {"{ {1} {0", 1, "{ {1} {0"}};
    for (auto& one : cases) EXPECT_EQ(Format(one.pattern, one.number), one.text) << one.pattern;
    EXPECT_EQ(Format("{0:F2} {1:F2} {2}", "7", 7, "{{0}}"), "7 7.00 {{0}}") << "texts stay as they are";
}

TEST(TextTest, OnlyNumbersAreNumbers) {
    EXPECT_EQ(ParseNumber(" -1.5e1 "), -15);
    for (auto word : {"", "nan", "inf", "-Infinity", "1e999", "1,5", "2 hours"})
        EXPECT_FALSE(ParseNumber(word)) << word;
}

TEST(TextTest, NamesStandWhereAReaderLooksForThem) {
    std::vector<std::string> names{"Zebra", "Doodle10", "铅笔", "apple", "Äpfel", "Doodle2", "阿花"};
    // Digits inside a name compare by value, so Doodle2 comes before Doodle10, and Ä stands beside
    // A instead of after Z.
    std::ranges::sort(names, [](auto& a, auto& b) { return CompareNames(a, b) < 0; });
    EXPECT_EQ(Join(names, " "), "阿花 铅笔 Äpfel apple Doodle2 Doodle10 Zebra");
}
