/*
 * Checks what the physics reports to the rest of the engine: contact callbacks, ray hits, and how
 * colliders follow changes to their objects. Make builds a named object with a collider, Kinematic
 * gives it a body that is moved by hand, and a Feeler writes each contact as a line of text into
 * one shared log. A test changes something, steps, and compares the log through Felt, which also
 * empties it, so each comparison covers just the events since the last one.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "engine/render/Mesh.h"
#include "tests/support/World.h"

using Lines = std::vector<std::string>;

// The log is static, so all feelers of a test write into it in the order they are called; the
// fixture clears it before each test.
struct Feeler : Component {
    static inline Lines felt;
    void Feel(const std::string& what, Collider& other) {
        felt.push_back(object.name + what + other.object.name);
    }

    void OnTriggerEnter(Collider& other) override { Feel(" enters ", other); }
    void OnTriggerExit(Collider& other) override { Feel(" leaves ", other); }
    void OnCollisionEnter(const Collision& contact) override { Feel(" hits ", contact.other); }
    void OnCollisionExit(const Collision& contact) override { Feel(" parts from ", contact.other); }
};

struct PhysicsTest : World {
    PhysicsTest() { Feeler::felt.clear(); }

    template <class T = BoxCollider>
    Ref<T> Make(const std::string& name, Vector3 position, bool trigger = false) {
        auto object = SceneObject::Create(name);
        object->transform.SetPosition(position);
        auto collider = object->AddComponent<T>();
        collider->SetTrigger(trigger);
        return collider;
    }
    Ref<Body> Kinematic(const Ref<Collider>& collider) {
        auto body = collider->object.AddComponent<Body>();
        body->SetKinematic(true);
        return body;
    }
    Lines Felt() { return std::exchange(Feeler::felt, {}); }
};

TEST_F(PhysicsTest, ThingsFallLieAndWakeWhenTheGroundGoes) {
    auto ground = Make("ground", {0, -0.5f, 0});
    ground->object.transform.SetLocalScale({20, 1, 20});
    auto box = Make("box", {0, 3, 0});
    auto body = box->object.AddComponent<Body>();
    box->object.AddComponent<Feeler>();
    Step();
    // One Step holds exactly one physics step here, so the speed is that of a single pull of
    // gravity.
    EXPECT_NEAR(body->Velocity().y, -9.81f * Time::PhysicsStep(), 0.01f);
    Run(8);
    EXPECT_NEAR(box->transform.Position().y, 0.5f, 0.03f);
    EXPECT_EQ(Felt(), (Lines{"box hits ground"}));
    // The box has long been lying still and must wake without being touched. In 0.5 s it falls
    // about 1.2 units, from 0.5 to below -0.5. A destroyed collider sends no parting call.
    ground->object.Destroy();
    Run(0.5f);
    EXPECT_LT(box->transform.Position().y, -0.5f);
    EXPECT_EQ(Felt(), Lines{});

    body->SetGravity(false);
    body->SetVelocity({});
    box->transform.SetPosition({0, 0, 0});
    body->SetMass(2);
    // An impulse is divided by the mass: 4 / 2 = 2 units a second, hence x = 2 after one second.
    body->AddImpulse({4, 0, 0});
    Run(1);
    EXPECT_NEAR(body->Position().x, 2, 0.01f);
    EXPECT_NEAR(body->Position().y, 0, 0.01f);
    body->SetKinematic(true);
    body->SetKinematic(false);
    EXPECT_EQ(body->Velocity(), Vector3::Zero) << "whoever was held still starts from rest";
    body->SetVelocity({1, 0, 0});
    // With time standing still the speed of 1 has no effect and x stays at 2.
    Time::SetScale(0);
    Run(1);
    EXPECT_NEAR(body->Position().x, 2, 0.01f);
}

// The three lowest bits of a corner's number choose its side on x, y and z: corner 5 is binary
// 101, so it lies at +x, -y, +z. The triangles come in pairs, one pair for each side of the block,
// all wound the same way round as seen from outside.
static std::shared_ptr<Mesh> Block(Vector3 half) {
    auto mesh = std::make_shared<Mesh>();
    for (int i = 0; i < 8; i++)
        mesh->vertices.push_back(Vector3{i & 1 ? 1.0f : -1, i & 2 ? 1.0f : -1, i & 4 ? 1.0f : -1} * half);
    mesh->triangles = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                       2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    return mesh;
}

TEST_F(PhysicsTest, EveryShapeComesToRestOnEveryGround) {
    Make("ground", {0, -0.5f, 0})->SetSize({40, 1, 10});
    Make<MeshCollider>("terrain", {0, -0.5f, 40})->SetMesh(Block({20, 0.5f, 5}));
    std::vector<Ref<Body>> bodies;
    // Both grounds have their top at y = 0, one a box and the other a mesh, and each shape reaches
    // 0.5 below its centre, so one height fits all eight bodies.
    for (float z : {0.0f, 40.0f}) {
        Ref<Collider> shapes[] = {Make("box", {-9, 2, z}), Make<SphereCollider>("ball", {-3, 2, z}),
                                  Make<CapsuleCollider>("hero", {3, 2, z}),
                                  Make<MeshCollider>("drawing", {9, 2, z})};
        shapes[3]->object.GetComponent<MeshCollider>()->SetMesh(Block({0.5f, 0.5f, 0.5f}));
        for (auto& shape : shapes) bodies.push_back(shape->object.AddComponent<Body>());
        // The last body pushed is the one with the mesh shape.
        bodies.back()->FreezeRotation(Axes::All);
    }
    Run(4);
    for (auto& body : bodies) {
        EXPECT_NEAR(body->transform.Position().y, 0.5f, 0.05f) << body->object.name;
        EXPECT_NEAR(body->Velocity().Length(), 0, 0.05f) << body->object.name;
    }
}

TEST_F(PhysicsTest, AMeshTriggerIsAVolumeAndAConvexOneItsHull) {
    auto twoRooms = Block({2, 2, 2}), second = Block({2, 2, 2});
    for (Vector3 vertex : second->vertices) twoRooms->vertices.push_back(vertex + Vector3{10, 0, 0});
    // The second block's corners follow the 8 of the first, so its indices move up by 8.
    for (uint32_t corner : second->triangles) twoRooms->triangles.push_back(corner + 8);
    auto zone = Make<MeshCollider>("zone", {0, 0, 0}, true);
    zone->SetMesh(twoRooms);
    zone->object.AddComponent<Feeler>();
    auto ball = Make<SphereCollider>("ball", {-5, 0, 0});
    Kinematic(ball);
    auto walk = [&] {
        // The rooms span -2 to 2 and 8 to 12. The ball, 0.5 in radius, is for some steps wholly
        // inside a room without touching its surface, and that must not count as leaving. The hull
        // also fills the gap between the rooms, so only one visit remains.
        for (float x = -5; x < 15; x += 0.25f) {
            ball->transform.SetPosition({x, 0, 0});
            Step();
        }
        return Felt();
    };
    EXPECT_EQ(walk(),
              (Lines{"zone enters ball", "zone leaves ball", "zone enters ball", "zone leaves ball"}));
    zone->SetConvex(true);
    EXPECT_EQ(walk(), (Lines{"zone enters ball", "zone leaves ball"}));
}

TEST_F(PhysicsTest, AMirroredMeshColliderIsMirrored) {
    auto mesh = Block({1, 1, 1});
    for (Vector3& vertex : mesh->vertices) vertex.x += 3;
    auto wing = Make<MeshCollider>("wing", {0, 0, 0});
    wing->SetMesh(mesh);
    // The block spans x from 2 to 4, and the scale of -2 takes it to -8 to -4. If the sign were
    // lost it would lie at 4 to 8, and the ray at x = 6 would hit.
    wing->transform.SetLocalScale({-2, 1, 1});
    for (bool convex : {false, true}) {
        wing->SetConvex(convex);
        EXPECT_FALSE(Physics::Raycast({{6, 5, 0}, Vector3::Down}));
        auto hit = Physics::Raycast({{-6, 5, 0}, Vector3::Down});
        ASSERT_TRUE(hit);
        EXPECT_NEAR(hit->point.y, 1, 0.03f);
        EXPECT_NEAR(hit->normal.y, 1, 0.01f);
    }
}

TEST_F(PhysicsTest, AVolumeThatIsLiveForAStepOffAndOnAgainEntersTwice) {
    Make("bush", {0, 0, 0}, true)->object.AddComponent<Feeler>();
    auto volume = Make("fire", {50, 0, 0}, true);
    Kinematic(volume);
    volume->SetSize({12, 2, 0});  // of a straight stroke
    // The flat box is 12 long and has no depth; turned by 50 degrees it passes about 0.25 from the
    // middle of the bush.
    volume->transform.SetPlace({2, 0, -2}, Quaternion::Euler(0, 50, 0));
    Step();
    // Off and on again between two steps begins a new contact, and no leaving is told for the old
    // one.
    volume->SetEnabled(false);
    volume->SetEnabled(true);
    Step(3);
    EXPECT_EQ(Felt(), (Lines{"bush enters fire", "bush enters fire"}));
}

TEST_F(PhysicsTest, AVolumeThatIsScaledToNothingFeelsNobody) {
    auto gale = Make("gale", {0, 0, 0}, true);
    gale->object.AddComponent<Feeler>();
    Kinematic(Make("moth", {0.2f, 0, 0}));
    // The same volume goes from nothing to full size and back, so shrinking to zero has to end a
    // contact that was open.
    for (auto& [size, felt] : {std::pair(0, Lines{}), {1, {"gale enters moth"}}, {0, {"gale leaves moth"}}}) {
        gale->transform.SetLocalScale(Vector3::One * size);
        Step(2);
        EXPECT_EQ(Felt(), felt);
    }
}

TEST_F(PhysicsTest, ABodyIsCarriedByItsParentAndStillFalls) {
    auto lift = SceneObject::Create("lift"), rider = SceneObject::Create("rider", lift);
    rider->transform.SetPosition({0, 1, 0});
    auto body = rider->AddComponent<Body>();
    rider->AddComponent<BoxCollider>();
    body->SetGravity(false);
    Step();
    // Moving the parent has to take the body along, in the transform as well as for rays.
    lift->transform.SetPosition({0, 5, 0});
    Step(2);
    EXPECT_NEAR(rider->transform.Position().y, 6, 0.001f);
    EXPECT_EQ(Physics::Raycast({{0, 6, -5}, {0, 0, 1}})->object, rider);
    body->SetVelocity({0, -1, 0});
    Run(1);
    EXPECT_NEAR(body->Position().y, 5, 0.001f);
    // The box now spans 4.5 to 5.5, below the ray at 6.
    EXPECT_FALSE(Physics::Raycast({{0, 6, -5}, {0, 0, 1}}));
}

TEST_F(PhysicsTest, ContactsAreToldOncePerPairWhateverHappensToTheColliders) {
    auto zone = Make("zone", {0, 0, 0}, true), hero = Make("hero", {5, 0, 0});
    auto feeler = zone->object.AddComponent<Feeler>();
    // A disabled feeler is still told of contacts, as the lines below expect.
    feeler->SetEnabled(false);
    Kinematic(hero);
    Step(2);
    EXPECT_EQ(Felt(), Lines{});
    hero->transform.SetPosition({0.5f, 0, 0});
    Step(3);
    EXPECT_EQ(Felt(), (Lines{"zone enters hero"}));

    hero->SetEnabled(false);
    hero->SetEnabled(true);
    Step();
    EXPECT_EQ(Felt(), (Lines{"zone enters hero"}));

    // Changing between trigger and solid while the two overlap keeps the pair, so neither an end
    // nor a beginning is told. When they do separate, the kind at that moment decides which call
    // comes.
    zone->SetTrigger(false);
    Step();
    zone->SetTrigger(true);
    Step();
    EXPECT_EQ(Felt(), Lines{});
    zone->SetTrigger(false);
    hero->transform.SetPosition({5, 0, 0});
    Step();
    EXPECT_EQ(Felt(), (Lines{"zone parts from hero"}));

    zone->SetTrigger(true);
    hero->transform.SetPosition({0, 0, 0});
    Step();
    // Destroying the hero ends the contact silently, so the log holds just the entry.
    hero->object.Destroy();
    Step(2);
    EXPECT_EQ(Felt(), (Lines{"zone enters hero"}));
}

TEST_F(PhysicsTest, TheBodysObjectFeelsTheCollidersBelowIt) {
    auto cart = SceneObject::Create("cart");
    auto wheel = Make("wheel", {1, 0, 0});
    wheel->object.SetParent(cart);
    cart->AddComponent<Body>()->SetKinematic(true);
    cart->AddComponent<Feeler>();
    wheel->object.AddComponent<Feeler>();
    auto stone = Make("stone", {1, 10, 0});
    Make("other", {0, 10, 0}, true);
    // This puts the wheel right onto the stone. The wheel and the other box share only the plane x
    // = 0.5, and that counts as touching. The wheel hears of each contact first, then the cart
    // that carries the body.
    cart->transform.SetPosition({0, 10, 0});
    int streamed = 0;
    // The stone's stream names the collider it met, the wheel, and not the cart above it.
    stone->object.AddComponent<ContactStreams>()->CollisionEntered().Subscribe(
        [&](auto& hit) { streamed += hit == wheel; });
    Step();
    EXPECT_EQ(Felt(),
              (Lines{"wheel hits stone", "cart hits stone", "wheel enters other", "cart enters other"}));
    EXPECT_EQ(streamed, 1);

    // Forbidding two layers ends contacts that are open, and the order in which the layers are
    // named does not matter.
    Physics::SetLayersTouch(4, 0, false);
    stone->object.layer = 4;
    Step();
    EXPECT_EQ(Felt(), (Lines{"wheel parts from stone", "cart parts from stone"}));
    EXPECT_FALSE(Physics::DoLayersTouch(0, 4));
}

TEST_F(PhysicsTest, RaysSeeWhatIsThereNow) {
    Time::SetScale(0);
    auto ball = Make<SphereCollider>("ball", {0, 0, 5}, true);
    auto wall = Make("wall", {0, 0, 9});
    wall->object.layer = 3;
    // The direction is 2 long on purpose: distances are in units of the world, so the front of the
    // ball is at 5 - 0.5 = 4.5 and not at half of that.
    Ray ray{{0, 0, 0}, {0, 0, 2}};
    auto names = [&](uint32_t layers = Physics::ALL_LAYERS) {
        Lines found;
        for (auto& hit : Physics::RaycastAll(ray, 100, layers)) found.push_back(hit.object->name);
        return found;
    };
    EXPECT_EQ(names(), (Lines{"ball", "wall"}));
    EXPECT_EQ(names(1 << 3), (Lines{"wall"}));
    auto hit = Physics::Raycast(ray);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->distance, 4.5f, 0.01f);
    EXPECT_NEAR(hit->normal.z, -1, 0.01f);
    EXPECT_FALSE(Physics::Raycast(ray, 4));

    ball->transform.SetPosition({0, 3, 5});
    EXPECT_EQ(names(), (Lines{"wall"}));
    // A sphere takes its largest scale: the radius becomes 4, which reaches from y = 3 down past
    // the ray at 0.
    ball->transform.SetLocalScale({8, 1, 1});
    EXPECT_EQ(names(), (Lines{"ball", "wall"}));
    ball->transform.SetLocalScale({1, 1, 1});
    ball->SetCenter({0, -3, 0});
    EXPECT_EQ(names(), (Lines{"ball", "wall"}));
    wall->SetEnabled(false);
    ball->object.SetActive(false);
    EXPECT_EQ(names(), Lines{});
    ball->object.SetActive(true);
    // The wall is still disabled, so the ball around the ray's new origin is all that could be
    // found.
    Step();
    ray.origin = {0, 0, 5};
    EXPECT_EQ(names(), Lines{}) << "a ray does not see what it starts in";
}

TEST_F(PhysicsTest, ARayOnAMeshGivesItsTextureCoordinate) {
    auto page = Make<MeshCollider>("page", {3, 0, 0});
    auto mesh = std::make_shared<Mesh>();
    mesh->vertices = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}};
    mesh->uvs = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    mesh->triangles = {0, 2, 1, 0, 3, 2};
    page->SetMesh(mesh);
    page->transform.SetLocalScale({2, 1, 1});
    page->transform.SetRotation(Quaternion::Euler(0, 90, 0));
    // The page is 4 wide after scaling and stretches towards negative z once turned. A hit at z =
    // -3 is 3/4 along it and y = 0.5 is 1/4 up, hence (0.75, 0.25), from either side.
    for (float side : {-5.0f, 5.0f}) {
        auto hit = Physics::Raycast({{3 + side, 0.5f, -3}, {-side, 0, 0}});
        ASSERT_TRUE(hit);
        EXPECT_EQ(hit->uv, (Vector2{0.75f, 0.25f}));
        EXPECT_NEAR(hit->distance, 5, 0.01f);
    }
    EXPECT_EQ(page->GetBounds().Size().y, 2);
    // The collider keeps the shape it was given, but texture coordinates are looked up in the mesh
    // and are gone with it.
    mesh->Clear();
    auto hit = Physics::Raycast({{0, 0.5f, -3}, {1, 0, 0}});
    ASSERT_TRUE(hit) << "the shape stays until the mesh is set again";
    EXPECT_EQ(hit->uv, Vector2::Zero);
    page->SetMesh(nullptr);
    EXPECT_FALSE(Physics::Raycast({{0, 0.5f, -3}, {1, 0, 0}}));
}
