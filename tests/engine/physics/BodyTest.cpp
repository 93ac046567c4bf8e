/*
 * Moves bodies in steps of 0.033 s and checks where they end up: resting, sliding, walking, held
 * by walls or passing through. The fixture sets step and gravity and lays a mesh sheet as ground,
 * Thing and Hero place bodies relative to MIDDLE, Steps advances the loop, and Offset turns a
 * position back into a distance from MIDDLE. MIDDLE has y = 0, so the y of an offset is the height
 * above the ground. The expected values follow from speed, step length and shape size, so a change
 * to one of these shifts them.
 */
#include "engine/physics/Body.h"

#include "engine/core/Random.h"
#include "engine/physics/ContactStreams.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
#include "tests/support/World.h"

// A level as the game has it: strong gravity, long steps, and a ground of thin triangles far from the origin.
struct BodyTest : World {
    static constexpr float STEP = 0.033f;
    static constexpr Vector3 MIDDLE{300, 0, 200};

    Ref<MeshCollider> ground = Sheet(MIDDLE, {});

    BodyTest() {
        Time::SetPhysicsStep(STEP);
        Physics::SetGravity({0, -50, 0});
    }

    // Lays 41 by 41 points 4 units apart, from -80 to 80 on both axes, which gives 40 * 40 * 2 =
    // 3200 triangles.
    static Ref<MeshCollider> Sheet(Vector3 position, Quaternion rotation) {
        constexpr uint32_t SIDE = 41;
        auto mesh = std::make_shared<Mesh>();
        for (uint32_t i = 0; i < SIDE * SIDE; i++) {
            mesh->vertices.push_back({float(i % SIDE) * 4 - 80, 0, float(i / SIDE) * 4 - 80});
            // Points of the first column and row have no cell behind them, and in the first row i
            // - SIDE would wrap around below zero.
            if (i % SIDE == 0 || i < SIDE) continue;
            // Two triangles close the cell behind point i: point 42 gives 42, 41, 1 and 41, 0, 1.
            for (uint32_t back : {0u, 1u, SIDE, 1u, SIDE + 1, SIDE}) mesh->triangles.push_back(i - back);
        }
        auto sheet = SceneObject::Create("sheet")->AddComponent<MeshCollider>();
        sheet->transform.SetPlace(position, rotation);
        sheet->SetMesh(mesh);
        return sheet;
    }
    // The quarter turn stands the sheet upright without any thickness, so a round shape should
    // stop with its centre one radius short of x.
    static void WallAt(float x) { Sheet(MIDDLE + Vector3{x, 0, 0}, Quaternion::Euler(0, 0, 90)); }

    template <class Shape = BoxCollider>
    static Ref<Body> Thing(Vector3 offset, float size = 1) {
        auto object = SceneObject::Create("thing");
        object->transform.SetPosition(MIDDLE + offset);
        object->transform.SetLocalScale(Vector3::One * size);
        object->AddComponent<Shape>();
        return object->AddComponent<Body>();
    }
    // The offset is where the feet stand: the capsule is 7.6 high, so its centre goes 3.8 above
    // it.
    static Ref<Body> Hero(Vector3 offset) {
        auto hero = Thing<CapsuleCollider>(offset + Vector3{0, 3.8f, 0});
        hero->GetComponent<CapsuleCollider>()->SetRadius(1.8f);
        hero->GetComponent<CapsuleCollider>()->SetHeight(7.6f);
        hero->transform.SetRotation(Quaternion::Euler(0, 50, 0));
        hero->FreezeRotation(Axes::All);
        return hero;
    }
    static Vector3 Offset(const Ref<Body>& body) { return body->Position() - MIDDLE; }

    void Steps(
        int count, const std::function<void()>& before = [] {}) {
        while (count-- > 0) {
            before();
            loop.Step(STEP);
        }
    }
};

TEST_F(BodyTest, NothingFallsThroughTheGroundHoweverSmallOrFast) {
    Random::Seed(1);
    std::vector<Ref<Body>> things;
    for (int i = 0; i < 120; i++) {
        Vector3 place{float(i % 12 * 8 - 48), Random::Range(3.0f, 60.0f), float(i / 12 * 8 - 40)};
        // Ground points lie 4 apart and the things 8 apart, so an even one falls exactly onto a
        // shared corner of triangles.
        if (i % 2) place += {Random::Value(), 0, Random::Value()};  // the others come down on a vertex
        float size = Random::Range(0.1f, 2.0f);
        things.push_back(i % 3 ? Thing<SphereCollider>(place, size) : Thing(place, size));
        if (i % 5 == 0) things.back()->object.AddComponent<SphereCollider>()->SetCenter({0, 1, 0});
        // At 300 units a second a thing covers 9.9 units in a step, many times its own size.
        things.back()->SetVelocity({0, -Random::Range(0.0f, 300.0f), 0});
        things.back()->SetDamping(0, 5);
    }
    Steps(120);
    for (auto& thing : things) {
        EXPECT_GT(Offset(thing).y, 0);
        // A box of size s lies with its centre at s / 2; the wider bound leaves room for tilted
        // poses but not for hovering.
        EXPECT_LT(Offset(thing).y, thing->transform.Scale().y + 0.1f);
    }
}

