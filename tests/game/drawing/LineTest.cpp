/*
 * Draws strokes with Line and checks the mesh that grows with them, then loads, stretches, kills
 * and combines them. A stroke begins with AddSinglePoint, grows by AddSegment and ends with
 * Complete; the fixture's Make does the first two, and a test calls Complete itself where it wants
 * the finished stroke. Expected positions follow from the points and half the thickness. The lines
 * hang below one page object, on which the last tests also put the Drawing whose extents or date
 * they need.
 */
#include "game/drawing/Line.h"

#include "engine/core/Time.h"
#include "game/drawing/CombinedMesh.h"
#include "game/drawing/Drawing.h"
#include "tests/support/World.h"

class LineTest : public World {
public:
    Ref<SceneObject> page = SceneObject::Create("page");

    std::shared_ptr<Line> Make(const std::vector<Vector3>& points, LineMeshType plane = LineMeshType::XY,
                               float thickness = 0.4f) {
        auto line = std::make_shared<Line>(nullptr, Color::Red, thickness, plane, page->transform);
        line->AddSinglePoint(points[0]);
        // Each segment starts exactly where the one before ended. The stroke stays open, so the
        // ribbon's vertices are still the last ones in the mesh.
        for (size_t i = 1; i < points.size(); i++) line->AddSegment(points[i - 1], points[i]);
        return line;
    }
};

TEST_F(LineTest, AStrokeIsADotARibbonAndADot) {
    struct Case {
        LineMeshType plane;
        float thickness;
        // A flat ribbon starts with four corners and then needs only two more for each segment,
        // because it goes on from the last two. XYZ adds eight every time.
        size_t dot, first, more;  // vertices
    };
    // The dot gets finer with the thickness: 0.49 still gives 13 vertices, 0.5 already 25.
    const Case CASES[] = {{LineMeshType::XY, 0.49f, 13, 4, 2},
                          {LineMeshType::XY, 0.5f, 25, 4, 2},
                          {LineMeshType::XZ, 0.2f, 13, 4, 2},
                          {LineMeshType::XYZ, 0.2f, 26, 8, 8}};
    for (auto& one : CASES) {
        auto line = Make({{0, 0, 1}}, one.plane, one.thickness);
        EXPECT_EQ(line->mesh->vertices.size(), one.dot);
        line->AddSegment({0, 0, 1}, {1, 0, 1});
        EXPECT_EQ(line->mesh->vertices.size(), one.dot + one.first);
        line->AddSegment({1, 0, 1}, {2, 1, 1});
        EXPECT_EQ(line->mesh->vertices.size(), one.dot + one.first + one.more);
        // Complete adds the second dot, which is why the dot's vertices count twice from here on.
        line->Complete();
        EXPECT_EQ(line->mesh->vertices.size(), 2 * one.dot + one.first + one.more);
        EXPECT_EQ(line->abstractPoints.size(), 4u);  // the last one twice
        for (uint32_t index : line->mesh->triangles) ASSERT_LT(index, line->mesh->vertices.size());
        for (Vector3 vertex :
             line->mesh->vertices) {  // everything lies within half a thickness of the stroke
            float near = 100;
            for (int i = 0; i <= 100; i++) {
                // t runs from 0 to 2 over both legs: i = 75 gives t = 1.5 and the place (1.5, 0.5,
                // 1). The samples lie a little apart, so the measured distance can slightly exceed
                // the true one, which the 0.01 below makes up for.
                float t = float(i) / 50;
                Vector3 at = t < 1 ? Vector3(t, 0, 1) : Vector3(t, t - 1, 1);
                near = std::min(near, Distance(vertex, at));
            }
            EXPECT_LE(near, one.thickness / 2 + 0.01f);
        }
    }
}

// Through one of the triangles, from the eye to that point and beyond.
static bool Sees(Vector3 eye, Vector3 point, const Mesh& mesh) {
    for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
        Vector3 corners[3];
        for (size_t corner = 0; corner < 3; corner++)
            corners[corner] = mesh.vertices[mesh.triangles[i + corner]] - eye;
        int left = 0, right = 0;
        for (size_t corner = 0; corner < 3; corner++) {
            // The sign tells on which side of the plane through the eye and this edge the point
            // lies. Three equal signs mean that the line of sight passes between the edges. Zero
            // counts for both sides, so hitting an edge is enough, and either winding of the
            // triangle will do.
            float side = Dot(point - eye, Cross(corners[corner], corners[(corner + 1) % 3]));
            left += side >= 0;
            right += side <= 0;
        }
        if (left == 3 || right == 3) return true;
    }
    return false;
}

