/*
 * Builds floors and obstacles from scene objects and asks Navigation for paths, nearest points and
 * edges. Queries follow changes to the scene directly in most places, so they also check that no
 * answer comes from an outdated mesh. Where a goal can't be reached, a path may still be found,
 * but it isn't complete and ends as near as it gets.
 */
#include "engine/navigation/Navigation.h"

#include "engine/navigation/NavigationShapes.h"
#include "tests/support/World.h"

class Ways : public World {
public:
    static Ref<SceneObject> Floor(Vector3 middle, Vector2 size) {
        auto floor = SceneObject::Create("Floor");
        floor->transform.SetPosition(middle);
        floor->AddComponent<NavigationFloor>()->size = size;
        return floor;
    }
    static Ref<SceneObject> Obstacle(Vector3 middle, Vector3 size) {
        auto obstacle = SceneObject::Create("Obstacle");
        obstacle->transform.SetPosition(middle);
        obstacle->AddComponent<NavigationObstacle>()->size = size;
        return obstacle;
    }
};

TEST_F(Ways, WithoutAFloorNothingIsFound) {
    EXPECT_FALSE(Navigation::FindPath({}, {5, 0, 5}).Found());
    EXPECT_FALSE(Navigation::IsOnMesh({}));
    EXPECT_FALSE(Navigation::NearestPoint({}, 20));
    EXPECT_FALSE(Navigation::ClosestEdge({}));
}

TEST_F(Ways, OverOpenGroundAPathIsOneStraightLine) {
    Floor({}, {400, 400});
    // The goals lie on a circle of 130 around the middle, well inside the floor's 200 to each
    // side. Two corners are only the start and the end, so a bend in any direction would show.
    for (int degrees = 0; degrees < 360; degrees += 7) {
        Vector3 from{13, 0, -21}, to = Quaternion::Euler(0, float(degrees), 0) * Vector3{0, 0, 130};
        NavigationPath path = Navigation::FindPath(from, to);
        EXPECT_TRUE(path.complete) << degrees;
        EXPECT_EQ(path.corners.size(), 2u) << degrees;
    }
}

TEST_F(Ways, APathGoesRoundAWallAndLiesOnTheGround) {
    Floor({0, 3, 0}, {100, 100});
    Obstacle({0, 3, 0}, {4, 8, 40});
    // The start hangs 3.8 above the floor, yet the corners must lie on it. The wall reaches to z =
    // 20, and from z = 5 that end is the nearer one, so the path must swing out past 21.
    NavigationPath path = Navigation::FindPath({-20, 6.8f, 5}, {20, 3, 5});
    ASSERT_TRUE(path.complete);
    ASSERT_GT(path.corners.size(), 2u);
    for (Vector3 corner : path.corners) EXPECT_NEAR(corner.y, 3, 0.25f);
    EXPECT_GT(std::ranges::max(path.corners, {}, &Vector3::z).z, 21);
}

TEST_F(Ways, ABoulderClosesTheWayUntilItIsGoneOrRolledAside) {
    Floor({}, {200, 16});
    // Of the floor's width of 16 the boulder takes 14, and the 1 left on each side is too narrow
    // to pass.
    auto boulder = Obstacle({}, {8, 8, 14});
    auto across = [] { return Navigation::FindPath({-80, 0, 0}, {80, 0, 0}); };
    ASSERT_TRUE(across().Found());
    EXPECT_FALSE(across().complete);
    // The boulder's face is at x = -4, and the path ends about 2 before it.
    EXPECT_NEAR(across().corners.back().x, -6, 1.5f);

    boulder->SetActive(false);
    EXPECT_TRUE(across().complete);
    boulder->SetActive(true);
    EXPECT_FALSE(across().complete);
    // Now it covers z from 5 to 19, which leaves the floor open from -8 to 5.
    boulder->transform.Translate({0, 0, 12});
    EXPECT_TRUE(across().complete);
    boulder->transform.SetPosition({70, 0, 0});
    EXPECT_NEAR(across().corners.back().x, 64, 1.5f);
    boulder->DestroyNow();
    EXPECT_TRUE(across().complete);
}

