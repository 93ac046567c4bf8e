/*
 * Tests the JSON reader and writer against each other and at their limits: exact round trips,
 * escapes, broken UTF-8, repeated keys, error positions, nesting, noise and extreme numbers. Parse
 * returns an empty result for text it refuses and puts the reason into problem. Reading a parsed
 * value is forgiving instead: a missing member or a wrong type gives the default.
 */
#include "engine/data/Json.h"

#include <gtest/gtest.h>

#include <ctime>
#include <limits>

#include "engine/core/Random.h"

TEST(Json, ReadsAndWritesTheSameText) {
    // These texts already have the form the writer chooses, so they must come back exactly:
    // members keep their order, 12.0 stays distinct from 12, and both ends of the signed 64-bit
    // range survive.
    for (std::string text : {
             R"({"b":1,"a":{"empty":{},"none":[],"list":[null,true,false,-12,12.0,0.1,1.5e+300]}})",
             R"(["\"\\\n\r\t\b\f\u0001","/ü玩🎨"])",
             R"([9223372036854775807,-9223372036854775808,18446744073709551616.0,5.0e-324,-0.0])",
             R"("text")",
             R"(0)",
         }) {
        std::string problem;
        auto json = Json::Parse(text, &problem);
        ASSERT_TRUE(json) << text << problem;
        EXPECT_EQ(json->Write(), text);
        EXPECT_EQ(Json::Parse(json->Write(true)), json);
    }
    EXPECT_EQ(Json::Parse("\xEF\xBB\xBF [1 ,\r\n\t2] ")->Write(true), "[\n  1,\n  2\n]");
    // Widened to a double, 0.1f is about 0.10000000149; the writer has to find the short text of
    // the float. Infinity has no form in JSON and becomes null.
    EXPECT_EQ(Json(0.1f).Write(), "0.1");
    EXPECT_EQ(Json(std::numeric_limits<double>::infinity()).Write(), "null");
}

TEST(Json, UnderstandsEscapes) {
    EXPECT_EQ(Json::Parse(R"("\/\u00fc\u73A9\ud83c\udfa8")")->AsText(), "/ü玩🎨");
    EXPECT_EQ(Json::Parse(R"("\ud83c \udfa8\ud83c\u0041")")->AsText(), "\uFFFD \uFFFD\uFFFDA")
        << "halves of a pair";
    EXPECT_EQ(Json::Parse("\"a\\u0000b\"")->AsText(), std::string("a\0b", 3));
}

