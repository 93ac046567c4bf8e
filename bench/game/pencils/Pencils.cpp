/*
 * Benchmarks what pencils cost: completing a stroke, following the pointer, painting scribbles,
 * carrying power through wires and keeping effects alive. In each pair both benchmarks call one
 * shared function, with another size or a flag, so they differ in nothing else. Drawings are made
 * on a DrawingGround, and preparing them is kept out of the measured time.
 * LevelStateManager::Enabled belongs to the whole process, so the functions that switch it off
 * have to switch it on again before they return.
 */
#include <GLES3/gl3.h>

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
static const Ratio POWER("Power through a chain of 200 wires, against ten chains of 20",
                         "PowerThroughOneChain", "PowerThroughTenChains", 1.2);
static const Ratio EFFECTS("A frame with ten pencil effects, outside the driver", "FrameWithEffects",
                           "FrameWithoutEffects", 3);

static const Ratio LONG_STROKE("A stroke of 10,000 places, against ten of 1,000", "OneLongStroke",
                               "TenShortStrokes", 1.5);
static const Ratio SCRIBBLES(
    "Ten fire scribbles, against as many with round ends wherever their width changes", "Scribbles",
    "ScribblesOfDots", 0.5);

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
            // Everything up to Complete is preparation. The drawing of the round before is
            // cancelled first, so they do not pile up.
            level.manager->CancelCurrentDrawing();
            // 0.006 of a turn for each point: 100 points make 0.6 turns and 1,000 make 6, so
            // neighbouring points are equally far apart in both.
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

// A quick pointer's places, as many as it gives to each frame of a slow screen.
static void DrawPlaces(benchmark::State& state, int strokes) {
    constexpr int PLACES = 10000, A_FRAME = 33;
    Loop loop;
    DrawingGround level;
    for (auto _ : state) {
        state.PauseTiming();
        level.manager->CancelCurrentDrawing();
        level.manager->StartWorldDrawing(DrawingType::Fire);
        level.Pass(0.04f);
        state.ResumeTiming();
        for (int i = 0; i < PLACES; i++) {
            using enum Input::Happening::Kind;
            // The place within its own stroke. With ten strokes of 1,000 places, i = 2000 is place
            // 0 of the third and presses; i = 2999 is its place 999 and lifts.
            int ofStroke = i % (PLACES / strokes);
            // Depends on i alone, so one stroke and ten follow the same way. It stays within 240
            // to 1040 across and 160 to 560 up.
            Vector2 at{640 + 400 * std::sin(float(i) * 0.0031f), 360 + 200 * std::sin(float(i) * 0.0127f)};
            Input::Feed({.kind = ofStroke == 0 ? TouchDown : TouchMove, .position = at});
            // The last place is given twice, as a move and as the release, so the stroke ends just
            // where it was last moved to.
            if (ofStroke == PLACES / strokes - 1) Input::Feed({.kind = TouchUp, .position = at});
            // The end of a stroke gets a frame of its own, so that its release is dealt with
            // before the next press comes in. That makes 304 frames for one stroke and 313 for
            // ten.
            if (i % A_FRAME == 0 || ofStroke == PLACES / strokes - 1) loop.Step(1 / 30.0f);
        }
    }
    auto& drawing = *level.manager->currentDrawing;
    // Looks at the drawing of the last iteration only, which is enough as each is fed the same
    // places. A pencil that stops early would have had less to do.
    if (drawing.TooManyVerts()) state.SkipWithError("the pencil ran dry");
}
static void TenShortStrokes(benchmark::State& state) { DrawPlaces(state, 10); }
BENCHMARK(TenShortStrokes)->Iterations(3)->Unit(benchmark::kMillisecond);
static void OneLongStroke(benchmark::State& state) { DrawPlaces(state, 1); }
BENCHMARK(OneLongStroke)->Iterations(3)->Unit(benchmark::kMillisecond);

// The picture while they are drawn, painted to its last pixel.
static void PaintScribbles(benchmark::State& state, bool dots) {
    Loop loop;
    DrawingGround level;
    auto camera = level.camera->GetComponent<Camera>();
    // A picture of fixed size, whatever window there is, so the number of pixels to paint stays
    // the same.
    camera->target = std::make_shared<RenderTexture>(1280, 720, RenderTexture::Surface::Plain);
    Ref<WorldDrawing> drawing;
    for (int scribble = 0; scribble < 10; scribble++) {
        DrawingGround::Way way;
        // A zigzag with five peaks: y climbs from -20 at i = 0 to 20 at i = 20 and is down at -18
        // at i = 39. Each scribble is about 4 wide and the next one starts 5 further on, so they
        // stay apart.
        for (int i = 0; i < 200; i++)
            way.push_back(
                {5.0f * float(scribble) - 25 + 0.02f * float(i), 20 - std::abs(float(i % 40) - 20) * 2});
        drawing = level.Draw(DrawingType::Fire, way);
    }
    // The list holds copies of both ends, so adding points to the line while the loop runs does
    // not disturb it.
    if (dots)
        for (auto& line : drawing->lines)
            for (Vector3 end : {line->abstractPoints.front(), line->abstractPoints.back()})
                line->AddSinglePoint(end);
    float step = 0.001f;  // else there would be nothing to paint
    for (auto _ : state) {
        // Goes to and fro, so the view is back where it was after every second iteration and does
        // not drift away.
        step = -step;
        camera->transform.Translate({0, step});
        level.Pass(0.02f);
        camera->target->Paint();
        // Waits until the painting is really done; without it, little more than handing over the
        // commands would be measured.
        glFinish();
    }
}
static void ScribblesOfDots(benchmark::State& state) { PaintScribbles(state, true); }
BENCHMARK(ScribblesOfDots)->Iterations(50)->Unit(benchmark::kMillisecond);
static void Scribbles(benchmark::State& state) { PaintScribbles(state, false); }
BENCHMARK(Scribbles)->Iterations(50)->Unit(benchmark::kMillisecond);

