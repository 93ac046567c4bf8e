/*
 * Checks helpers for curves, points, dates, pointer tests, number texts, child searches and
 * colours. Most are plain functions fed with values; the pointer test needs a screen and the child
 * search a world.
 */
#include "game/foundation/Utilities.h"

#include "engine/ui/Image.h"
#include "game/foundation/Extensions.h"
#include "tests/support/Screen.h"
#include "tests/support/World.h"

TEST(UtilitiesTest, AnArcRisesOverBothEnds) {
    // The top lies midway at x 2 and the height of 1 is added to the higher end, giving y 2 + 1 =
    // 3.
    auto points = Utilities::GetArcCurvePoints({0, 0, 0}, {4, 2, 0}, 1);
    Vector3 expected[] = {{0, 0, 0}, {2, 3, 0}, {0, 3, 0}, {2, 3, 0},
                          {2, 3, 0}, {4, 3, 0}, {2, 3, 0}, {4, 2, 0}};
    for (size_t i = 0; i < points.size(); i++) EXPECT_EQ(points[i], expected[i]) << i;
}

TEST(UtilitiesTest, PlacesAndTurns) {
    // The result is the middle of the extent, (0 + 10) / 2 = 5; the mean of the three points would
    // be about 3.67.
    EXPECT_EQ(Utilities::FindCentroid(std::vector<Vector3>{{0, 0, 0}, {10, 0, 0}, {1, 0, 0}}),
              Vector3(5, 0, 0));
    // The offset from the pivot, (1, 0, 0), turns to (0, 0, -1), and adding the pivot again gives
    // (1, 0, -1).
    EXPECT_EQ(Utilities::RotateAroundPoint({2, 0, 0}, {1, 0, 0}, Vector3(0, 90, 0)), Vector3(1, 0, -1));
}

TEST(UtilitiesTest, DatesOfTwoForms) {
    DateTime date({2021, 3, 7, 9, 5, 0});
    EXPECT_EQ(Utilities::ParseDateTimeUtc("2021/3/7 9:05:00"), date);
    EXPECT_EQ(Utilities::ParseDateTimeUtc("2021-03-07 09:05:00"), date);
    // Any other form is not guessed at: the result is DateTime::Min, or the fallback if one is
    // passed.
    EXPECT_EQ(Utilities::ParseDateTimeUtc("07/03/2021"), DateTime::Min);
    EXPECT_EQ(Utilities::ParseDateTimeUtc("07/03/2021", date), date);
}

using FingersTest = Screen;

TEST_F(FingersTest, AMouseThatRestsOnAButtonLeavesTheOthersFree) {
    Make<Image>("Button", {0, 0, 100, 100});
    Move({50, 50});
    EXPECT_TRUE(Utilities::IsInputOverUI());
    Press({400, 300}, 1);
    // The mouse still rests on the button, but while a finger is down the finger decides; the
    // second finger, on the button, makes it true again.
    EXPECT_FALSE(Utilities::IsInputOverUI());
    Press({50, 50}, 2);
    EXPECT_TRUE(Utilities::IsInputOverUI());
}

TEST(ExtensionsTest, DecimalTextsKeepSignAndLength) {
    // Comma and point both separate decimals. "-0.5" must keep its sign although its whole part is
    // zero, and text that cannot be read as one number gives 0.
    std::map<std::string, double> cases = {
        {"12,5", 12.5}, {"12.5", 12.5}, {"7", 7},    {"-1.5", -1.5}, {"-0.5", -0.5}, {"123.456", 123.456},
        {"1.2.3", 0},   {"1.5e1", 15},  {".5", 0.5}, {"", 0},        {"x", 0}};
    for (auto& [text, number] : cases)
        EXPECT_DOUBLE_EQ(Extensions::ParseToDouble(text, 2, 1), number) << text;
}

using ExtensionsSceneTest = World;

TEST_F(ExtensionsSceneTest, TheEarlierChildsDepthsComeBeforeTheLaterChild) {
    auto parent = SceneObject::Create("P"), a = SceneObject::Create("A", parent),
         b = SceneObject::Create("B", parent);
    auto deep = SceneObject::Create("X", SceneObject::Create("C", a));
    SceneObject::Create("X", b);
    // The X below A lies one level deeper than the one below B, yet it wins, since A's whole
    // branch is searched first. A direct child beats both, even when created last.
    EXPECT_EQ(Extensions::FindChildRecursive(*parent, "X"), deep);
    auto direct = SceneObject::Create("X", parent);
    EXPECT_EQ(Extensions::FindChildRecursive(*parent, "X"), direct);
    EXPECT_FALSE(Extensions::FindChildRecursive(*parent, "Y"));
}

TEST(ExtensionsTest, AColourFitsIntoANumber) {
    // Parts are clamped to 0 to 1 first: 2 becomes FF, 0.5 becomes 127.5 and rounds to 80, -1
    // becomes 00. Red takes the highest byte and alpha the lowest.
    EXPECT_EQ(Extensions::ToUInt({2, 0.5f, -1, 1}), 0xFF8000FFu);
    EXPECT_EQ(Extensions::ToColor(0x00FF0080), (Color{0, 1, 0, 128 / 255.0f}));
}