TEST_F(BodyTest, AFastTriggerFeelsTheGroundOnItsWayThrough) {
    auto pickup = Thing<SphereCollider>({0, 30, 0}, 0.3f);
    pickup->GetComponent<Collider>()->SetTrigger(true);
    pickup->SetVelocity({0, -100, 0});
    std::vector<float> feltAt;
    pickup->object.AddComponent<ContactStreams>()->TriggerEntered().Subscribe(
        &ground->object, [&](auto&) { feltAt.push_back(pickup->transform.Position().y); });
    Steps(30);
    // The ball has a radius of 0.15 but moves over 3 units a step, so the callback must see it
    // where it met the ground, not where the step ended, and only once.
    EXPECT_THAT(feltAt, testing::ElementsAre(testing::FloatNear(0, 0.15f)));
    EXPECT_LT(Offset(pickup).y, -50);
}

TEST_F(BodyTest, AHeroWalksEvenlyOverTheSeamsAndAlongAWall) {
    WallAt(50);
    auto hero = Hero({-40, 0, -40});
    Vector3 pace = Vector3{2, 0, 1}.Normalized() * 22;
    // Gravity takes 50 * 0.033 = 1.65 from the vertical speed in each step; adding 0.5 weakens
    // that pull without lifting the hero.
    auto walk = [&] { hero->SetVelocity(pace + Vector3{0, hero->Velocity().y + 0.5f, 0}); };
    Steps(3, walk);
    for (int i = 0; i < 100; i++) {
        Vector3 before = Offset(hero);
        Steps(1, walk);
        ASSERT_NEAR(Distance(Offset(hero) - before, pace * STEP), 0, 0.06f) << "in step " << i;
        ASSERT_NEAR(Offset(hero).y, 3.8f, 0.05f);
    }
    // The hero is now near x = 27. This pace would carry it on to about 59, so the wall at 50 has
    // to hold back x while z keeps growing.
    pace = Vector3{1, 0, 2}.Normalized() * 22;
    Steps(100, walk);
    EXPECT_NEAR(Offset(hero).x, 50 - 1.8f, 0.1f);
    EXPECT_GT(Offset(hero).z, 45);
    EXPECT_EQ(hero->transform.Rotation(), Quaternion::Euler(0, 50, 0));

    // This is 13.2 units a step against a wall with no depth.
    hero->AddVelocity({400, 0, 0});
    Steps(10);
    EXPECT_NEAR(Offset(hero).x, 50 - 1.8f, 0.1f) << "no knock goes through a wall";
}

TEST_F(BodyTest, FrictionDampingAndFrozenAxesDecideHowFarAPushGoes) {
    struct Case {
        const char* what;
        std::function<void(Body&)> set;
        float way;
    };
    auto slippery = [](Body& body) { body.GetComponent<Collider>()->SetFriction(0); };
    auto damped = [&](Body& body) {
        slippery(body);
        body.SetDamping(2, 0);
    };
    // Rough ground stops a push after v * v / (2 * friction * gravity) = 400 / 60 = 6.7 units.
    // Without friction it goes 20 * 1.98 s = 39.6, and a damping of 2 limits it to about 20 / 2 =
    // 10, nearly all of it used up in 60 steps.
    const Case cases[] = {{"rough", [](Body&) {}, 20 * 20 / (2 * 0.6f * 50)},
                          {"slippery", slippery, 20 * 60 * STEP},
                          {"damped", damped, 9.5f},
                          {"frozen", [](Body& body) { body.FreezePosition(Axes::XZ); }, 0}};
    for (auto& one : cases) {
        auto crate = Thing({-30, 1, 1.3f}, 2);
        crate->FreezeRotation(Axes::All);
        one.set(*crate);
        Steps(10);
        crate->AddVelocity({20, 0, 0});
        Steps(60);
        EXPECT_NEAR(Offset(crate).x + 30, one.way, 0.6f) << one.what;
        EXPECT_NEAR(Offset(crate).y, 1, 0.05f) << one.what;
        // The next crate starts at the same place, so this one has to be gone at once.
        crate->object.DestroyNow();
    }
}

