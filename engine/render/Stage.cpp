#include "engine/render/Stage.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"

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
    Stage::Get().painter.Draw(mesh, place, material);
}

std::shared_ptr<Texture> Graphics::Screenshot() {
    Stage& stage = Stage::Get();
    stage.DrawScreen();
    return stage.Screen().Read();
}

void Stage::Submit(Submission submission) {
    // From inside a camera's turn, whose list is being walked through.
    if (painter.HasTurn()) return painter.Draw(*submission.mesh, submission.place, *submission.material);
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

// Lower orders first, and older ones among equals.
template <class T, class F>
static std::vector<T*> ActiveOnes(const F& belongs) {
    std::vector<T*> found;
    for (T* one : T::All())
        if (one->IsActiveAndEnabled() && belongs(*one)) found.push_back(one);
    std::sort(found.begin(), found.end(),
              [](T* a, T* b) { return a->order != b->order ? a->order < b->order : a->Id() < b->Id(); });
    return found;
}

// The screen is drawn when somebody can see it, or else when a picture of it is asked for: what was submitted
// stays until then, or until the next frame submits something.
void Stage::DrawFrame() {
    if (submissionsAreDrawn) submissions.clear();
    screenIsDrawn = false;
    for (Camera* camera : ActiveOnes<Camera>([](Camera& one) { return one.target != nullptr; }))
        DrawCamera(*camera, *camera->target);
    if (windowIsOpen && Device::Get().hasDisplay) {
        DrawScreen();
        Device::Get().Present();
    }
    submissionsAreDrawn = true;
}

void Stage::DrawScreen() {
    if (screenIsDrawn) return;
    Screen().Clear(Color::Black);
    for (Camera* camera : ActiveOnes<Camera>([](Camera& one) { return !one.target; }))
        DrawCamera(*camera, Screen());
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

static bool Sees(const Camera& camera, int layer) { return camera.layers >> (layer & 31) & 1; }

void Stage::DrawCamera(const Camera& camera, RenderTexture& target) {
    Painter::Turn turn(painter, target, camera.Projection() * camera.View());
    Color back = camera.background;
    if (&target == screen.get()) back.a = 1;
    glClearColor(back.r * back.a, back.g * back.a, back.b * back.a, back.a);
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (camera.clears ? GL_COLOR_BUFFER_BIT : 0));

    DrawMasks(camera);
    for (auto& item : ItemsFor(camera)) {
        if (item.renderer)
            DrawOne(*item.renderer, camera);
        else
            painter.Draw(*item.submission->mesh, item.submission->place, *item.submission->material);
    }
}

std::vector<Stage::Item> Stage::ItemsFor(const Camera& camera) const {
    std::vector<Item> items;
    Matrix view = camera.View();
    // Rounded, so that what lies on one plane keeps its order however the camera is turned.
    auto depth = [&](Vector3 place) { return std::round(view.Point(place).z * 1024); };
    for (Renderer* one : Renderer::All()) {
        if (one->drawnByAnother || !one->IsActiveAndEnabled() || !Sees(camera, one->object.layer)) continue;
        if (!one->IsOverlay())
            items.push_back(
                {one->Queue(), one->order, depth(one->transform.Position()), one->Id(), one, nullptr});
    }
    for (size_t i = 0; i < submissions.size(); i++) {
        auto& one = submissions[i];
        if (Sees(camera, one.layer))
            items.push_back({one.material->queue, 0, depth(one.place.Position()), i, nullptr, &one});
    }
    std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        if (a.queue != b.queue) return a.queue < b.queue;
        if (a.order != b.order) return a.order < b.order;
        if (a.depth != b.depth) return a.depth > b.depth;
        if (!a.renderer != !b.renderer) return bool(a.renderer);
        return a.number < b.number;
    });
    return items;
}

void Stage::DrawOverlays() {
    auto overlays =
        ActiveOnes<Renderer>([](Renderer& one) { return one.IsOverlay() && !one.drawnByAnother; });
    if (overlays.empty()) return;
    if (!pixels) {
        pixels = std::make_unique<SceneObject>("Screen");
        pixels->AddComponent<Camera>();
    }
    Camera& camera = *pixels->GetComponent<Camera>();
    camera.size = screenSize.y / 2;
    camera.nearest = -10000, camera.farthest = 10000;
    pixels->transform.SetPosition(screenSize / 2);

    Painter::Turn turn(painter, *screen, camera.Projection() * camera.View());
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    for (Renderer* overlay : overlays) DrawOne(*overlay, camera);
}

void Stage::DrawMasks(const Camera& camera) {
    std::vector<SpriteMask*> masks;
    for (SpriteMask* mask : SpriteMask::All())
        if (mask->sprite && mask->sprite->texture && mask->IsActiveAndEnabled() &&
            Sees(camera, mask->object.layer))
            masks.push_back(mask);
    if (masks.empty()) return;

    painter.DrawOntoStencil(true);
    Material shape("Shaders/Mask");
    for (SpriteMask* mask : masks) {
        shape.texture = mask->sprite->texture;
        painter.Draw(*mask->sprite->ToMesh(), mask->transform.ToWorld(), shape);
    }
    painter.DrawOntoStencil(false);
}
