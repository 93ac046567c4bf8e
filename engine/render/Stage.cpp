#include "engine/render/Stage.h"

#include <cmath>
#include <cstddef>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"

// A mesh up to this size costs less when it is copied together with others than when it is drawn alone.
static constexpr size_t SMALL_MESH = 128;
static constexpr size_t FULL = 1 << 16;

Stage::Stage() {
    Loop::Get().At(Phase::Draw, [this] { DrawFrame(); });
}
Stage::~Stage() = default;
Stage& Stage::Get() { return Loop::Get().Part<Stage>(); }

Vector2 Graphics::ScreenSize() { return Stage::Get().screenSize; }

void Graphics::Draw(std::shared_ptr<Mesh> mesh, const Matrix& place, std::shared_ptr<Material> material,
                    int layer) {
    if (mesh && material) Stage::Get().Submit({std::move(mesh), place, std::move(material), layer});
}

void Graphics::DrawNow(const Mesh& mesh, const Matrix& place, const Material& material) {
    Stage::Get().Draw(mesh, place, material);
}

std::shared_ptr<Texture> Graphics::Screenshot() {
    Stage& stage = Stage::Get();
    stage.DrawScreen();
    return stage.Screen().Read();
}

void Stage::Submit(Submission submission) {
    if (submissionsAreDrawn) submissions.clear();
    submissionsAreDrawn = false;
    submissions.push_back(std::move(submission));
}

RenderTexture& Stage::Screen() {
    int width = std::max(int(screenSize.x), 1), height = std::max(int(screenSize.y), 1);
    if (!screen || screen->Width() != width || screen->Height() != height)
        screen = std::make_shared<RenderTexture>(width, height);
    return *screen;
}

static std::vector<Camera*> Cameras(bool ontoScreen) {
    std::vector<Camera*> cameras;
    for (Camera* camera : Camera::All())
        if (camera->IsActiveAndEnabled() && !camera->target == ontoScreen) cameras.push_back(camera);
    std::sort(cameras.begin(), cameras.end(), [](Camera* a, Camera* b) {
        return a->order != b->order ? a->order < b->order : a->Id() < b->Id();
    });
    return cameras;
}

// The screen is drawn when somebody can see it, or else when a picture of it is asked for: what was submitted
// stays until then, or until the next frame submits something.
void Stage::DrawFrame() {
    if (submissionsAreDrawn) submissions.clear();
    screenIsDrawn = false;
    for (Camera* camera : Cameras(false)) DrawCamera(*camera, *camera->target);
    if (windowIsOpen && Device::Get().hasDisplay) {
        DrawScreen();
        Device::Get().Present();
    }
    submissionsAreDrawn = true;
}

void Stage::DrawScreen() {
    if (screenIsDrawn) return;
    Screen().Clear(Color::Black);
    for (Camera* camera : Cameras(true)) DrawCamera(*camera, Screen());
    DrawOverlays();
    screenIsDrawn = true;
}

static void DrawOne(Renderer& renderer, const Camera& camera) {
    try {
        renderer.Draw(camera);
    } catch (const std::exception& error) {
        LOG_ERROR("{0} could not be drawn: {1}", renderer.object.name, error.what());
    }
}