TEST_F(BodyTest, MovingToAPlaceKeepsItsPaceAndStopsAtWalls) {
    WallAt(20);
    auto boss = Thing<SphereCollider>({0, 1, 0}, 2);
    boss->FreezeRotation(Axes::All);
    auto charge = [&] { boss->MoveTo(boss->Position() + Vector3{1.5f, 0, 0.5f}); };
    Steps(10, charge);
    EXPECT_NEAR(Distance(Offset(boss), {15, 1, 5}), 0, 0.1f);
    // Forty charges in all would reach x = 60, but the radius of 1 stops the boss at 19, while z
    // goes on to 40 * 0.5 = 20.
    Steps(30, charge);
    EXPECT_NEAR(Distance(Offset(boss), {19, 1, 20}), 0, 0.2f);
    Steps(10);
    EXPECT_NEAR(Distance(Offset(boss), {19, 1, 20}), 0, 0.2f) << "and has no speed of its own";

    boss->SetKinematic(true);
    // A kinematic body is not held by the wall: 19 + 10 * 1.5 = 34.
    Steps(10, charge);
    EXPECT_NEAR(Offset(boss).x, 34, 0.2f);
}

TEST_F(BodyTest, ItGlidesAtAnyFrameRateWhileTheStepsSeeWhereItIs) {
    auto bubble = Thing({0, 10, 0});
    bubble->SetGravity(false);
    bubble->SetVelocity({10, 0, 0});
    int steps = 0;
    EveryPhysicsStep().Subscribe(bubble, [&](float) {
        // Inside a step the transform shows the place the body has just reached, not the smoothed
        // one.
        EXPECT_NEAR(bubble->transform.Position().x, MIDDLE.x + 10 * STEP * float(++steps), 0.002f);
    });
    Steps(1);
    for (int frame = 1; frame <= 40; frame++) {
        bubble->transform.Translate({0, 0.1f, 0});  // a tween, say, and a ray that makes the physics look
        bubble->transform.Rotate({0, 1, 0});
        Physics::Raycast({MIDDLE, Vector3::Up});
        loop.Step(1 / 144.0f);
        // What is shown runs one step behind: after the first step the body is at 0.33, yet the
        // first frame shows 10 / 144 = 0.07. Moves made by hand are added on top and must survive
        // the smoothing.
        ASSERT_NEAR(bubble->transform.Position().x, MIDDLE.x + 10 * float(frame) / 144, 0.002f);
    }
    EXPECT_NEAR(Offset(bubble).y, 14, 0.001f);
    EXPECT_NEAR(bubble->transform.EulerAngles().y, 40, 0.01f);

    bubble->transform.SetPosition({1, 2, 3});
    loop.Step(0.001f);
    EXPECT_EQ(bubble->transform.Position(), (Vector3{1, 2, 3})) << "a jump is not smoothed";
}

TEST_F(BodyTest, AFrozenBodyBelowTheHeroGoesAlongAndFeelsWhatItMeets) {
    auto hero = Hero({});
    auto reach = SceneObject::Create("reach", &hero->object);
    reach->AddComponent<SphereCollider>()->SetTrigger(true);
    auto body = reach->AddComponent<Body>();
    body->FreezePosition(Axes::All);
    body->FreezeRotation(Axes::All);
    int met = 0;
    reach->AddComponent<ContactStreams>()->TriggerEntered().Subscribe(
        reach, [&](auto& other) { met += other->object.name == "coin"; });
    auto coin = SceneObject::Create("coin")->AddComponent<SphereCollider>();
    coin->SetTrigger(true);
    coin->transform.SetPosition(MIDDLE + Vector3{10, 3.8f, 0});

    // The hero covers 19.8 units and so passes the coin at 10, carrying the frozen child with it.
    Steps(30, [&] { hero->SetVelocity({20, 0, 0}); });
    EXPECT_EQ(reach->transform.LocalPosition(), Vector3::Zero);
    EXPECT_EQ(met, 1);
}

TEST_F(BodyTest, ItTopplesAboutTheMiddleOfItsShape) {
    auto lid = Thing({0, 3, 0});
    // The box hangs 4 units beside the object's origin. It lands flat only if its weight sits in
    // the middle of the shape; about the origin it would tip over.
    lid->GetComponent<Collider>()->SetCenter({0, 0, 4});
    Steps(90);
    EXPECT_NEAR(Distance(Offset(lid), {0, 0.5f, 0}), 0, 0.3f);
}

TEST_F(BodyTest, LayersThatDoNotTouchPassThroughEachOther) {
    auto ghost = Thing({0, 1, 0});
    ghost->object.layer = 5;
    Steps(100);
    EXPECT_GT(Offset(ghost).y, 0);
    // The body is already at rest here, so the change has to reach a contact that exists.
    Physics::SetLayersTouch(5, 0, false);
    Steps(30);
    EXPECT_LT(Offset(ghost).y, -10);
}

TEST_F(BodyTest, ASecondOneIsRefused) {
    auto thing = Thing({0, 1, 0});
    EXPECT_THROW(thing->object.AddComponent<Body>(), Error);
    EXPECT_EQ(thing->object.GetComponents<Body>().size(), 1u);
}
