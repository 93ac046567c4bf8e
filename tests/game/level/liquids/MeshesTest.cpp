/*
 * Checks the geometry used for pools and walls by feeding small outlines to the mesh builders.
 * Outlines are lists of 2D corners, and MarkersAt lays them out as child objects whose z is the
 * corner's y. Results are read back from the built components, or by casting rays down from a
 * height of 9 to see what is solid. The builders that make scene objects are tested inside the
 * World fixture.
 */
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "game/level/liquids/ConvexPieces.h"
#include "game/level/liquids/MakeMeshFromPoints.h"
#include "tests/support/World.h"

namespace {
using MarkerMeshes = World;

// Shoelace formula: the cross products of neighbouring corners add up to twice the signed area, so
// the winding does not matter. YARD gives 800 / 2 = 400.
float AreaWithin(const Outline& outline) {
    float twice = 0;
    for (size_t i = 0; i < outline.size(); i++) twice += Cross(outline[i], outline[(i + 1) % outline.size()]);
    return std::abs(twice) / 2;
}

Outline StarWithPoints(int points) {
    Outline star;
    for (int i = 0; i < 2 * points; i++)
        star.push_back(Vector2{std::sin(i * PI / points), std::cos(i * PI / points)} *
                       (i % 2 ? 30.0f : 50.0f));
    return star;
}

Ref<SceneObject> MarkersAt(const Outline& corners) {
    auto parent = SceneObject::Create("Fence");
    for (Vector2 corner : corners)
        SceneObject::Create({}, parent)->transform.SetPosition({corner.x, 0, corner.y});
    return parent;
}

const Outline YARD = {{0, 0}, {20, 0}, {20, 20}, {0, 20}}, WELL = {{8, 8}, {8, 12}, {12, 12}, {12, 8}};
// The bay between the arms is open at y = 20 and spans x from 3 to 27.
const Outline HORSESHOE = {{0, 0}, {30, 0}, {30, 20}, {27, 20}, {27, 2}, {3, 2}, {3, 20}, {0, 20}};
const Outline ARROW = {{0, 0}, {40, 0}, {40, 10}, {20, 4}, {0, 10}};
}  // namespace

TEST(ConvexPieces, AreConvexAndAddUp) {
    for (const Outline& shape : {YARD, HORSESHOE, ARROW, StarWithPoints(7)}) {
        float area = 0;
        for (Outline piece : ConvexPieces(shape)) {
            area += AreaWithin(piece);
            for (size_t i = 0; i < piece.size(); i++) {
                // Tests the turn at the front corner; the rotation then brings the next corner to
                // the front. A straight run passes, a clockwise turn does not.
                EXPECT_GT(Cross(piece[1] - piece[0], piece[2] - piece[1]), -0.01f);
                std::ranges::rotate(piece, piece.begin() + 1);
            }
        }
        // Overlapping pieces would make the sum too large, gaps too small.
        EXPECT_NEAR(area, AreaWithin(shape), 0.1f);
    }
}

TEST_F(MarkerMeshes, PrismsThatTouchShareASegmentUpToItsLength) {
    std::vector<Triangle> chain;
    // Seven triangles touch at their corners and the one at 20 stands alone, so a length of 6
    // gives 6, 1 and 1.
    for (float x : {0, 1, 2, 3, 4, 5, 6, 20}) chain.push_back({{{x, 0}, {x + 1, 0}, {x, 1}}});
    std::vector<size_t> prisms;
    for (auto& segment : MakeMeshFromPoints::MakeMesh3D(chain, 1, "", 6, true, true)->Children())
        prisms.push_back(segment->GetComponent<MeshCollider>()->GetMesh()->triangles.size() / 42);
    EXPECT_THAT(prisms, testing::ElementsAre(6, 1, 1));
}

TEST_F(MarkerMeshes, AWallStandsBetweenItsActiveMarkersAndLeavesItsHoleOpen) {
    auto outer = MarkersAt({{0, 0}, {20, 0}, {50, 10}, {20, 20}, {0, 20}});
    // Without this marker the outline is a plain square, so (25, 10) lies outside.
    outer->Child(2)->SetActive(false);
    auto wall = MakeMeshFromPoints::MakeWallMesh({MarkersAt(WELL), nullptr}, *outer, 5);
    auto topAt = [](float x, float z) { return Physics::Raycast({{x, 9, z}, Vector3::Down}); };
    ASSERT_TRUE(topAt(3, 4));
    EXPECT_NEAR(topAt(3, 4)->point.y, 5, 0.1f);
    EXPECT_FALSE(topAt(10, 10) || topAt(25, 10));
    // Four active outer markers and four of the well.
    EXPECT_EQ(wall->GetComponent<WallData>()->points.size(), 8u);
    EXPECT_EQ(MakeMeshFromPoints::MakeWallMeshWithoutHole(*outer, 5)->GetComponent<WallData>()->points.size(),
              5u);
}

TEST_F(MarkerMeshes, EachNodeIsFollowedByTheNearest) {
    EXPECT_EQ(MakeMeshFromPoints::SortValidNodes({{0, 0}, {9, 0}, {5, 0}, {1, 0}, {6, 1}}),
              (Outline{{0, 0}, {1, 0}, {5, 0}, {6, 1}, {9, 0}}));
}

TEST_F(MarkerMeshes, ConvexTriggersCoverAnOutlineButNotItsBay) {
    auto shape = SceneObject::Create("Horseshoe");
    EXPECT_EQ(MakeMeshFromPoints::MakeConvex(*shape)->ChildCount(), 0u);
    auto mesh = shape->AddComponent<MeshRenderer>()->mesh = std::make_shared<Mesh>();
    for (Vector2 corner : HORSESHOE) mesh->vertices.push_back({corner.x, 0, corner.y});
    MakeMeshFromPoints::MakeConvex(*shape);
    auto covered = [](float x, float z) { return bool(Physics::Raycast({{x, 9, z}, Vector3::Down})); };
    EXPECT_TRUE(covered(1.5f, 15) && covered(15, 1) && covered(28.5f, 15));
    // One hull around all the corners would cover this point.
    EXPECT_FALSE(covered(15, 10));
}