void Stage::DrawCamera(const Camera& camera, RenderTexture& target) {
    Flush();
    Pass outer = std::exchange(pass, {&target, camera.Projection() * camera.View()});

    target.Target();
    glViewport(0, 0, target.Width(), target.Height());
    glDepthMask(GL_TRUE);
    glStencilMask(0xff);
    Color back = camera.background;
    if (&target == screen.get()) back.a = 1;
    glClearColor(back.r * back.a, back.g * back.a, back.b * back.a, back.a);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (camera.clears ? GL_COLOR_BUFFER_BIT : 0));
    DrawMasks(camera);

    struct Item {
        int queue, order;
        float depth;
        uint64_t number;
        Renderer* renderer;
        const Submission* submission;
    };
    std::vector<Item> items;
    Matrix view = camera.View();
    auto depth = [&](Vector3 place) { return std::round(view.Point(place).z * 1024); };
    auto sees = [&](int layer) { return camera.layers >> (layer & 31) & 1; };
    for (Renderer* one : Renderer::All()) {
        if (one->drawnByAnother || !one->IsActiveAndEnabled() || !sees(one->object.layer) || one->IsOverlay())
            continue;
        items.push_back(
            {one->Queue(), one->order, depth(one->transform.Position()), one->Id(), one, nullptr});
    }
    for (size_t i = 0; i < submissions.size(); i++) {
        auto& one = submissions[i];
        if (sees(one.layer))
            items.push_back({one.material->queue, 0, depth(one.place.Position()), i, nullptr, &one});
    }
    std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        if (a.queue != b.queue) return a.queue < b.queue;
        if (a.order != b.order) return a.order < b.order;
        if (a.depth != b.depth) return a.depth > b.depth;
        if (!a.renderer != !b.renderer) return bool(a.renderer);
        return a.number < b.number;
    });
    for (auto& item : items) {
        if (item.renderer)
            DrawOne(*item.renderer, camera);
        else
            Draw(*item.submission->mesh, item.submission->place, *item.submission->material);
    }
    Flush();
    pass = outer;
    if (pass.target) {
        pass.target->Target();
        glViewport(0, 0, pass.target->Width(), pass.target->Height());
    }
}

void Stage::DrawOverlays() {
    std::vector<Renderer*> overlays;
    for (Renderer* one : Renderer::All())
        if (one->IsOverlay() && !one->drawnByAnother && one->IsActiveAndEnabled()) overlays.push_back(one);
    if (overlays.empty()) return;
    std::sort(overlays.begin(), overlays.end(), [](Renderer* a, Renderer* b) {
        return a->order != b->order ? a->order < b->order : a->Id() < b->Id();
    });

    if (!pixels) {
        pixels = std::make_unique<SceneObject>("Screen");
        pixels->AddComponent<Camera>();
    }
    Camera& camera = *pixels->GetComponent<Camera>();
    Vector2 size = screenSize;
    camera.size = size.y / 2;
    camera.nearest = -10000, camera.farthest = 10000;
    pixels->transform.SetPosition({size / 2});
    pass = {screen.get(), camera.Projection() * camera.View()};
    screen->Target();
    glViewport(0, 0, screen->Width(), screen->Height());
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (Renderer* overlay : overlays) DrawOne(*overlay, camera);
    Flush();
    pass = {};
}

// Their shapes go to the stencil only.
void Stage::DrawMasks(const Camera& camera) {
    std::vector<SpriteMask*> masks;
    for (SpriteMask* mask : SpriteMask::All())
        if (mask->sprite && mask->sprite->texture && mask->IsActiveAndEnabled() &&
            camera.layers >> (mask->object.layer & 31) & 1)
            masks.push_back(mask);
    if (masks.empty()) return;

    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glStencilOp(GL_KEEP, GL_REPLACE, GL_REPLACE);
    glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    Material shape("Shaders/Mask");
    for (SpriteMask* mask : masks) {
        shape.texture = mask->sprite->texture;
        Draw(*mask->sprite->ToMesh(), mask->transform.ToWorld(), shape);
    }
    Flush();
    glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

static bool LooksLike(const Material& a, const Material& b) {
    return a.shader == b.shader && a.texture == b.texture && a.masking == b.masking &&
           a.textures == b.textures && a.numbers == b.numbers && a.colors == b.colors;
}

void Stage::Draw(const Mesh& mesh, const Matrix& place, const Material& material) {
    if (!pass.target) throw Error("things are drawn only in a camera's turn");
    if (mesh.triangles.size() < 3 || !material.shader) return;
    if (!vertices.empty() && !LooksLike(material, look)) Flush();
    if (mesh.vertices.size() <= SMALL_MESH) {
        if (vertices.empty()) look = material;
        Gather(mesh, place, material.color);
        if (vertices.size() >= FULL) Flush();
        return;
    }
    Flush();
    if (!Use(material, pass.toScreen * place, material.color)) return;
    auto& graphics = mesh.OnGraphicsSide();
    glDrawElements(GL_TRIANGLES, graphics.count, GL_UNSIGNED_INT, nullptr);
}

void Stage::Gather(const Mesh& mesh, const Matrix& place, Color color) {
    uint32_t first = uint32_t(vertices.size()), count = uint32_t(mesh.vertices.size());
    bool hasUvs = mesh.uvs.size() == count, hasColors = mesh.colors.size() == count;
    bool isWhite = color.r == 1 && color.g == 1 && color.b == 1 && color.a == 1;
    Color32 plain = color;
    for (uint32_t i = 0; i < count; i++) {
        Color32 tint = !hasColors ? plain : isWhite ? mesh.colors[i] : Color32(mesh.colors[i] * color);
        vertices.push_back({place.Point(mesh.vertices[i]), hasUvs ? mesh.uvs[i] : Vector2{}, tint});
    }
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        const uint32_t* corner = &mesh.triangles[i];
        if (corner[0] >= count || corner[1] >= count || corner[2] >= count) continue;
        triangles.insert(triangles.end(), {first + corner[0], first + corner[1], first + corner[2]});
    }
}

