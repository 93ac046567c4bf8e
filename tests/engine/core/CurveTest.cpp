/*
 * Checks curves through keys, splines walked by their length, and the way from colours to hue,
 * saturation and value and back, mostly against values that can be worked out by hand.
 */
#include "engine/core/Curve.h"

#include <gtest/gtest.h>

TEST(CurveTest, PassesItsKeysAndNeverSwingsBeyondThem) {
    // The keys are out of order on purpose. Sorted, they rise steeply to 0.9, where a smooth curve
    // would easily overshoot 1.
    Curve hop{{1, 0}, {0, 0}, {0.1f, 0.9f}, {0.5f, 1}};
    EXPECT_FLOAT_EQ(hop.Evaluate(0.1f), 0.9f);
    EXPECT_EQ(hop.Evaluate(-1), 0);
    EXPECT_EQ(hop.Evaluate(2), 0);
    for (float time = 0; time < 1; time += 0.01f) EXPECT_NEAR(hop.Evaluate(time), 0.5f, 0.50001f) << time;
    // Slopes 0 and 4 are those of x squared at 0 and 2, so 0.5 gives 0.25.
    EXPECT_FLOAT_EQ((Curve{{0, 0, 0.0f}, {2, 4, 4.0f}}).Evaluate(0.5f), 0.25f) << "the slopes of a parabola";
}

TEST(CurveTest, ASplineIsWalkedAtAnEvenSpeed) {
    Vector3 start{0, 0, 0}, corner{1, 0, 0}, end{1, 0, 9};
    // Doubled end points have no distance between them, and must not upset the direction or the
    // speed.
    Spline way = Spline::Through({start, start, corner, end, end});
    EXPECT_EQ(way.At(0), start);
    EXPECT_EQ(way.At(1), end);
    EXPECT_GT(way.DirectionAt(1).z, 0.99f);
    float nearest = 1;
    for (int i = 0; i < 100; i++) {
        Vector3 place = way.At(i / 100.0f);
        EXPECT_NEAR(Distance(place, way.At((i + 1) / 100.0f)), way.Length() / 100, 0.015f) << i;
        nearest = std::min(nearest, Distance(place, corner));
    }
    EXPECT_LT(nearest, 0.06f);
    EXPECT_EQ(Spline::Through({end, end, end}).At(0.5f), end);
    EXPECT_NEAR(Spline::Bezier({{0, 0}, {0, 4}, {2, 4}, {2, 0}}).At(0.5f).y, 3, 1e-3f);
}

TEST(ColorTest, HueSaturationAndValueLeadBackToTheColour) {
    EXPECT_NEAR(ToHsv(Color::Blue).hue, 2 / 3.0f, 1e-6f);
    EXPECT_EQ(FromHsv({0, 0.5f, 1}), (Color{1, 0.5f, 0.5f}));
    for (Color color : {Color::Black, Color::Gray, Color::Yellow, {0.9f, 0.1f, 0.4f}, {0.2f, 0.7f, 0.6f}})
        EXPECT_EQ(FromHsv(ToHsv(color)), color);
}