TEST_F(LineTest, AFeltPenIsRoundAndEquallyThickWhereverItIsSeenFrom) {
    const Vector3 CORNERS[] = {{100, 5, 40}, {103, 6, 40}, {100.5f, 5, 41}, {102, 4, 42}};
    constexpr float RADIUS = 0.2f;
    // Three legs of 60 steps make 181 points with the first. Complete repeats the last one, so the
    // line ends up with 182.
    std::vector<Vector3> stroke{CORNERS[0]};
    for (int leg = 1; leg < 4; leg++)
        for (int i = 1; i <= 60; i++) stroke.push_back(Lerp(CORNERS[leg - 1], CORNERS[leg], float(i) / 60));
    for (Vector3 eye : {Vector3{90, 15, 30}, {101, 20, 44}, {115, 8, 25}}) {
        Line line(nullptr, Color::Red, 2 * RADIUS, LineMeshType::XYZ, page->transform);
        // The eye has to be set before the first point, because the mesh is built for this view
        // while the stroke grows.
        line.eye = eye;
        line.AddSinglePoint(stroke[0]);
        for (size_t i = 1; i < stroke.size(); i++) line.AddSegment(stroke[i - 1], stroke[i]);
        line.Complete();
        EXPECT_EQ(line.abstractPoints.size(), stroke.size() + 1);
        EXPECT_LT(line.mesh->vertices.size(), 100u);  // a straight stretch costs no more than its ends

        // across and Cross(across, view) span a plane that faces the eye, so the circles around
        // each place are seen nearly head-on.
        Vector3 view = (CORNERS[1] - eye).Normalized(), across = Cross(view, Vector3::Up).Normalized();
        for (size_t i = 0; i < stroke.size(); i += 10)
            for (int step = 0; step < 48; step++) {
                // Steps 0 to 23 go around once in 15 degree steps just inside the rim, at 0.17,
                // and steps 24 to 47 once more just outside, at 0.23.
                float angle = PI * float(step) / 12, off = step < 24 ? 0.85f * RADIUS : 1.15f * RADIUS;
                Vector3 point =
                    stroke[i] + (across * std::cos(angle) + Cross(across, view) * std::sin(angle)) * off;
                float near = 100;
                for (Vector3 place : stroke)
                    near = std::min(near, Cross((point - eye).Normalized(), place - eye).Length());
                if (near < 0.88f * RADIUS) EXPECT_TRUE(Sees(eye, point, *line.mesh)) << i << " " << step;
                if (near > 1.05f * RADIUS) EXPECT_FALSE(Sees(eye, point, *line.mesh)) << i << " " << step;
            }
    }
}

TEST_F(LineTest, TheRibbonLiesInItsPlane) {
    auto corners = [&](LineMeshType plane) {
        auto line = Make({{0, 0}, {1, 0}}, plane);
        // The ribbon comes after the dot, so its corners are the last four. After Complete they
        // would be those of the end dot.
        return std::vector<Vector3>(line->mesh->vertices.end() - 4, line->mesh->vertices.end());
    };
    EXPECT_EQ(corners(LineMeshType::XY),
              (std::vector<Vector3>{{0, 0.2f}, {0, -0.2f}, {1, 0.2f}, {1, -0.2f}}));
    EXPECT_EQ(corners(LineMeshType::XZ),
              (std::vector<Vector3>{{0, 0, -0.2f}, {0, 0, 0.2f}, {1, 0, -0.2f}, {1, 0, 0.2f}}));
}

TEST_F(LineTest, StoredStrokesComeBackAsTheyWereDrawn) {
    std::vector<Vector3> points{{0, 0}, {1, 0}, {2, 1}, {2, 3}};
    auto drawn = Make(points);
    LineData stored;
    stored.zIndex = 4;
    // Loading has to go through the same steps as drawing, since vertices and triangles are
    // compared exactly. It does not repeat the last point either, as Complete would.
    for (Vector3 point : points) stored.points.push_back(Vector3Data(point));
    auto loaded = std::make_shared<Line>(nullptr, Color::Red, 0.4f, LineMeshType::XY, page->transform);
    loaded->LoadLineData(stored);
    EXPECT_EQ(loaded->zIndex, 4);
    EXPECT_EQ(loaded->mesh->vertices, drawn->mesh->vertices);
    EXPECT_EQ(loaded->mesh->triangles, drawn->mesh->triangles);
    EXPECT_EQ(loaded->abstractPoints, points);

    auto empty = std::make_shared<Line>(nullptr, Color::Red, 0.4f, LineMeshType::XY, page->transform);
    empty->LoadVector3List({});
    // A stroke without points has nothing to show and is dead as soon as it is completed.
    empty->Complete();
    EXPECT_TRUE(empty->dead);
}