void Stage::Flush() {
    if (vertices.empty()) return;
    if (Use(look, pass.toScreen, Color::White)) {
        if (!array.Lives()) {
            array.device = buffer.device = indices.device = Device::Current();
            glGenVertexArrays(1, &array.name);
            glGenBuffers(1, &buffer.name);
            glGenBuffers(1, &indices.name);
            glBindVertexArray(array.name);
            glBindBuffer(GL_ARRAY_BUFFER, buffer.name);
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.name);
            for (GLuint slot : {0, 1, 2}) glEnableVertexAttribArray(slot);
            auto at = [](size_t offset) { return reinterpret_cast<void*>(offset); };
            glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, position)));
            glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, uv)));
            glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex),
                                  at(offsetof(Vertex, color)));
        }
        glBindVertexArray(array.name);
        glBindBuffer(GL_ARRAY_BUFFER, buffer.name);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(),
                     GL_STREAM_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * sizeof(uint32_t)),
                     triangles.data(), GL_STREAM_DRAW);
        glDrawElements(GL_TRIANGLES, GLsizei(triangles.size()), GL_UNSIGNED_INT, nullptr);
    }
    vertices.clear();
    triangles.clear();
}

// Gives nothing when the shader cannot be used.
Shader::Graphics* Stage::Use(const Material& material, const Matrix& toScreen, Color color) {
    auto& shader = material.shader->OnGraphicsSide();
    if (!shader.program.name) return nullptr;
    glUseProgram(shader.program.name);
    glUniformMatrix4fv(shader.toScreen, 1, GL_FALSE, toScreen.m);
    glUniform4f(shader.color, color.r, color.g, color.b, color.a);
    for (auto& uniform : shader.uniforms) {
        if (uniform.unit >= 0) {
            glActiveTexture(GLenum(GL_TEXTURE0 + uniform.unit));
            auto texture = material.GetTexture(uniform.name);
            (texture ? *texture : white).OnGraphicsSide();
        } else if (uniform.type == GL_FLOAT) {
            glUniform1f(uniform.place, material.GetNumber(uniform.name));
        } else if (uniform.type == GL_FLOAT_VEC4) {
            Color value = material.GetColor(uniform.name);
            glUniform4f(uniform.place, value.r, value.g, value.b, value.a);
        }
    }

    glVertexAttrib4f(2, 1, 1, 1, 1);  // for meshes without colours
    glDisable(GL_CULL_FACE);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(shader.solid);
    if (shader.solid)
        glDisable(GL_BLEND);
    else
        glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_STENCIL_TEST);
    constexpr GLenum TESTS[] = {GL_ALWAYS, GL_EQUAL, GL_NOTEQUAL};
    glStencilFunc(TESTS[int(material.masking)], 1, 0xff);
    return &shader;
}
