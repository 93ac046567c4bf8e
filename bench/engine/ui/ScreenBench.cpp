#include <GLES3/gl3.h>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

static const Ratio STILL("A screen of 500 controls in which nothing changes", "Screen", "ScreenBare", 1.1);

static Ref<Canvas> MakeScreen() {
    auto camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->target = std::make_shared<RenderTexture>(320, 180);
    auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    canvas->place = CanvasPlace::Camera;
    canvas->camera = camera;
    for (int i = 0; i < 500; i++) {
        auto object = SceneObject::Create("Control", &canvas->object);
        auto area = object->AddComponent<Rectangle>();
        area->SetAnchors({0, 0}, {0, 0});
        area->SetRelativeSize({70, 40});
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

static void Frame(Loop& loop) {
    loop.Step(0.02f);
    glFinish();
}

static void Screen(benchmark::State& state) {
    Loop loop;
    MakeScreen();
    for (int i = 0; i < 10; i++) Frame(loop);
    for (auto _ : state) Frame(loop);
}
BENCHMARK(Screen)->Unit(benchmark::kMillisecond);

// Draws ready meshes and knows nothing else.
struct ReadyMade : Renderer {
    std::vector<Canvas::Part> parts;
    Matrix place;

    void Draw(const Camera&) override {
        for (auto& part : parts) Graphics::DrawNow(*part.mesh, place, *part.material);
    }
    Bounds GetBounds() const override { return {}; }
};

static void ScreenBare(benchmark::State& state) {
    Loop loop;
    auto canvas = MakeScreen();
    for (int i = 0; i < 10; i++) Frame(loop);
    auto ready = SceneObject::Create("ReadyMade")->AddComponent<ReadyMade>();
    ready->parts = canvas->Parts();
    ready->place = canvas->transform.ToWorld();
    canvas->object.DestroyNow();
    for (auto _ : state) Frame(loop);
}
BENCHMARK(ScreenBare)->Unit(benchmark::kMillisecond);
