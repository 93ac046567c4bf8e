/*
 * Makes particle systems from JSON and checks their particles by number, place and colour. Each
 * expected value follows from rate, lifetime, speed and the time that was run. Most tests read
 * Particles directly after running the loop or calling Emit; the last one draws a single particle
 * on a canvas and looks at pixels of a screenshot.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "tests/support/Screen.h"

struct ParticleSystemTest : Screen {
    // Goes through the scene file reader and a template, so the fields are read as they would be
    // from a file; a parent makes the system its child.
    static Ref<ParticleSystem> From(const std::string& fields, Ref<SceneObject> parent = {}) {
        Template made(SceneFile::Read(*Json::Parse(R"({"ParticleSystem": {)" + fields + "}}"), "test"));
        return made.Instantiate(parent)->GetComponent<ParticleSystem>();
    }
    static int Count(const Ref<ParticleSystem>& system) { return int(system->Particles().size()); }
};

TEST_F(ParticleSystemTest, EmitsAtItsRateUntilItIsStoppedAndThoseInTheAirLiveOn) {
    auto fire = From(R"("rate": 30, "lifetime": 2)");
    auto smoke = From(R"("rate": 10, "lifetime": 2, "playsByItself": false)", &fire->object);
    Run(1);
    EXPECT_NEAR(Count(fire), 30, 1);
    EXPECT_EQ(Count(smoke), 0);
    // Play reaches the child too, which did not start by itself.
    fire->Play();
    Run(2);
    // Particles live 2 seconds, so the numbers settle at twice the rate: 60 and 20.
    EXPECT_NEAR(Count(fire), 60, 1);
    EXPECT_NEAR(Count(smoke), 20, 1);
    fire->Stop();
    Run(1);
    // Only those born in the last second before Stop are still alive, which is half of them.
    EXPECT_NEAR(Count(fire), 30, 1);
    EXPECT_NEAR(Count(smoke), 10, 1);
    fire->Clear();
    EXPECT_EQ(Count(fire) + Count(smoke), 0);

    fire->maxParticles = 12;
    fire->Emit(50);
    EXPECT_EQ(Count(fire), 12);
    // Switching the object off drops the 12 particles; with a lifetime of 2 they would otherwise
    // still be there after the second below. Emission is off, so none follow, yet the system
    // counts as playing.
    fire->object.SetActive(false);
    fire->object.SetActive(true);
    fire->SetEmitting(false);
    Run(1);
    EXPECT_EQ(Count(fire), 0);
    EXPECT_TRUE(fire->IsPlaying());
}

TEST_F(ParticleSystemTest, BurstsComeOnceARoundOnItsOwnClock) {
    std::string bursts =
        R"("lifetime": 99, "delay": 0.2, "bursts": [{"count": 10}, {"time": 0.5, "count": 1}])";
    auto once = From(bursts + R"(, "loops": false)"), again = From(bursts);
    auto reward = From(bursts + R"(, "realTime": true)");
    Run(0.1f);
    EXPECT_EQ(Count(once), 0);
    // 2.3 seconds less the delay make 2.1. A round lasts 1 second and gives 10 and then 1, so two
    // rounds and the start of a third make 11 + 11 + 10 = 32.
    Run(2.2f);
    EXPECT_EQ(Count(once), 11);
    EXPECT_FALSE(once->IsPlaying());
    EXPECT_EQ(Count(again), 32);

    Time::SetScale(0);
    // Scaled time stands still, but the system on real time reaches 3.1 seconds: 33 + 10 = 43.
    Run(1);
    EXPECT_EQ(Count(again), 32);
    EXPECT_EQ(Count(reward), 43);
    // Advance moves the clock by hand even in the pause, to 4.1 seconds: 44 + 10 = 54.
    again->Advance(2);
    EXPECT_EQ(Count(again), 54);
}

TEST_F(ParticleSystemTest, ParticlesFlyFallAndAreBlownWhateverTheParentsScale) {
    auto hero = SceneObject::Create("hero");
    // Mirrored and enlarged, which must neither turn nor stretch the flight.
    hero->transform.SetLocalScale({-3, 3, 3});
    std::string flight = R"("lifetime": 5, "speed": 10, "gravity": 4, "velocity": [0, 0, 3])";
    auto dust = From(flight, hero), halo = From(flight + R"(, "space": "Local")", hero);
    for (auto& system : {dust, halo}) {
        system->transform.SetLocalRotation(Quaternion::Euler(0, 0, -90));
        system->Emit(1);
    }
    hero->transform.SetPosition({100, 0, 0});
    Run(1);
    // The rotation turns up into +x, so speed 10 gives x = 10 after a second, gravity 4 gives half
    // of 4 downwards, and the velocity gives z = 3. Dust was left behind in the world when hero
    // moved; halo, in local space, was carried along by 100.
    EXPECT_NEAR(Distance(dust->GetBounds().center, {10, -2, 3}), 0, 0.01f);
    EXPECT_NEAR(Distance(halo->GetBounds().center, {110, -2, 3}), 0, 0.01f);
}

TEST_F(ParticleSystemTest, ATrailHasNoGapsHoweverFastThePencil) {
    auto trail = From(R"("ratePerUnit": 2)");
    // Lets the system take note of where it starts, so that the jump counts as a way travelled.
    Step();
    trail->transform.SetPosition({10, 0, 0});
    Step();
    ASSERT_EQ(Count(trail), 20);
    // Two for each unit over 10 units make 20, spread along the way at 0.5, 1 and so on up to 10,
    // not heaped at its end.
    for (int i = 0; i < 20; i++) EXPECT_NEAR(trail->Particles()[i].position.x, float(i + 1) / 2, 0.01f);
}

TEST_F(ParticleSystemTest, EachShapeGivesItsPlaces) {
    auto fan = std::make_shared<Mesh>();  // a square around its middle, the first corner twice
    // The first and the last rim corner share a place but not an index, so the edge between them
    // and the middle seems to belong to one triangle only. MeshEdges must still take it for an
    // inner edge and give places on the outline alone.
    fan->vertices = {{0, 0}, {-1, -1}, {-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    fan->triangles = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5};
    using enum EmissionShape::Kind;
    auto any = [](Vector3, Vector3) { return true; };
    struct Case {
        EmissionShape::Kind kind;
        Vector3 extents;
        std::function<bool(Vector3 place, Vector3 heading)> fits;
    };
    const Case cases[] = {
        {Point, {0, 0, 0}, [](Vector3, Vector3 heading) { return Angle(heading, Vector3::Up) < 30.1f; }},
        {Sphere,
         {2, 2, 2},
         [](Vector3 at, Vector3 heading) { return at.Length() <= 2.001f && Angle(at, heading) < 1; }},
        {Circle,
         {2, 0, 2},
         [](Vector3 at, Vector3 heading) { return at.Length() <= 2.001f && Angle(at, heading) < 1; }},
        {Cone,
         {2, 0, 2},
         [](Vector3 at, Vector3 heading) {
             // The heading leans out with the distance from the middle: 30 degrees at the radius
             // of 2, so 15 for each unit.
             return std::abs(Angle(heading, Vector3::Up) - at.Length() * 15) < 0.2f;
         }},
        {Box, {1, 1, 1}, any},
        {Edge, {2, 0, 0}, any},
        {MeshVertices, {2, 2, 0}, [](Vector3 at, Vector3) { return std::abs(at.x) == std::abs(at.y); }},
        {MeshEdges,
         {2, 2, 0},
         [](Vector3 at, Vector3) { return std::abs(at.x) == 2 || std::abs(at.y) == 2; }},
        {MeshSurface, {2, 2, 0}, any}};
    for (auto& one : cases) {
        SCOPED_TRACE(ToText(one.kind));
        auto system =
            From(R"("speed": 1, "maxParticles": 4000, "shape": {"scale": [2, 2, 2], "spread": 30})");
        system->shape.kind = one.kind;
        system->shape.mesh = fan;
        // So many particles nearly fill the shape, and their bounds can be compared with the
        // expected half sizes.
        system->Emit(4000);
        Bounds filled;
        for (auto& particle : system->Particles()) {
            filled.Encapsulate(particle.position);
            ASSERT_TRUE(one.fits(particle.position, particle.velocity));
        }
        EXPECT_NEAR(Distance(filled.extents, one.extents), 0, 0.3f);
    }
}

TEST_F(ParticleSystemTest, EmbersCoverTheWholeStrokeOfTheirFireAndGoWithItsWind) {
    auto fire = From(R"("shape": {"kind": "MeshEdges"}, "velocity": [0, 0, 2])");
    fire->shape.mesh = std::make_shared<Mesh>();
    // The points crowd at the start: 32 of the 101 lie in the first unit and only 6 in the last.
    // Embers born at points picked evenly would bunch up there, so they have to be spread by
    // length.
    for (int i = 0; i <= 100; i++) fire->shape.mesh->vertices.push_back({float(i * i) / 1000, 0});
    auto embers = From(R"("lifetime": 2)", &fire->object);
    embers->bornOn = fire;
    embers->Emit(30);
    Run(1);
    int inUnit[10] = {};
    for (auto& ember : embers->Particles()) {
        // The stroke ends at exactly 10, which counts to the last unit.
        inUnit[std::clamp(int(ember.position.x), 0, 9)]++;
        // The embers have no velocity of their own, so the 2 after one second comes from the fire.
        EXPECT_NEAR(ember.position.z, 2, 0.01f);
    }
    EXPECT_THAT(inUnit, testing::Each(testing::Gt(0)));
}

TEST_F(ParticleSystemTest, OnACanvasItIsDrawnAmongTheImagesAndChangesOverItsLife) {
    auto panel = Make<Image>("panel", {0, 0, 400, 400});
    panel->color = Color::Black;
    From(R"("bursts": [{"count": 1}], "loops": false, "lifetime": 2, "size": 20, "speed": 50,
                         "sizeOverLife": [1, 3], "colorOverLife": ["#ff0000", "#0000ff"])",
         &panel->object);
    panel->transform.SetLocalScale({2, 2, 2});
    Make<Image>("cover", {210, 0, 100, 400})->color = Color::White;
    // The particle is then halfway through its life: size 20 doubled by its curve and again by the
    // panel makes 80 pixels, the colour lies midway between red and blue, and speed 50 at scale 2
    // has carried it 100 pixels.
    Run(1 + FRAME);

    auto screen = Graphics::Screenshot();  // it is 80 pixels wide now, around 200, 300
    Color32 middle = screen->GetPixel(200, 300);
    EXPECT_NEAR(middle.r, 128, 3);
    EXPECT_NEAR(middle.b, 128, 3);
    // 37 pixels out both ways is still inside the square's half of 40, so its corner is filled; 43
    // to the left is black panel.
    EXPECT_EQ(screen->GetPixel(163, 337), middle);
    EXPECT_EQ(screen->GetPixel(157, 300), Color32(0, 0, 0));
    // The particle reaches to 240, but the cover begins at 210 and was made later, so it hides
    // that part.
    EXPECT_EQ(screen->GetPixel(220, 300), Color32(255, 255, 255));
}
