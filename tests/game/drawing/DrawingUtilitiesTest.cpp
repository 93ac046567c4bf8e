/*
 * Checks the geometry helpers on small shapes whose results can be worked out by hand. Each test
 * passes points, rectangles or segments straight in and compares what comes back, in places down
 * to the order of the elements, so an equal result in another order fails too.
 */
#include <gtest/gtest.h>

#include "engine/render/Mesh.h"
#include "game/drawing/DrawingUtilities.h"

using Points = std::vector<Vector3>;

TEST(DrawingUtilitiesTest, StraightStretchesLoseTheirMiddlePoints) {
    // The corner (3, 0.01) is kept, and (2, 0) goes although it lies a hair off the line to that
    // corner: tiny deviations are tolerated.
    EXPECT_EQ(DrawingUtilities::Simplify({{0, 0}, {1, 0}, {2, 0}, {3, 0.01f}, {3, 2}, {3, 4}}),
              (Points{{0, 0}, {3, 0.01f}, {3, 4}}));
    LineData stored;
    stored.points = {{0, 0, 1}, {1, 1, 1}, {2, 2, 1}};
    stored = DrawingUtilities::SimplifyLineData(stored);
    EXPECT_TRUE(stored.simplified);
    EXPECT_EQ(stored.points.size(), 2u);
}

TEST(DrawingUtilitiesTest, OverlappingRectanglesBecomeOne) {
    // a and c do not meet, but b overlaps both and joins them into one square from 0 to 4.5. far
    // and touching share only the edge at x = 11 and stay apart.
    Rect a{0, 0, 2, 2}, b{1, 1, 2, 2}, c{2.5f, 2.5f, 2, 2}, far{10, 0, 1, 1}, touching{11, 0, 1, 1};
    EXPECT_EQ(DrawingUtilities::MergeRectangles({a, far, c, touching, b}),
              (std::vector<Rect>{far, {0, 0, 4.5f, 4.5f}, touching}));
    // Equal rectangles do not swallow one another.
    EXPECT_EQ(DrawingUtilities::MergeRectangles({a, a, a}).size(), 3u);
}

TEST(DrawingUtilitiesTest, SegmentsCrossInTheirPlane) {
    struct Case {
        LineSegment a, b;
        // With it the crossing is sought in x and z, and y is taken over instead of being
        // interpolated.
        bool useZ;
        std::optional<Vector3> at;
    };
    const Case CASES[] = {
        {{{}, {0, 0}, {2, 2}}, {{}, {0, 2}, {2, 0}}, false, Vector3(1, 1)},
        {{{}, {0, 0}, {1, 1}}, {{}, {1, 1}, {2, 0}}, false, Vector3(1, 1)},  // at their ends
        {{{}, {0, 0}, {2, 0}}, {{}, {1, 0}, {3, 0}}, false, {}},             // on one line
        {{{}, {0, 0}, {1, 0}}, {{}, {2, -1}, {2, 1}}, false, {}},
        {{{}, {0, 7, 0}, {2, 9, 2}},
         {{}, {0, 0, 2}, {2, 0, 0}},
         true,
         Vector3(1, 7, 1)},  // height of the first one's start
    };
    for (auto& one : CASES) {
        Vector3 at;
        EXPECT_EQ(DrawingUtilities::SegmentIntersect2D(one.a, one.b, at, one.useZ), one.at.has_value());
        if (one.at) EXPECT_EQ(at, *one.at);
    }
}

TEST(DrawingUtilitiesTest, TheHullGoesAroundAndEndsWhereItBegan) {
    Points square{{0, 0}, {1, 1}, {2, 2}, {0, 2}, {2, 0}, {1, 0.5f}};
    auto hull = DrawingUtilities::ConvexHull2d(square, true);
    ASSERT_EQ(hull.size(), 5u);
    EXPECT_EQ(hull.front(), hull.back());
    float area = 0;
    // The cross products of neighbours sum up to the area, with a sign that depends on the
    // direction of travel, hence the abs below.
    for (size_t i = 0; i + 1 < hull.size(); i++) area += Cross(hull[i].XY(), hull[i + 1].XY()) / 2;
    EXPECT_FLOAT_EQ(std::abs(area), 4);
    EXPECT_EQ(DrawingUtilities::ConvexHull2d({{1, 0}, {0, 0}, {0, 1}}, true),
              (Points{{0, 1}, {0, 0}, {1, 0}}));

    // Vertex 0 is the centre moved by the offset, and the rim follows from 1 on. The last triangle
    // goes back to vertex 1 to close the fan.
    auto fan = DrawingUtilities::MeshFromPoints({1, 1}, {{0, 0}, {2, 0}, {2, 2}}, {0, 0, 5});
    EXPECT_EQ(fan->vertices[0], Vector3(1, 1, 5));
    EXPECT_EQ(fan->triangles, (std::vector<uint32_t>{0, 1, 2, 0, 2, 3, 0, 3, 1}));
}
