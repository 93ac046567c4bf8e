/*
 * Times a step of eleven walkers on a ground made of triangles, once among 500 standing colliders
 * and once without them. Both sides run the same engine code in Walk and differ only in that
 * number, so the ratio tells what the standing things add to a step.
 */
#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"

static const Ratio CROWDED("A step of 11 walkers among 500 standing colliders", "WalkInLevel",
                           "WalkOnBareGround", 1.5);

static std::shared_ptr<Mesh> LevelGround() {  // 13,122 triangles
    // 82 points to a side make 81 x 81 squares of two triangles each.
    constexpr uint32_t SIDE = 82;
    auto mesh = std::make_shared<Mesh>();
    for (uint32_t i = 0; i < SIDE * SIDE; i++) {
        mesh->vertices.push_back({float(i % SIDE) * 5, 0, float(i / SIDE) * 5});
        // Points in the first column or the first row have no square behind them.
        if (i % SIDE == 0 || i < SIDE) continue;
        // The numbers count back from point i to the corners of its square. Point 83 gives the
        // triangles 83, 82, 1 and 82, 0, 1.
        for (uint32_t back : {0u, 1u, SIDE, 1u, SIDE + 1, SIDE}) mesh->triangles.push_back(i - back);
    }
    return mesh;
}

// The hero and ten creatures go round and round, each with a wide trigger that somebody listens to.
static void Walk(benchmark::State& state, int standing) {
    constexpr float GAME_STEP = 0.033f;
    Loop loop;
    // The same length as the loop's step below, so that the two keep pace.
    Time::SetPhysicsStep(GAME_STEP);
    Physics::SetGravity({0, -50, 0});
    SceneObject::Create()->AddComponent<MeshCollider>()->SetMesh(LevelGround());
    for (int i = 0; i < standing; i++) {
        auto thing = SceneObject::Create()->AddComponent<BoxCollider>();
        // Rows of 25, so that thing 26 stands at x = 24 and z = 28. All 500 fit on the ground,
        // which reaches from 0 to 405 both ways.
        thing->transform.SetPosition({float(i % 25) * 16 + 8, 1, float(i / 25) * 20 + 8});
        thing->SetSize({2, 4, 2});
        // Every third one is a trigger, which makes 167 of the 500.
        thing->SetTrigger(i % 3 == 0);
        if (thing->IsTrigger()) thing->object.AddComponent<ContactStreams>();
    }
    std::vector<Ref<Body>> walkers;
    for (int i = 0; i < 11; i++) {
        auto capsule = SceneObject::Create()->AddComponent<CapsuleCollider>();
        capsule->transform.SetPosition({float(i) * 32 + 32, 3.8f, 200});
        capsule->SetRadius(1.8f);
        capsule->SetHeight(7.6f);
        auto sight = capsule->object.AddComponent<SphereCollider>();
        sight->SetRadius(15);
        sight->SetTrigger(true);
        capsule->object.AddComponent<ContactStreams>();
        walkers.push_back(capsule->object.AddComponent<Body>());
        walkers.back()->FreezeRotation(Axes::All);
    }
    for (auto _ : state) {
        // At a speed of 22 and 2 radians a second, the walkers go in circles with a radius of 11.
        // Their vertical speed is passed on as it is, so that gravity keeps its effect.
        float angle = Time::Now() * 2;
        for (auto& walker : walkers)
            walker->SetVelocity({std::cos(angle) * 22, walker->Velocity().y, std::sin(angle) * 22});
        loop.Step(GAME_STEP);
    }
}

static void WalkInLevel(benchmark::State& state) { Walk(state, 500); }
static void WalkOnBareGround(benchmark::State& state) { Walk(state, 0); }
BENCHMARK(WalkInLevel)->Unit(benchmark::kMicrosecond);
BENCHMARK(WalkOnBareGround)->Unit(benchmark::kMicrosecond);