TEST_F(Ways, WhatWasBakedAheadCountsOnlyWhileItIsTrue) {
    Floor({}, {200, 16});
    auto boulder = Obstacle({30, 0, 0}, {8, 8, 14});
    auto reached = [] { return Navigation::FindPath({-80, 0, 0}, {80, 0, 0}).corners.back().x; };
    EXPECT_NEAR(reached(), 24, 1.5f);

    // Steps without the boulder leave time to prepare ways through its place; once it is back, the
    // next query must see it without a step between.
    boulder->SetActive(false);
    Step(2);
    boulder->SetActive(true);
    EXPECT_NEAR(reached(), 24, 1.5f);

    boulder->transform.SetPosition({40, 0, 0});
    Step(3);
    // Moved again after three steps at 40: its face is now at 46, so the path ends near 44 and not
    // near the 34 of the place before.
    boulder->transform.SetPosition({50, 0, 0});
    EXPECT_NEAR(reached(), 44, 1.5f);

    boulder->SetActive(false);
    Step(2);
    EXPECT_NEAR(reached(), 80, 0.5f);
}

TEST_F(Ways, ABridgeJoinsTwoBanks) {
    Floor({-30, 0, 0}, {40, 40});
    Floor({30, 0, 0}, {40, 40});
    EXPECT_FALSE(Navigation::FindPath({-30, 0, 15}, {30, 0, 15}).complete);
    // The banks end at x = -10 and 10. Turned by 90 degrees, the bridge reaches from -13 to 13 and
    // lies 3 over each of them, 0.4 higher.
    auto bridge = Floor({0, 0.4f, 0}, {10, 26});
    bridge->transform.Rotate({0, 90, 0});
    EXPECT_TRUE(Navigation::FindPath({-30, 0, 15}, {30, 0, 15}).complete);
    bridge->SetActive(false);
    EXPECT_FALSE(Navigation::FindPath({-30, 0, 15}, {30, 0, 15}).complete);
}

TEST_F(Ways, AFloatingBodyAtTheFootOfALedgeStartsBelow) {
    Floor({-20, 0, 0}, {40, 40});
    Floor({20, 8, 0}, {40, 40});
    // The height of 5 is nearer to the ledge at 8 than to the ground, but the ledge begins only at
    // x = 0. The path must start below and can't climb up.
    NavigationPath path = Navigation::FindPath({-0.5f, 5, 0}, {20, 8, 0});
    ASSERT_TRUE(path.Found());
    EXPECT_FALSE(path.complete);
    for (Vector3 corner : path.corners) EXPECT_NEAR(corner.y, 0, 0.25f);
    EXPECT_TRUE(Navigation::FindPath({5, 11.8f, 0}, {20, 8, 0}).complete);
}

TEST_F(Ways, BesideTheWaysThereAreANearestPointAndAnEdge) {
    Floor({}, {40, 40});
    EXPECT_FALSE(Navigation::FindPath({}, {30, 0, 0}).Found());
    EXPECT_FALSE(Navigation::IsOnMesh({30, 0, 0}));
    // A goal on the rim lies just outside the mesh, which ends CLEARANCE before it: a path is
    // found but doesn't arrive, whereas 10 beyond the rim there is none.
    NavigationPath toTheRim = Navigation::FindPath({}, {20, 0, 0});
    EXPECT_TRUE(toTheRim.Found());
    EXPECT_FALSE(toTheRim.complete);

    Vector3 edge{20 - Navigation::CLEARANCE, 0, 3};
    // The edge is 10 and the clearance away, just out of reach; a radius of 20 finds it.
    EXPECT_FALSE(Navigation::NearestPoint({30, 0, 3}, 10));
    EXPECT_LT(Distance(Navigation::NearestPoint({30, 0, 3}, 20).value(), edge), 1);
    EXPECT_LT(Distance(Navigation::ClosestEdge({60, 0, 3}).value(), edge), 1);
    EXPECT_LT(Distance(Navigation::ClosestEdge({10, 0, 3}).value(), edge), 1);
}
