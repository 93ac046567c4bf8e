/*
 * Runs Triangulate over outlines with and without holes and judges the triangles by total area and
 * smallest angle. Two local helpers supply the areas: one measures an outline whatever its
 * direction, the other sums the triangles with their sign. Further cases loosen the tolerance,
 * repeat a run after other work has disturbed memory, and feed in outlines that must end in an
 * Error.
 */
#include "engine/terrain/Triangulation.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"

namespace {
Outline WavyRing(float radius, int points) {
    Outline ring;
    for (int i = 0; i < points; i++) {
        float turn = 2 * PI * i / points;
        // The radius swings by 3 either way, 40 times around, so neighbouring points do not lie on
        // a plain circle.
        ring.push_back(Vector2{std::sin(turn), std::cos(turn)} * (radius + 3 * std::sin(40 * turn)));
    }
    return ring;
}

double AreaInside(const Outline& outline) {
    double twice = 0;
    // The modulo closes the ring from the last point to the first. An empty outline skips the loop
    // and counts as 0, which is what a case without a hole needs.
    for (size_t i = 0; i < outline.size(); i++) twice += Cross(outline[i], outline[(i + 1) % outline.size()]);
    return std::abs(twice) / 2;
}

double AreaCovered(const std::vector<Triangle>& triangles) {
    double twice = 0;
    // The sign is kept on purpose: a triangle turned the other way subtracts, so the sum cannot
    // match AreaInside unless the winding is right.
    for (auto [a, b, c] : triangles) twice += Cross(b - a, c - a);
    return twice / 2;
}
}  // namespace

TEST(Triangulation, CoversAShapeExactlyAndIsNowhereThinnerThanItsOwnCorners) {
    const Outline YARD = {{0, 0}, {20, 0}, {20, 20}, {0, 20}}, WELL = {{8, 8}, {8, 12}, {12, 12}, {12, 8}};
    const struct {
        const char* name;
        Outline outline, hole;
        float leastAngle = 25;
    } CASES[] = {
        {"square", YARD, {}, 44},
        {"with a hole", YARD, WELL},
        {"horseshoe", {{0, 0}, {30, 0}, {30, 20}, {27, 20}, {27, 2}, {3, 2}, {3, 20}, {0, 20}}},
        {"points twice and in a row", {{0, 0}, {0, 0}, {9, 0}, {60, 0}, {60, 3}, {0, 3}, {0, 0}}},
        {"needle", {{0, 0}, {100, 0}, {70, 4}}, {}, 0},
        {"a long shore around an island", WavyRing(200, 2000), WavyRing(80, 1000)},
        {"no shape", {{0, 0}, {5, 5}}},
    };
    for (auto& [name, outline, hole, leastAngle] : CASES) {
        auto triangles = Triangulate({outline, hole});
        EXPECT_NEAR(AreaCovered(triangles), AreaInside(outline) - AreaInside(hole), 0.1) << name;
        for (auto [a, b, c] : triangles)
            ASSERT_GT(std::min({Angle(b - a, c - a), Angle(a - b, c - b), Angle(a - c, b - c)}),
                      leastAngle - 0.01f)
                << name;
    }
}

TEST(Triangulation, AToleranceSavesTrianglesButNeverMakesOutlinesCross) {
    Outline shore = WavyRing(200, 4000);
    auto coarse = Triangulate({shore}, {.tolerance = 0.25f});
    EXPECT_LT(coarse.size(), Triangulate({shore}).size() / 4);
    EXPECT_NEAR(AreaCovered(coarse), AreaInside(shore), 100);

    // The point at -0.2 is within the tolerance of 0.25, yet leaving it out would put the hole's
    // tip at -0.1 outside. It would also lose an area of 20 * 0.2 / 2 = 2, far above the allowed
    // 0.1.
    const Outline BULGING = {{0, 0}, {10, -0.2f}, {20, 0}, {20, 20}, {0, 20}};
    const Outline IN_THE_BULGE = {{10, -0.1f}, {14, 5}, {6, 5}};
    EXPECT_NEAR(AreaCovered(Triangulate({BULGING, IN_THE_BULGE}, {.tolerance = 0.25f})),
                AreaInside(BULGING) - AreaInside(IN_THE_BULGE), 0.1);

    const Outline BARELY_BULGING = {{0, 0}, {10, -0.004f}, {20, 0}, {20, 20}, {0, 20}};
    EXPECT_NO_THROW(Triangulate({BARELY_BULGING, {{10, -0.002f}, {14, 5}, {6, 5}}}, {.tolerance = 0.25f}));
}

TEST(Triangulation, IsTheSameWhereverItsMemoryLies) {
    Outline ring;  // a strip of equal rectangles, whose diagonals may run either way
    for (int i = 0; i < 40; i++) ring.push_back({float(std::min(i, 39 - i) * 8), i < 20 ? 0.0f : 3.0f});
    auto first = Triangulate({ring});
    for (int points = 50; points < 60; points++) {
        Triangulate({WavyRing(80, points)});
        // Exact equality also covers the order of the triangles and of their corners.
        ASSERT_EQ(Triangulate({ring}), first);
    }
}

TEST(Triangulation, RefusesOutlinesThatCrossOrLieNowhere) {
    for (float x : {NAN, INFINITY, 1e9f})
        EXPECT_THROW(Triangulate({{{7, 0}, {0, 5}, {x, 0}, {0, -2}}}), Error) << x;
    EXPECT_THROW(Triangulate({{{0, 0}, {9, 9}, {9, 0}, {0, 9}}}), Error);
    EXPECT_THROW(Triangulate({{{0, 0}, {8, 0}, {8, 8}, {4, 0}, {0, 8}}}), Error) << "a corner on a side";
}
