/*
 * Times whole levels: frames shown in a window, frames drawn without opening one, and the loading
 * itself. ShowMeadow steps a real scene, with the camera still or moving, and PictureFrame gives
 * the yardstick of one textured triangle over the whole window. DrawWood builds a wood of a chosen
 * width and leaves its frames to DrawFrames, which waits for the graphics work before a frame
 * counts as done. The frame benchmarks first run one or more untimed frames, to take up the costs
 * of starting.
 */
#include <GLES3/gl3.h>
#include <SDL.h>

#include "bench/Display.h"
#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/render/Camera.h"
#include "engine/render/Stage.h"
#include "engine/render/Window.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"

static const Ratio LEVEL("A level's frame, against one picture that fills the window", "LevelFrame",
                         "PictureFrame", 4);
static const Ratio WALK("The same while the camera walks", "WalkingFrame", "PictureFrame", 4);
static const Ratio DECORATION("A frame with ten times the decoration out of sight", "LongWoodFrame",
                              "WoodFrame", 1.2);

// Each frame as the player sees it: drawn and shown.
static void ShowMeadow(benchmark::State& state, const std::function<void()>& move = {}) {
    if (!HasDisplay(state)) return;
    Loop loop;
    Window::Open({.title = "Meadow", .paced = false});
    if (!Window::HasDisplay()) return state.SkipWithError("the display is gone");
    Scenes::Load("Meadow");
    for (int i = 0; i < 3; i++) loop.Step(0.02f);
    for (auto _ : state) {
        if (move) move();
        loop.Step(0.02f);
    }
}

static void LevelFrame(benchmark::State& state) { ShowMeadow(state); }
BENCHMARK(LevelFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

// Round and round at a hero's pace, past the cottage and over the brook. Each run is one whole round.
static constexpr int FRAMES_OF_A_ROUND = 240;
static void WalkingFrame(benchmark::State& state) {
    constexpr float STRIDE = 0.4f;
    float heading = 0;
    ShowMeadow(state, [&] {
        // 360 / 240 makes 1.5 degrees a frame. The 240 strides of 0.4 close a ring 96 units long,
        // about 15 in radius; it is measured on the map and only then turned into world units.
        heading += 360 * DEGREES_TO_RADIANS / FRAMES_OF_A_ROUND;
        Camera::Main()->transform.Translate(
            TerrainMap::ToWorld(Vector2{std::cos(heading), std::sin(heading)} * STRIDE));
    });
}
// With a free count a run could stop anywhere on the ring, and its mean would depend on which
// stretch of the meadow it had seen.
BENCHMARK(WalkingFrame)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(FRAMES_OF_A_ROUND);

static GLuint PictureProgram() {
    // No vertex buffer is needed: vertices 0, 1 and 2 get the places (0, 0), (2, 0) and (0, 2),
    // and so the corners (-1, -1), (3, -1) and (-1, 3). This one triangle covers the window,
    // across which place runs from 0 to 1.
    const std::pair<GLenum, const char*> PARTS[] = {{GL_VERTEX_SHADER, R"(#version 300 es
        out vec2 place;
        void main() {
            place = vec2(gl_VertexID % 2, gl_VertexID / 2) * 2.0;
            gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
        })"},
                                                    {GL_FRAGMENT_SHADER, R"(#version 300 es
        precision highp float;
        uniform sampler2D picture;
        in vec2 place;
        out vec4 result;
        void main() { result = texture(picture, place); })"}};
    GLuint program = glCreateProgram();
    for (auto& [kind, text] : PARTS) {
        GLuint part = glCreateShader(kind);
        glShaderSource(part, 1, &text, nullptr);
        glCompileShader(part);
        glAttachShader(program, part);
    }
    glLinkProgram(program);
    return program;
}

static void PictureFrame(benchmark::State& state) {
    if (!HasDisplay(state)) return;
    Loop loop;
    Window::Open({.title = "Picture", .paced = false});
    loop.Step(0.02f);
    Texture picture(1920, 1080, Color::Green);
    picture.filtering = Filtering::Linear;
    picture.CatchUp();
    picture.OnGraphicsSide();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // The engine's step above may leave tests switched on that would discard the triangle. The
    // depth test matters most, since showFrame clears the colour alone.
    for (GLenum test : {GL_DEPTH_TEST, GL_STENCIL_TEST, GL_BLEND, GL_CULL_FACE}) glDisable(test);
    glUseProgram(PictureProgram());
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    auto showFrame = [&] {
        // Empties the event queue, so that the system does not take the window for a hung one.
        for (SDL_Event event; SDL_PollEvent(&event);) continue;
        glClear(GL_COLOR_BUFFER_BIT);
        glDrawArrays(GL_TRIANGLES, 0, 3);
        SDL_GL_SwapWindow(window);
    };
    for (int i = 0; i < 3; i++) showFrame();
    for (auto _ : state) showFrame();
}
BENCHMARK(PictureFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

static void DrawFrames(benchmark::State& state, Loop& loop) {
    auto drawFrame = [&] {
        loop.Step(0.02f);
        Stage::Get().DrawScreen();
        Stage::Get().Screen().Paint();
        glFinish();
    };
    drawFrame();
    for (auto _ : state) drawFrame();
}

// The same view into a wood that goes on to the right.
static void DrawWood(benchmark::State& state, size_t columns) {
    Loop loop;
    std::string text;
    // Rows 20 to 24 form a lane of '.' between the rows of 'T'. The height is fixed at 28, so the
    // two woods differ in their width alone.
    for (int row = 0; row < 28; row++)
        text += "|" + std::string(columns, row >= 20 && row < 25 ? '.' : 'T') + "|\n";
    auto ground = SceneObject::Create("Terrain");
    // Kept inactive until the map and the theme are set, so that the terrain does not start up
    // without them.
    ground->SetActive(false);
    auto terrain = ground->AddComponent<Terrain>();
    terrain->map = std::make_shared<TerrainMap>(text);
    terrain->theme = Resources::Load<Theme>("Themes/Meadow");
    ground->SetActive(true);
    Resources::Load<Template>("Prefabs/StillCamera")
        ->Instantiate()
        ->transform.Translate(TerrainMap::ToWorld({176, 44}));
    DrawFrames(state, loop);
}

static void WoodFrame(benchmark::State& state) { DrawWood(state, 44); }
BENCHMARK(WoodFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

static void LongWoodFrame(benchmark::State& state) { DrawWood(state, 440); }
BENCHMARK(LongWoodFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

// What every test of a level pays, and what the player waits for besides.
static void LoadLevel(benchmark::State& state) {
    for (auto _ : state) {
        // Made and torn down inside the timed loop, so each run pays for a full start and end.
        Loop loop;
        // Without this, later runs could find resources that the first one had loaded.
        Resources::Forget();
        Scenes::Load("Meadow");
        loop.Step(0.02f);
        // Argument 0 stops after the first step and 1 also draws the screen, so the difference
        // between them is the cost of the first drawing.
        if (state.range(0)) Stage::Get().DrawScreen();
    }
}
BENCHMARK(LoadLevel)->ArgName("painted")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();
