/*
 * Times a screen of 500 controls, at rest and with one control moving, to show what an unchanged
 * screen still costs in each frame. MakeScreen builds the canvas and its camera; ShowScreen steps,
 * paints and waits for the graphics work in both cases, which differ only in the move.
 */
#include <GLES3/gl3.h>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

static const Ratio STILL("A still screen of 500 controls against a moving one", "StillScreen", "MovingScreen",
                         0.05);

static Ref<Canvas> MakeScreen() {
    auto camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->target = std::make_shared<RenderTexture>(1280, 720, RenderTexture::Surface::Plain);
    auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    canvas->place = CanvasPlace::Camera;
    canvas->camera = camera;
    for (int i = 0; i < 500; i++) {
        auto object = SceneObject::Create("Control", &canvas->object);
        auto area = object->AddComponent<Rectangle>();
        area->SetAnchors({0, 0}, {0, 0});
        area->SetRelativeSize({70, 40});
        // Rows of 25: control 27 is in column 2 of row 1, at x = 40 + 152 = 192 and y = 30 + 52 =
        // 82.
        area->SetAnchoredPosition({40 + 76.0f * float(i % 25), 30 + 52.0f * float(i / 25)});
        if (i % 5 == 0)
            object->AddComponent<Slider>();
        else if (i % 5 == 1)
            object->AddComponent<Toggle>()->SetLabel("On");
        else
            object->AddComponent<Button>()->SetLabel("Ink");
    }
    return canvas;
}

static void ShowScreen(benchmark::State& state, bool moves) {
    Loop loop;
    auto canvas = MakeScreen();
    float step = 1;
    auto frame = [&] {
        step = -step;
        // Swings between 39 and 41 around the first control's own place at 40, so each frame
        // brings a real change but no drift.
        if (moves) canvas->object.Child(0)->GetComponent<Rectangle>()->SetAnchoredPosition({40 + step, 30});
        loop.Step(0.02f);
        canvas->camera->target->Paint();
        glFinish();
    };
    // Untimed, so that the first layout and painting do not count against the still screen.
    for (int i = 0; i < 30; i++) frame();
    for (auto _ : state) frame();
}

static void StillScreen(benchmark::State& state) { ShowScreen(state, false); }
static void MovingScreen(benchmark::State& state) { ShowScreen(state, true); }
BENCHMARK(StillScreen)->Unit(benchmark::kMillisecond);
BENCHMARK(MovingScreen)->Unit(benchmark::kMillisecond);
