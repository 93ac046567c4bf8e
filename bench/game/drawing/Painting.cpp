/*
 * Benchmarks drawing in pairs: lengthening strokes, a frame of a page full of them, painting a
 * stroke and undoing one. The bare versions of the last two work on a plain vector as large as the
 * painter's picture and between the same two points, so what the painter does beyond that shows in
 * the ratio. Time measures nothing but the action it is given and reports that as the iteration's
 * time, so whatever uses it has to be registered with UseManualTime.
 */
#include <chrono>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "game/drawing/Drawing.h"
#include "game/drawing/TexturePainter.h"

// What happens under the finger, against the plainest code that does the same to the same memory.
static const Ratio POINTS("A point more on a stroke of 1,000, against one of 10", "LongStroke", "ShortStroke",
                          1.5);
static const Ratio STAMPS("A painted stroke, against blending its stamps", "Stamps", "StampsBare", 2);
static const Ratio UNDO("Undo, against copying the changed rectangle", "Undo", "UndoBare", 2);
static const Ratio FRAME("A frame with 200 strokes, against a tenth of what it may last", "PageOfStrokes",
                         "TenthOfAFrame", 1);

template <class F>
static void Time(benchmark::State& state, F action) {
    auto start = std::chrono::steady_clock::now();
    action();
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

// Strokes.

static void Extend(Line& line, int from, int to) {
    // The height is a sawtooth, which keeps the points off a single straight line: it climbs to
    // 0.6 at point 6 and is back at 0 at point 7.
    auto point = [](int i) { return Vector3(float(i) * 0.1f, float(i % 7) * 0.1f); };
    // Each segment starts where the one before ended, so a second call that begins at the last
    // call's end continues the same stroke.
    for (int i = from; i < to; i++) line.AddSegment(point(i), point(i + 1));
}

// A thousand points more, shared by so many strokes that have some already.
static void AddPoints(benchmark::State& state, int strokes, int points) {
    Loop loop;
    auto page = SceneObject::Create("page");
    for (auto _ : state) {
        // New strokes for every iteration; otherwise they would keep growing and each iteration
        // would start from a greater length.
        std::vector<std::unique_ptr<Line>> lines;
        for (int i = 0; i < strokes; i++) {
            lines.push_back(
                std::make_unique<Line>(nullptr, Color::Red, 0.2f, LineMeshType::XY, page->transform));
            lines.back()->AddSinglePoint({});
            Extend(*lines.back(), 0, points);
        }
        Time(state, [&] {
            // 1,000 points are added in either case: one stroke grows from 1,000 to 2,000, or a
            // hundred strokes grow from 10 to 20 each.
            for (auto& line : lines) Extend(*line, points, points + 1000 / strokes);
        });
    }
}
static void LongStroke(benchmark::State& state) { AddPoints(state, 1, 1000); }
static void ShortStroke(benchmark::State& state) { AddPoints(state, 100, 10); }
BENCHMARK(LongStroke)->UseManualTime();
BENCHMARK(ShortStroke)->UseManualTime();

static void PageOfStrokes(benchmark::State& state) {
    Loop loop;
    auto drawing = SceneObject::Create("page")->AddComponent<Drawing>();
    for (int i = 0; i < 200; i++) {
        auto line = std::make_shared<Line>(nullptr, Color::Red, 0.2f, LineMeshType::XY, drawing->transform);
        line->AddSinglePoint({});
        Extend(*line, 0, 50);
        line->Complete();
        drawing->lines.push_back(line);
    }
    // One frame ahead of the measurement, so that work done only once for new objects is not
    // counted.
    loop.Step(0.02f);
    for (auto _ : state) loop.Step(0.02f);
}
static void TenthOfAFrame(benchmark::State& state) {
    // Does no work and reports a fixed time: a tenth of the 1/60 s that a frame has.
    for (auto _ : state) state.SetIterationTime(1 / 600.0);
}
BENCHMARK(PageOfStrokes);
BENCHMARK(TenthOfAFrame)->UseManualTime()->Iterations(10);

// Paint.

static constexpr int SIZE = TexturePainter::SIZE, STEPS = 20, RADIUS = 51;
static constexpr Vector2 FROM{0.3f, 0.4f}, TO{0.7f, 0.6f};

static Ref<TexturePainter> MakePainter(Loop& loop) {
    auto eye = SceneObject::Create("eye");
    eye->tag = "SketchbookCamera";
    eye->AddComponent<Camera>()->SetEnabled(false);
    auto painter = SceneObject::Create("sheet")->AddComponent<TexturePainter>();
    painter->texturePainterShader = std::make_shared<Shader>("");
    painter->ChangeBrush(Color::Red);
    painter->UpdateBrushSize(1);
    // The painter has been through one frame before anybody paints with it.
    loop.Step(0.02f);
    return painter;
}
static void Stamps(benchmark::State& state) {
    Loop loop;
    auto painter = MakePainter(loop);
    for (auto _ : state) {
        painter->Paint(FROM, TO);
        painter->FinishStroke();
        painter->ForgetUndo();
    }
}
static void StampsBare(benchmark::State& state) {
    std::vector<Color32> picture(SIZE * SIZE);
    const Color32 BRUSH(255, 0, 0);
    // Moves a channel towards the brush by alpha / 255: from 100 towards 200 with an alpha of 51
    // gives 100 + 100 * 51 / 255 = 120. The sum is done in int, so a brush darker than the picture
    // works too.
    auto blend = [](uint8_t& under, uint8_t over, int alpha) {
        under = uint8_t(under + (over - under) * alpha / 255);
    };
    for (auto _ : state) {
        // Both ends get a stamp, which makes 21 of them.
        for (int i = 0; i <= STEPS; i++) {
            Vector2 at = Lerp(FROM, TO, float(i) / STEPS) * SIZE;
            for (int y = -RADIUS; y <= RADIUS; y++)
                for (int x = -RADIUS; x <= RADIUS; x++) {
                    // Cuts the square down to a disc: (36, 36) has 2592 and is within 51 * 51 =
                    // 2601, (37, 36) has 2665 and is skipped.
                    if (x * x + y * y > RADIUS * RADIUS) continue;
                    // There is no check of the bounds. The ends of the stroke come as near as 0.3
                    // * SIZE to an edge, so RADIUS has to stay below that if either is changed.
                    Color32& pixel = picture[size_t(int(at.y) + y) * SIZE + size_t(int(at.x) + x)];
                    blend(pixel.r, BRUSH.r, BRUSH.a);
                    blend(pixel.g, BRUSH.g, BRUSH.a);
                    blend(pixel.b, BRUSH.b, BRUSH.a);
                    blend(pixel.a, BRUSH.a, BRUSH.a);
                }
        }
        // Makes the compiler take the picture as read, so that it cannot drop the writes.
        benchmark::ClobberMemory();
    }
}
BENCHMARK(Stamps);
BENCHMARK(StampsBare);

static void Undo(benchmark::State& state) {
    Loop loop;
    auto painter = MakePainter(loop);
    for (auto _ : state) {
        painter->Paint(FROM, TO);
        painter->FinishStroke();
        // Each Undo needs a stroke of its own to take back; painting it stays outside the measured
        // time.
        Time(state, [&] { painter->Undo(); });
    }
}
static void UndoBare(benchmark::State& state) {
    std::vector<Color32> picture(SIZE * SIZE);
    // The smallest rectangle around all the stamps. Right and top are exclusive, hence the + 1: if
    // SIZE were 1000, left would be 300 - 51 = 249 and right 700 + 51 + 1 = 752, a width of 503.
    int left = int(FROM.x * SIZE) - RADIUS, right = int(TO.x * SIZE) + RADIUS + 1;
    int bottom = int(FROM.y * SIZE) - RADIUS, top = int(TO.y * SIZE) + RADIUS + 1;
    for (auto _ : state) {
        std::vector<Color32> before(size_t(right - left) * size_t(top - bottom));
        Time(state, [&] {
            // Moving the buffer in here lets its release fall within the measured time, at the end
            // of the lambda.
            auto undone = std::move(before);  // is forgotten then
            const Color32* from = undone.data();
            // The saved rows lie back to back, so from moves on by the rectangle's width, while
            // the picture moves on by SIZE.
            for (int y = bottom; y < top; y++, from += right - left)
                std::copy(from, from + (right - left), picture.data() + y * SIZE + left);
            benchmark::ClobberMemory();
        });
    }
}
BENCHMARK(Undo)->UseManualTime();
BENCHMARK(UndoBare)->UseManualTime();
