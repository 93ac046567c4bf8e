/*
 * Checks the geometry helpers on plain values, with no scene needed. The cases sit on the borders
 * where a helper must pick a side: halves, ties, touching ends and a distance met exactly.
 */
#include "game/foundation/Geometry.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

TEST(GeometryTest, SignsSurviveRoundingAndAngles) {
    using namespace Quenlo::Maths;
    // The half goes away from zero, to -3; 8 is 1.6 steps of 5, so it rounds to two steps, 10.
    EXPECT_EQ(RoundToNearest(-2.5f, 1), -3);
    EXPECT_EQ(RoundToNearest(8, 5), 10);
    // The largest size wins and keeps its sign; in the tie between -3 and 3 the first one is
    // returned.
    EXPECT_EQ(MaxComponent({-3, 2, 3}), -3);
    EXPECT_EQ(Sign({0, -0.5f, 2}), Vector3(1, -1, 1));
    EXPECT_NEAR(SignedAngle(Vector3::Right, Vector3::Forward), -90, 1e-3f);
    EXPECT_NEAR(SignedAngle(Vector3::Forward, Vector3::Right), 90, 1e-3f);
    EXPECT_EQ(SignedAngle({}, Vector3::Right), 0);
}

TEST(GeometryTest, SegmentsCrossUpToTheirEnds) {
    struct Case {
        Quenlo::Maths::LineSegment other;
        std::optional<Vector2> crossing;
    };
    const Case CASES[] = {{{{1, -1}, {1, 3}}, Vector2{1, 0}},
                          {{{4, 0}, {5, 5}}, Vector2{4, 0}},
                          {{{1, 1}, {1, 3}}, {}},
                          {{{5, -1}, {5, 1}}, {}},
                          {{{2, 0}, {6, 0}}, {}}};
    // Touching at the end (4, 0) still counts as a crossing, while segments on the same line give
    // none although they overlap.
    for (auto& one : CASES)
        EXPECT_EQ(Quenlo::Maths::CalcLineSegmentIntersection({{0, 0}, {4, 0}}, one.other), one.crossing);
}

TEST(GeometryTest, ARangeEndsBeforeItsDistance) {
    // The distance is exactly 5, which is already out of range; without y only 3 is left, below
    // 3.1.
    EXPECT_FALSE(Quenlo::Utils::IsWithinRange(Vector3(), Vector3(3, 4, 0), 5));
    EXPECT_TRUE(Quenlo::Utils::IsWithinRangeNoY(Vector3(), Vector3(3, 4, 0), 3.1f));
}

TEST(GeometryTest, ARandomValueStaysInItsRangeAndFillsIt) {
    std::set<float> wholeParts;
    for (int roll = 0; roll < 200; roll++)
        wholeParts.insert(std::floor(Quenlo::Maths::FloatRange{-1.5f, 0.5f}.Random()));
    // Whole parts -2 and 0 come only from the outer quarters of the range, so both ends must be
    // reached.
    EXPECT_EQ(wholeParts, (std::set<float>{-2, -1, 0}));
}
