/*
 * Measures the engine against direct OpenGL and libpng calls that do the same work: drawing many
 * changing meshes, and encoding a PNG. Each pair starts from the same data, made by MakeStrokes or
 * MakeDrawing before the timed loop. The drawing pair ends its frames with glFinish, so that the
 * time includes the graphics work and not just the queueing of it. The encoding pair also reports
 * the size in bytes, so that a quicker but larger result shows.
 */
#include <GLES3/gl3.h>
#include <png.h>

#include <cmath>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

static const Ratio STROKES("A frame of 200 strokes with 300 points each", "Strokes", "StrokesBare", 2);
static const Ratio ENCODING("Encoding a picture", "Encode", "EncodeBare", 1.1);

// Waves across the screen: two vertices a point.
static std::vector<std::shared_ptr<Mesh>> MakeStrokes() {
    std::vector<std::shared_ptr<Mesh>> strokes;
    for (int s = 0; s < 200; s++) {
        auto mesh = strokes.emplace_back(std::make_shared<Mesh>());
        for (uint32_t i = 0; i < 300; i++) {
            float x = float(i) / 40 - 3.75f, y = std::sin(x + float(s)) * 2 + float(s) / 50 - 2;
            mesh->vertices.insert(mesh->vertices.end(), {{x, y}, {x, y + 0.05f}});
            mesh->uvs.insert(mesh->uvs.end(), {{0, 0}, {0, 1}});
            // Point i has vertices 2i and 2i + 1, and two triangles join them to the pair before:
            // i = 1 gives 0, 1, 2 and 2, 1, 3. The first point has no pair before it, so a stroke
            // has 299 * 6 = 1794 indices.
            if (i)
                mesh->triangles.insert(mesh->triangles.end(),
                                       {2 * i - 2, 2 * i - 1, 2 * i, 2 * i, 2 * i - 1, 2 * i + 1});
        }
    }
    return strokes;
}

static void Strokes(benchmark::State& state) {
    Loop loop;
    auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->transform.SetPosition({0, 0, -10});
    camera->target = std::make_shared<RenderTexture>(640, 360);
    auto strokes = MakeStrokes();
    std::vector<std::shared_ptr<Material>> materials;
    for (size_t i = 0; i < strokes.size(); i++)
        materials.push_back(std::make_shared<Material>("Shaders/BlackLine", Color{float(i) / 200, 0, 1}));
    for (auto _ : state) {
        for (size_t i = 0; i < strokes.size(); i++) {
            // A nudge too small to see, so that the mesh really differs in each frame. StrokesBare
            // likewise uploads all its vertices and indices anew.
            strokes[i]->vertices[0].x += 1e-5f;
            strokes[i]->Changed();
            Graphics::Draw(strokes[i], Matrix(), materials[i]);
        }
        loop.Step(0.02f);
        camera->target->Paint();
        glFinish();
    }
}
// A fixed count: else the first frame, which compiles the shader, can be the only one that is timed.
BENCHMARK(Strokes)->Iterations(20)->Unit(benchmark::kMillisecond);

static const char* const VERTEX = R"(#version 300 es
layout(location = 0) in vec3 position;
uniform mat4 place;
void main() { gl_Position = place * vec4(position, 1.0); })";
static const char* const FRAGMENT = R"(#version 300 es
precision highp float;
uniform vec4 color;
out vec4 result;
void main() { result = color; })";

static GLuint Compile(GLenum kind, const char* text) {
    GLuint part = glCreateShader(kind);
    glShaderSource(part, 1, &text, nullptr);
    glCompileShader(part);
    return part;
}

