/*
 * Times a walking camera over a field of sprites, once with 300 in view and once with 3000 more
 * beside them. Both runs share one function, so the difference between their frame times is what
 * the unseen sprites cost.
 */
#include <GLES3/gl3.h>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

static const Ratio OUT_OF_SIGHT("Ten times the sprites, out of sight", "WideField", "Field", 1.2);

// 300 sprites fill the picture; the others stand to the right of it.
static void WalkThroughField(benchmark::State& state, int outOfSight) {
    Loop loop;
    auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->transform.SetPosition({0, 0, -10});
    camera->target = std::make_shared<RenderTexture>(1280, 720, RenderTexture::Surface::Plain);
    auto bush = Sprite::Create(std::make_shared<Texture>(100, 100, Color32(40, 160, 60, 200)));
    for (int i = 0; i < 300 + outOfSight; i++) {
        auto renderer = SceneObject::Create("bush")->AddComponent<SpriteRenderer>();
        renderer->sprite = bush;
        // Blocks of 20 by 15 sprites, each 20 units right of the last: sprite 345 has column 5,
        // row 2 and block 1, so x = 4 - 8 + 20 = 16 and y = 1.2 - 4 = -2.8.
        float x = float(i % 20) * 0.8f - 8 + float(i / 300 * 20), y = float(i / 20 % 15) * 0.6f - 4;
        renderer->transform.SetPosition({x, y, y});
    }
    float step = 0.1f;
    for (auto _ : state) {
        // The camera swings between -0.1 and 0, so it moves in each frame but never drifts towards
        // the unseen sprites.
        step = -step;
        camera->transform.Translate({step, 0});
        loop.Step(0.02f);
        camera->target->Paint();
        glFinish();
    }
}

static void Field(benchmark::State& state) { WalkThroughField(state, 0); }
static void WideField(benchmark::State& state) { WalkThroughField(state, 3000); }
BENCHMARK(Field)->Unit(benchmark::kMillisecond);
BENCHMARK(WideField)->Unit(benchmark::kMillisecond);
