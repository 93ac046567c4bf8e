/*
 * Times a frame with 100 creatures and one with 10, for CROWD to compare. FrameWithCreatures loads
 * the playground, sets the creatures out on a grid, gives every second one a circling bait and
 * lets 60 frames go by before it measures. After the measured frames each chaser must still be in
 * its Alert state, or the run is reported as an error, since creatures at rest would make the
 * frame look cheap.
 */
#include <map>

#include "bench/QuickestTimes.h"
#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "engine/terrain/Terrain.h"
#include "game/creatures/Creature.h"

static const Ratio CROWD("A frame with 100 creatures, half of them chasing, against one with 10",
                         "FrameWithHundredCreatures", "FrameWithTenCreatures", 12);

static constexpr char CROWD_GROUND[] =
    R"({ "objects": [{ "Terrain": { "map": "Levels/Playground", "theme": "Themes/Meadow" } }] })";

// In the playground's paddock. Every other one is after a bait of its own, which circles too fast for it: so
// it looks for a new path again and again.
static void FrameWithCreatures(benchmark::State& state, int count) {
    constexpr float APART = 19, BAIT_CIRCLE = 8;
    Loop loop;
    Time::SetPhysicsStep(0.033f);
    Physics::SetGravity({0, -50, 0});
    Scenes::Define("Crowd", [] { SceneFile::Build(*Json::Parse(CROWD_GROUND), "Crowd"); });
    Scenes::Load("Crowd");
    while (!Terrain::Active()) loop.Step(0.02f);
    Vector3 middle = Terrain::Active()->PlacesOf("Ooze").at(0);

    std::vector<Ref<Creature>> chasers;
    for (int i = 0; i < count; i++) {
        // Ten to a row, 19 apart, with the grid of 100 centred on the middle. Creature 23 is in
        // column 3 of row 2: (-1.5, 0, -2.5) * 19 = (-28.5, 0, -47.5), before the turn by 50
        // degrees.
        Vector3 place =
            middle + Quaternion::Euler(0, 50, 0) * Vector3(i % 10 - 4.5f, 0, i / 10 - 4.5f) * APART;
        // Goats and oozes change in pairs, while chasers are the even numbers, so both kinds are
        // among the chasers: 0 is a goat, 2 an ooze.
        auto kind =
            Resources::Load<Template>(i % 4 < 2 ? "Creatures/Goat/Creature" : "Creatures/Ooze/Creature");
        auto creature = kind->Instantiate(place)->GetComponent<Creature>();
        if (i % 2) continue;
        auto bait = SceneObject::Create("Bait");
        bait->tag = "Egg";
        // Captured by value, as the action still runs when place and bait of this round of the
        // loop are gone.
        NowAndEveryFrame().Subscribe(bait, [=] {
            bait->transform.SetPosition(place + Quaternion::Euler(0, 200 * Time::Now(), 0) * Vector3::Right *
                                                    BAIT_CIRCLE);
        });
        creature->attackRange = 2;
        creature->AddObjectInRadius(bait);
        chasers.push_back(creature);
    }
    for (int frame = 0; frame < 60; frame++) loop.Step(1 / 60.0f);
    // Static, because each repetition calls the function anew and is to add to the same times. The
    // key keeps the two crowds apart.
    static std::map<int, QuickestTimes> times;
    for (size_t frame = 0; auto _ : state) times[count].Take(state, frame++, [&] { loop.Step(1 / 60.0f); });
    for (auto& chaser : chasers)
        if (chaser->behaviorState.Get() != Creature::BehaviorState::Alert)
            state.SkipWithError("one has given up");
}

static void FrameWithTenCreatures(benchmark::State& state) { FrameWithCreatures(state, 10); }
static void FrameWithHundredCreatures(benchmark::State& state) { FrameWithCreatures(state, 100); }
BENCHMARK(FrameWithTenCreatures)
    ->Iterations(600)
    ->Repetitions(15)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameWithHundredCreatures)
    ->Iterations(600)
    ->Repetitions(15)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