static void StrokesBare(benchmark::State& state) {
    Loop loop;
    RenderTexture target(640, 360);
    target.Bind();  // makes the context, and the place to draw on
    GLuint program = glCreateProgram();
    glAttachShader(program, Compile(GL_VERTEX_SHADER, VERTEX));
    glAttachShader(program, Compile(GL_FRAGMENT_SHADER, FRAGMENT));
    glLinkProgram(program);
    glUseProgram(program);
    glViewport(0, 0, 640, 360);
    glEnable(GL_BLEND);
    // The source is added as it is, so colours must already be multiplied by their alpha. With the
    // alpha of 1 used here a stroke simply covers what is behind it.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // 17.8 by 10 units has the shape of 640 by 360 pixels, so nothing is stretched.
    Matrix place = Matrix::Orthographic(-8.9f, 8.9f, -5, 5, -1, 1);
    GLint placeAt = glGetUniformLocation(program, "place"), colorAt = glGetUniformLocation(program, "color");

    auto strokes = MakeStrokes();
    std::vector<GLuint> arrays(200), buffers(400);
    glGenVertexArrays(200, arrays.data());
    glGenBuffers(400, buffers.data());
    for (auto _ : state) {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (size_t i = 0; i < strokes.size(); i++) {
            auto& mesh = *strokes[i];
            // The vertex array is bound first, since it remembers the index buffer and the
            // attribute layout that are set after it. Stroke 3 has array 3 and buffers 6 and 7.
            glBindVertexArray(arrays[i]);
            glBindBuffer(GL_ARRAY_BUFFER, buffers[i * 2]);
            // Three floats make 12 bytes a vertex, packed without gaps, as the stride of 0 below
            // requires. The indices take 4 bytes each, to match GL_UNSIGNED_INT in the draw call.
            glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.vertices.size() * 12), mesh.vertices.data(),
                         GL_STREAM_DRAW);
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[i * 2 + 1]);
            glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(mesh.triangles.size() * 4),
                         mesh.triangles.data(), GL_STREAM_DRAW);
            glEnableVertexAttribArray(0);
            glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
            glUniformMatrix4fv(placeAt, 1, GL_FALSE, place.m);
            glUniform4f(colorAt, float(i) / 200, 0, 1, 1);
            glDrawElements(GL_TRIANGLES, GLsizei(mesh.triangles.size()), GL_UNSIGNED_INT, nullptr);
        }
        glFinish();
    }
}
BENCHMARK(StrokesBare)->Iterations(20)->Unit(benchmark::kMillisecond);

// A drawing as players make them: a few soft-edged strokes on nothing.
static std::shared_ptr<Texture> MakeDrawing() {
    auto drawing = std::make_shared<Texture>(1024, 1024);
    for (int stroke = 0; stroke < 12; stroke++)
        for (float t = 0; t < 6; t += 0.002f) {
            // The centre stays between 112 and 912, so a brush that reaches 12 pixels keeps within
            // the 1024 of the picture.
            float x = 512 + 400 * std::sin(t + float(stroke)),
                  y = 512 + 400 * std::cos(t * 1.7f + float(stroke * 2));
            for (int dy = -12; dy <= 12; dy++)
                for (int dx = -12; dx <= 12; dx++) {
                    // Full alpha up to 11 pixels from the centre, then a fade to nothing at 12: a
                    // distance of 11.5 gives 0.5 * 255, cut to 127.
                    float reach = 12 - std::sqrt(float(dx * dx + dy * dy));
                    uint8_t alpha = uint8_t(Clamp01(reach) * 255);
                    // The stamps of a stroke overlap, so the stronger alpha wins; otherwise the
                    // faint rim of one stamp would wear away the solid middle of the one before.
                    if (alpha > drawing->GetPixel(int(x) + dx, int(y) + dy).a)
                        drawing->SetPixel(int(x) + dx, int(y) + dy, {uint8_t(stroke * 20), 80, 160, alpha});
                }
        }
    return drawing;
}

static void Encode(benchmark::State& state) {
    auto drawing = MakeDrawing();
    for (auto _ : state) benchmark::DoNotOptimize(drawing->EncodePng());
    state.counters["bytes"] = double(drawing->EncodePng().size());
}
BENCHMARK(Encode)->Unit(benchmark::kMillisecond);

static void EncodeBare(benchmark::State& state) {
    auto drawing = MakeDrawing();
    // The raw picture takes 4 MiB and this buffer 16 MiB. It is allocated once, before the timing,
    // so that no run pays for growing it.
    std::vector<png_byte> bytes(1 << 24);
    std::vector<png_const_bytep> rows;
    // PNG stores the top row first, while the texture's rows start at the bottom, so row 1023 goes
    // in first. The cast needs pixels of four bytes in the order red, green, blue, alpha.
    for (int y = 1024; y-- > 0;)
        rows.push_back(reinterpret_cast<png_const_bytep>(&drawing->Pixels()[size_t(y) * 1024]));
    struct Out {
        png_bytep next;
    } out{};
    for (auto _ : state) {
        // Each picture overwrites the last one. After the loop, the distance from the start to
        // next is the size of the final picture.
        out.next = bytes.data();
        png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        png_set_write_fn(
            png, &out,
            [](png_structp png, png_bytep data, size_t size) {
                // libpng hands over its output in pieces, and each is appended where the one
                // before ended.
                auto* out = static_cast<Out*>(png_get_io_ptr(png));
                out->next = std::copy_n(data, size, out->next);
            },
            nullptr);
        png_set_IHDR(png, info, 1024, 1024, 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_write_info(png, info);
        png_write_image(png, const_cast<png_bytepp>(rows.data()));
        png_write_end(png, nullptr);
        png_destroy_write_struct(&png, &info);
    }
    state.counters["bytes"] = double(out.next - bytes.data());
}
BENCHMARK(EncodeBare)->Unit(benchmark::kMillisecond);