TEST_F(LineTest, FitsItsDrawingIntoSevenUnitsAroundTheOrigin) {
    auto line = Make({{10, 5}, {24, 12}});
    line->Complete();
    // Width 14, height 7 and the lower left corner (10, 5) put the centre at (17, 8.5). The longer
    // side shrinks to 7, a scale of 0.5, so the first point lands at (10 - 17) / 2 = -3.5 and (5 -
    // 8.5) / 2 = -1.75.
    line->Stretch(14, 7, 10, 5, true);
    EXPECT_EQ(line->abstractPoints[0], Vector3(-3.5f, -1.75f));
    EXPECT_EQ(line->abstractPoints[1], Vector3(3.5f, 1.75f));
    // The stretched shape becomes the new original as well.
    EXPECT_EQ(line->mesh->vertices, line->originalVertices);
}

TEST_F(LineTest, DeathsMoveTheStrokeInTheirWay) {
    auto drawing = page->AddComponent<Drawing>();
    auto die = [&](LineDeaths kind, float seconds, std::optional<Vector3> point = {}) {
        auto line = Make({{-2, 0}, {2, 0}});
        line->Complete();
        // The drawing holds the line just long enough to measure it; its height and centre are
        // needed for the checks below.
        drawing->lines = {line};
        drawing->FindExtents();
        drawing->lines.clear();
        line->Die(kind, Color::Blue, 1, 1, point);
        for (float t = 0; t < seconds; t += FRAME) Step(), line->Update();
        return line;
    };
    auto before = Make({{-2, 0}, {2, 0}});
    before->Complete();
    auto& start = before->mesh->vertices;

    auto faded = die(LineDeaths::None, 0.5f);
    EXPECT_EQ(faded->mesh->vertices, start);
    // Halfway through a death of one second the red has turned half blue.
    EXPECT_NEAR(faded->material->color.b, 0.5f, 0.05f);
    EXPECT_FALSE(faded->dead);
    EXPECT_TRUE(die(LineDeaths::None, 1.1f)->dead);

    auto jaggy = die(LineDeaths::Jaggy, 0.5f), again = die(LineDeaths::Jaggy, 0.5f);
    // Two runs give the same shake, and the first and last vertices move by the same amount: the
    // stroke slides as a whole.
    EXPECT_EQ(jaggy->mesh->vertices, again->mesh->vertices);
    Vector3 slide = jaggy->mesh->vertices[0] - start[0];
    EXPECT_GT(slide.Length(), 0.01f);
    EXPECT_EQ(jaggy->mesh->vertices.back() - start.back(), slide);

    float floor = -drawing->height / 2;
    auto molten = die(LineDeaths::Melt, 0.9f),
         sucked = die(LineDeaths::SuckTowardsPoint, 0.9f, Vector3(1, 1));
    auto spun = die(LineDeaths::Spin, 0.1f);
    for (size_t i = 0; i < start.size(); i++) {
        EXPECT_GE(molten->mesh->vertices[i].y, floor - 1e-4f);
        // At 0.9 seconds, shortly before the end, everything has already arrived at the point.
        EXPECT_EQ(sucked->mesh->vertices[i], Vector3(1, 1));
        EXPECT_LT(Distance(spun->mesh->vertices[i], drawing->center), 3);
    }
    // The stroke lies at y = 0 and is 0.4 thick, so no vertex starts above 0.2; more than 0.5
    // means it has been thrown upwards.
    EXPECT_GT(die(LineDeaths::Pop, 0.5f, Vector3(0, 0))->mesh->vertices[0].y, 0.5f);
}

TEST_F(LineTest, OneMeshForAllLinesRemembersTheirColours) {
    auto drawing = page->AddComponent<Drawing>();
    auto red = Make({{0, 0}, {1, 0}}), blue = Make({{0, 2}, {1, 2}});
    // The combined mesh takes its vertex colours from the materials of the lines, so this must
    // come before Get.
    blue->material->color = Color::Blue;
    drawing->SetLastModified(DateTime::Now());
    auto first = CombinedMesh::Get(*drawing, nullptr, {red, blue});
    ASSERT_EQ(first->mesh->colors.size(), red->mesh->vertices.size() * 2);
    EXPECT_EQ(first->mesh->colors.front(), Color32(255, 0, 0));
    EXPECT_EQ(first->mesh->colors.back(), Color32(0, 0, 255));
    // One material serves all lines and stays white, since the colours now sit in the vertices.
    EXPECT_EQ(first->material->color, Color::White);

    auto untouched = first->mesh->vertices;
    // Changes to a mesh that was handed out must not reach the remembered one, or the next Get
    // would return it moved and recoloured.
    first->TransposeMesh({5, 5});
    first->MakeEvil();
    auto second = CombinedMesh::Get(*drawing, nullptr, {red});  // known by its date: not made again
    EXPECT_EQ(second->mesh->vertices, untouched);
    EXPECT_EQ(second->mesh->colors.front(), Color32(255, 0, 0));
}