// Each chain of posts is wired from its source on, and then its first wire is cut. There are as many wires in
// either case: more of them would find less in the processor's cache, however well the power runs.
static void PowerThroughWires(benchmark::State& state, int chains) {
    constexpr int WIRES = 200;
    Loop loop;
    DrawingGround level;
    LevelStateManager::Enabled = false;
    int length = WIRES / chains;
    std::vector<Ref<Terminal>> posts;
    // A chain has one post more than it has wires, and its first post is the source. With ten
    // chains of 20 wires, the sources are posts 0, 21, 42 and so on.
    for (int i = 0; i < WIRES + chains; i++)
        posts.push_back(
            level.Put(i % (length + 1) == 0 ? "Things/PowerSource" : "Things/Terminal", {20.0f * i, 300})
                ->GetComponent<Terminal>());
    // Outlives the call, so that all repetitions add to it, with a separate record for each number
    // of chains.
    static std::map<int, QuickestTimes> times;
    for (size_t round = 0; auto _ : state) {
        std::vector<Ref<WireDrawing>> wires;
        for (int i = 0; i < WIRES; i++) {
            // The cast is not checked: it holds because a Wire is asked for.
            Ref<WireDrawing> wire = static_cast<WireDrawing*>(WorldDrawing::Create(DrawingType::Wire).Get());
            // Skips one post for each chain already finished. Wire 20 begins the second chain and
            // joins posts 21 and 22; from 20 to 21 it would tie both chains together.
            int from = i + i / length;
            wire->connectedTerminals = {posts[from], posts[from + 1]};
            wires.push_back(wire);
            level.manager->wires.push_back(wire);
        }
        level.Pass(0.02f);
        bool reached = true;
        times[chains].Take(state, round++, [&] {
            for (int first = 0; first < WIRES; first += length) {
                // The last post of this chain: for first = 20 it is 20 + 1 + 20 = 41, just before
                // the source at 42.
                auto& end = posts[first + first / length + length];
                for (int i = first; i < first + length; i++) wires[i]->CarryPower();
                // The end is looked at twice, as it must have power once the wires have carried it
                // and must be without it once the first wire is gone. A chain that failed in
                // either would give a meaningless time.
                reached &= end->powered;
                wires[first]->DestroyDrawingObject();
                reached &= !end->powered;
            }
        });
        if (!reached) state.SkipWithError("the power did not run through");
    }
    LevelStateManager::Enabled = true;
}
static void PowerThroughTenChains(benchmark::State& state) { PowerThroughWires(state, 10); }
BENCHMARK(PowerThroughTenChains)
    ->Iterations(50)
    ->Repetitions(40)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
static void PowerThroughOneChain(benchmark::State& state) { PowerThroughWires(state, 1); }
BENCHMARK(PowerThroughOneChain)
    ->Iterations(50)
    ->Repetitions(40)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

// In the meadow; cameras only record, and nobody asks the driver to paint.
static void FrameWith(benchmark::State& state, int effects) {
    using enum DrawingType;
    Loop loop;
    Scenes::Load("Meadow");
    // The ground made next has a camera of its own, so the scene's camera goes first.
    Camera::Main()->object.DestroyNow();
    DrawingGround level(Find::ByName("Hero")->transform.Position());
    const DrawingType PENCILS[] = {Fire, Ice, Leaf, Lodestone, Egg, Rain, Wind, Bubble, Fire, Wire};
    // Two rows of five, 14 apart across and 22 apart up: place(7) is {2 * 14 - 28, 22 - 5} = {0,
    // 17}.
    auto place = [](int i) { return Vector2{i % 5 * 14 - 28.0f, i / 5 * 22 - 5.0f}; };
    // Rain is number 5 and is drawn around the bucket; Wire is number 9 and lies between the
    // source and the terminal. They are put there without effects too, so that both scenes hold
    // the same things.
    level.Put("Things/Bucket", place(5));
    level.Put("Things/PowerSource", place(9) + Vector2{-5, 0});
    level.Put("Things/Terminal", place(9) + Vector2{5, 0});
    LevelStateManager::Enabled = false;
    for (int i = 0; i < effects; i++) {
        auto drawing = level.Draw(PENCILS[i], level.Round(place(i), 4));
        drawing->effectParticlesObject = ParticlesOf(drawing->drawingType);
        // Far longer than the half second of waiting and the 100 frames after it, about 2.2 s
        // together, so no effect runs out while the frames are measured.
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
