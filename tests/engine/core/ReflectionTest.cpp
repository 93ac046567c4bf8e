/*
 * Checks that described types can be written as JSON text, read back, and have their operations
 * called by name. REFLECT lists what belongs to a type; WriteRecord and ReadRecord work from that
 * list, and Call looks up an operation in it and fits JSON arguments to the parameters. A value
 * that does not fit leaves its target unchanged and is reported with the path that leads to it.
 */
#include "engine/core/Reflection.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/Complaints.h"

using Lines = std::vector<std::string>;

ENUM(Weather, Sunny, Stormy = 5)

struct Day {
    int number = 1;
};
struct SpecialDay : Day {
    std::string name;
    std::vector<Weather> weather;
    std::map<Weather, float> shares;
    std::optional<bool> holiday;
    std::shared_ptr<Day> next;
    float total = 0;

    void SetWeather(std::vector<Weather> all) { weather = all; }
    // Stores the sum in a member that REFLECT does not list, so it has no place in the written
    // record.
    float Sum(float a, int b, std::string text) { return total = a + float(b) + float(text.size()); }
};
REFLECT(Day) { FIELD(number); }
REFLECT(SpecialDay) {
    BASE(Day);
    FIELD(name);
    FIELD(weather);
    FIELD(shares);
    FIELD(holiday);
    FIELD(next);
    OPERATION(Sum);
    OPERATION(SetWeather);
}

struct ReflectionTest : testing::Test {
    Complaints complaints;
    SpecialDay day;
};

TEST_F(ReflectionTest, ARecordComesBackAsItWasWritten) {
    day.number = 3;
    day.name = "in\"k";
    day.weather = {Weather::Stormy, Weather::Sunny};
    day.shares = {{Weather::Stormy, 0.1f}};
    day.next = std::make_shared<Day>(4);
    std::string text = WriteRecord(day);
    // Fields of the base come first, then the others in the order of REFLECT. An enum is written
    // as its number in a list but as its name when it is the key of a map, and an empty optional
    // becomes null.
    EXPECT_EQ(
        text,
        R"({"number":3,"name":"in\"k","weather":[5,0],"shares":{"Stormy":0.1},"holiday":null,"next":{"number":4}})");
    SpecialDay read;
    EXPECT_TRUE(ReadRecord(text, read));
    EXPECT_EQ(WriteRecord(read), text);
    EXPECT_EQ(complaints.Take(), Lines{});
}

TEST_F(ReflectionTest, WhatCannotBeReadKeepsItsValueAndIsTold) {
    day.name = "kept";
    // Text that is no complete JSON fails as a whole: the number 3 stands before the break and is
    // still not taken over.
    EXPECT_FALSE(ReadRecord("{ \"number\": 3, ", day));
    EXPECT_EQ(day.number, 1);
    EXPECT_EQ(complaints.Take().size(), 1u);
    struct Case {
        const char *text, *complaint;
    } cases[] = {
        {R"({ "number": "many" })", "number: expected a number, found \"many\""},
        {R"({ "number": 3000000000 })", "number: the number is out of range: 3000000000"},
        {R"({ "name": [] })", "name: expected a text, found []"},
        {R"({ "weather": [ "Sunny", "Foggy" ] })", "weather[1]: Weather has no member \"Foggy\""},
        {R"({ "next": { "number": true } })", "next.number: expected a number, found true"},
        {"[]", "expected a SpecialDay, found []"},
    };
    // Here the text is sound and just one value is wrong, so ReadRecord returns true, even for a
    // list in place of the whole record. 3000000000, for example, is more than an int holds.
    for (auto& one : cases) {
        EXPECT_TRUE(ReadRecord(one.text, day));
        EXPECT_EQ(complaints.Take(), (Lines{one.complaint}));
        EXPECT_EQ(day.number, 1);
        EXPECT_EQ(day.name, "kept");
    }
}

TEST_F(ReflectionTest, OperationsAreCalledByName) {
    auto& type = TypeInfo::Of<SpecialDay>();
    struct Case {
        Json arguments;
        float result;
    } cases[] = {
        {Json::Array({1.5, 2, "abc"}), 6.5f}, {1.5, 1.5f}, {{}, 0}, {Json::Array({1, "no", "ab"}), 3}};
    // Worked through: 1.5 + 2 + 3 letters = 6.5. A lone 1.5 counts as the first argument, and
    // missing ones are zero or empty. In the last case "no" is no number, so b stays 0 and 1 + 0 +
    // 2 = 3, with the one complaint.
    for (auto& one : cases) {
        Json result;
        EXPECT_TRUE(type.Call(&day, "Sum", one.arguments, &result));
        EXPECT_EQ(result.AsFloat(), one.result);
    }
    EXPECT_THAT(complaints.Take(), testing::ElementsAre(testing::HasSubstr("SpecialDay.Sum")));
    // The single parameter is itself a list, so the array is taken as that parameter and not as
    // two arguments. Its entries may be names or numbers.
    EXPECT_TRUE(type.Call(&day, "SetWeather", Json::Array({"Stormy", 0})));
    EXPECT_EQ(day.weather, (std::vector{Weather::Stormy, Weather::Sunny}));
    EXPECT_FALSE(type.Call(&day, "Product", {}));
}

TEST_F(ReflectionTest, ARecordIgnoresMembersThatItDoesNotKnow) {
    EXPECT_TRUE(ReadRecord(R"({ "mood": 2, "next": { "mood": [], "number": 8 }, "number": 7 })", day));
    EXPECT_EQ(day.number, 7);
    // The unknown "mood" is skipped at both levels, and the empty next is created to hold the
    // number.
    EXPECT_EQ(day.next->number, 8);
    EXPECT_EQ(complaints.Take(), Lines{});
}