// A flipped bit in a name must not cost a player the whole file, and what is written can always be read.
TEST(Json, ReplacesBrokenCharacters) {
    // Covers a byte that is never valid, sequences cut short, overlong forms, an encoded surrogate
    // and a value above U+10FFFF.
    for (std::string broken :
         {"\xFF", "\xC3", "\xC0\x80", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xF0\x9F\x8E"}) {
        std::string written = Json::Object({{broken + "key", "a" + broken}}).Write();
        auto json = Json::Parse(written);
        ASSERT_TRUE(json);
        EXPECT_EQ(written.find(broken), std::string::npos);
        EXPECT_EQ(json->Write(), written);
        EXPECT_EQ(Json::Parse("\"a" + broken + "\"")->AsText().find("a\uFFFD"), 0u);
    }
}

TEST(Json, TheLastOfTwoMembersWins) {
    EXPECT_EQ(Json::Parse(R"({"a":1,"b":2,"a":3,"a":4,"c":5})")->Write(), R"({"a":4,"b":2,"c":5})");
    std::string many = "{";
    // Each key comes twice: k7 gets 7 and later 107. The later value wins but takes the place of
    // the first, so member 7 is still k7.
    for (int i = 0; i < 200; i++) many += "\"k" + std::to_string(i % 100) + "\":" + std::to_string(i) + ",";
    many.back() = '}';
    auto json = *Json::Parse(many);
    EXPECT_EQ(json.Size(), 100u);
    EXPECT_EQ(json["k7"].AsInteger(), 107);
    EXPECT_EQ(json.AsMembers()[7].key, "k7");
}

TEST(Json, SaysWhereATextIsBroken) {
    for (std::string broken :
         {"",           " ",         "{",    "[1,",      "[1,]",    "[1 2]",     "{\"a\"}",     "{\"a\":}",
          "{\"a\":1,}", "{a:1}",     "\"a",  "\"a\nb\"", "\"\\x\"", "\"\\u12\"", "\"\\u12g4\"", "\"\\",
          "01",         "-",         "+1",   "1.",       ".5",      "1e",        "0x10",        "1e999",
          "nul",        "truefalse", "[1]]", "NaN",      "// a\n1", "'a'"}) {
        std::string problem;
        EXPECT_FALSE(Json::Parse(broken, &problem)) << broken;
        EXPECT_EQ(problem.find("line 1, column "), 0u) << broken << ": " << problem;
    }
    std::string problem;
    EXPECT_FALSE(Json::Parse("{\n  \"a\": 1,\n  \"b\" 2\n}", &problem));
    EXPECT_EQ(problem, "line 3, column 7: a colon is missing");

    // 500 levels must be accepted, while 100000 have to end in an error and not in an exhausted
    // stack.
    EXPECT_TRUE(Json::Parse(std::string(500, '[') + std::string(500, ']')));
    EXPECT_FALSE(Json::Parse(std::string(100'000, '['), &problem));
    EXPECT_NE(problem.find("nested too deeply"), std::string::npos);
}

// Cut off or changed anywhere, a text is read or refused, and never more than that.
TEST(Json, SurvivesNoise) {
    const std::string whole =
        R"({"a":[1,-2.5e3,"x\u00fc\ud83c\udfa8"],"b":{"c":null,"d":[true,false]},"ü":"玩"})";
    // The outer brace closes with the last character, so each shorter piece is incomplete.
    for (size_t length = 0; length < whole.size(); length++)
        EXPECT_FALSE(Json::Parse(whole.substr(0, length)));
    Random::Seed(7);
    for (int round = 0; round < 20'000; round++) {
        std::string changed = whole;
        for (int k = Random::Range(1, 4); k > 0; k--)
            changed[Random::Range(0, int(changed.size()))] = char(Random::Range(0, 256));
        if (auto json = Json::Parse(changed)) {
            EXPECT_TRUE(Json::Parse(json->Write())) << changed;
        }
    }
}

TEST(Json, ReadingNeverFails) {
    Json json = *Json::Parse(R"({"number":12,"decimal":2.9,"text":"x","list":[1,2]})");
    // Indexing the changeable json can add members, as json["new"]["inner"] does below; through
    // the const reference a missing key leaves it unchanged.
    const Json& read = json;
    EXPECT_EQ(read["missing"]["deeper"][3].AsText("default"), "default");
    EXPECT_EQ(read["text"].AsInteger(5), 5);
    EXPECT_EQ(read["decimal"].AsInteger(), 2);
    EXPECT_EQ(read["list"][0].AsNumber(), 1);
    EXPECT_EQ(read["list"][9].AsBool(true), true);
    EXPECT_NE(Json(12), Json(12.0));
    EXPECT_TRUE(read["number"].IsInteger() && read["decimal"].IsNumber() && !read["decimal"].IsInteger());
    EXPECT_TRUE(json.Remove("text"));
    EXPECT_FALSE(json.Remove("text"));
    json["list"].Add("new");
    json["new"]["inner"] = 1;
    EXPECT_EQ(json.Write(), R"({"number":12,"decimal":2.9,"list":[1,2,"new"],"new":{"inner":1}})");
}

TEST(Json, ManyRepeatedKeysAreReadQuickly) {
    constexpr int HALF = 100'000;  // minutes, when every twin moves the members behind it
    std::string text = "{";
    // The first 100000 members share the key 0 and the others have keys of their own, which leaves
    // HALF + 1.
    for (int i = 0; i < 2 * HALF; i++) text += "\"" + std::to_string(i < HALF ? 0 : i) + "\":1,";
    text.back() = '}';
    std::clock_t start = std::clock();
    EXPECT_EQ(Json::Parse(text)->Size(), HALF + 1u);
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC);
}

TEST(Json, ANumberOutOfRangeIsJudgedByItsSize) {
    std::string zeros(400, '0');
    // Digits and exponent have to be weighed together: 1 with 400 zeros and e-5 is 1e395, still
    // beyond a double. Too small a number becomes 0, and value_or(1) makes a refusal fail the
    // check.
    for (std::string tiny :
         {"0." + zeros + "1", "0." + zeros + "1e+5", "1e-" + zeros + "400", "-1e-9" + zeros})
        EXPECT_EQ(Json::Parse(tiny).value_or(1).AsNumber(), 0) << tiny;
    for (std::string huge : {"1" + zeros + "e-5", "1" + zeros, "0.1e9" + zeros})
        EXPECT_FALSE(Json::Parse(huge)) << huge;
}
