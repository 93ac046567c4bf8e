#include <map>

#include "bench/QuickestTimes.h"
#include "bench/Ratio.h"
#include "engine/core/Scene.h"
#include "engine/render/Stage.h"
#include "game/pencils/Terminal.h"
#include "game/pencils/WireDrawing.h"
#include "game/pencils/Wireable.h"
#include "game/progress/LevelStateManager.h"
#include "tests/support/DrawingGround.h"

static const Ratio STROKE("Completing a stroke of 1,000 points, against one of 100", "CompleteLongStroke",
                          "CompleteShortStroke", 12);
static const Ratio POWER("Power through 200 wires, against 20", "PowerThroughManyWires",
                         "PowerThroughFewWires", 12);
static const Ratio EFFECTS("A frame with ten pencil effects, outside the driver", "FrameWithEffects",
                           "FrameWithoutEffects", 3);

static std::shared_ptr<Template> ParticlesOf(DrawingType pencil) {
    return Resources::Load<Template>("Pencils/" + ToText(pencil));
}

// Most of a turn, or six of them, with each pencil that looks at its shape.
static void CompleteStroke(benchmark::State& state, int points) {
    Loop loop;
    DrawingGround level;
    for (auto _ : state)
        for (auto pencil : {DrawingType::Fire, DrawingType::Egg, DrawingType::Lodestone, DrawingType::Wire}) {
            state.PauseTiming();
            level.manager->CancelCurrentDrawing();
            auto drawing = level.Draw(pencil, level.Round({0, 5}, 10, 0.006f * float(points), points));
            drawing->effectParticlesObject = ParticlesOf(pencil);
            state.ResumeTiming();
            drawing->Complete();
        }
}
static void CompleteShortStroke(benchmark::State& state) { CompleteStroke(state, 100); }
BENCHMARK(CompleteShortStroke)->Iterations(50)->Unit(benchmark::kMicrosecond);
static void CompleteLongStroke(benchmark::State& state) { CompleteStroke(state, 1000); }
BENCHMARK(CompleteLongStroke)->Iterations(50)->Unit(benchmark::kMicrosecond);

// A chain of posts is wired from its source on, and then its first wire is cut.
static void PowerThroughWires(benchmark::State& state, int count) {
    Loop loop;
    DrawingGround level;
    LevelStateManager::Enabled = false;
    std::vector<Ref<Terminal>> posts;
    for (int i = 0; i <= count; i++)
        posts.push_back(level.Put(i == 0 ? "Things/PowerSource" : "Things/Terminal", {20.0f * i, 300})
                            ->GetComponent<Terminal>());
    static std::map<int, QuickestTimes> times;
    for (size_t round = 0; auto _ : state) {
        std::vector<Ref<WireDrawing>> wires;
        for (int i = 0; i < count; i++) {
            Ref<WireDrawing> wire = static_cast<WireDrawing*>(WorldDrawing::Create(DrawingType::Wire).Get());
            wire->connectedTerminals = {posts[i], posts[i + 1]};
            wires.push_back(wire);
            level.manager->wires.push_back(wire);
        }
        level.Pass(0.02f);
        // That frame leaves 20 posts in the processor's cache and pushes 200 out: both shall start alike.
        for (int i = 1; i <= count; i++)
            for (bool on : {true, false}) posts[i]->wireable->powered = on;
        bool reached = false;
        times[count].Take(state, round++, [&] {
            for (auto& wire : wires) wire->CarryPower();
            reached = posts.back()->powered;
            wires[0]->DestroyDrawingObject();
        });
        if (!reached || posts.back()->powered) state.SkipWithError("the power did not run through");
    }
    LevelStateManager::Enabled = true;
}
static void PowerThroughFewWires(benchmark::State& state) { PowerThroughWires(state, 20); }
BENCHMARK(PowerThroughFewWires)
    ->Iterations(50)
    ->Repetitions(40)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
static void PowerThroughManyWires(benchmark::State& state) { PowerThroughWires(state, 200); }
BENCHMARK(PowerThroughManyWires)
    ->Iterations(50)
    ->Repetitions(40)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

// In the meadow; cameras only record, and nobody asks the driver to paint.
static void FrameWith(benchmark::State& state, int effects) {
    using enum DrawingType;
    Loop loop;
    Scenes::Load("Meadow");
    Camera::Main()->object.DestroyNow();
    DrawingGround level(Find::ByName("Hero")->transform.Position());
    const DrawingType PENCILS[] = {Fire, Ice, Leaf, Lodestone, Egg, Rain, Wind, Bubble, Fire, Wire};
    auto place = [](int i) { return Vector2{i % 5 * 14 - 28.0f, i / 5 * 22 - 5.0f}; };
    level.Put("Things/Bucket", place(5));
    level.Put("Things/PowerSource", place(9) + Vector2{-5, 0});
    level.Put("Things/Terminal", place(9) + Vector2{5, 0});
    LevelStateManager::Enabled = false;
    for (int i = 0; i < effects; i++) {
        auto drawing = level.Draw(PENCILS[i], level.Round(place(i), 4));
        drawing->effectParticlesObject = ParticlesOf(drawing->drawingType);
        drawing->effectTime = 1000;
        level.Done();
    }
    LevelStateManager::Enabled = true;
    level.Pass(0.5f);
    if (Find::All<WorldDrawing>().size() != size_t(effects)) state.SkipWithError("not all effects are alive");
    for (auto _ : state) {
        loop.Step(1 / 60.0f);
        Stage::Get().DrawScreen();
    }
}
static void FrameWithoutEffects(benchmark::State& state) { FrameWith(state, 0); }
BENCHMARK(FrameWithoutEffects)->Iterations(100)->Unit(benchmark::kMicrosecond);
static void FrameWithEffects(benchmark::State& state) { FrameWith(state, 10); }
BENCHMARK(FrameWithEffects)->Iterations(100)->Unit(benchmark::kMicrosecond);
