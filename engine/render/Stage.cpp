#include "engine/render/Stage.h"

#include <cmath>
#include <tuple>
#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/render/Device.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderPass.h"

// One thing to draw: a renderer or a submitted mesh.
struct Stage::Item {
    struct Rank {
        int order;
        float nearness;
        uint64_t number;  // the older one first

        auto operator<=>(const Rank&) const = default;
    };
    int queue;
    Rank whole, part;  // that of its sorting group and its own; without a group, its own twice
    Renderer* renderer;
    const PlacedMesh* submission;
};

Stage::Stage() {
    Loop::Get().At(Phase::Draw, [this] { DrawFrame(); });
}
Stage::~Stage() = default;
Stage& Stage::Get() { return Loop::Get().Part<Stage>(); }

Vector2 Graphics::ScreenSize() { return Stage::Get().screenSize; }

void Graphics::Draw(std::shared_ptr<Mesh> mesh, const Matrix& place, std::shared_ptr<Material> material,
                    int layer) {
    if (mesh && material) Stage::Get().Submit({{std::move(mesh), place, std::move(material)}, layer});
}

void Graphics::DrawNow(const Mesh& mesh, const Matrix& place, const Material& material) {
    Stage::Get().Pass().Add(mesh, place, material);
}

void Graphics::Share(const std::string& name, Color value) { Stage::Get().shared.colors[name] = value; }
void Graphics::Share(const std::string& name, float value) { Stage::Get().shared.numbers[name] = value; }
void Graphics::Share(const std::string& name, std::shared_ptr<Texture> value) {
    Stage::Get().shared.textures[name] = std::move(value);
}

std::shared_ptr<Texture> Graphics::Screenshot() {
    Stage& stage = Stage::Get();
    stage.DrawScreen();
    return stage.Screen().Read();
}

RenderPass& Stage::Pass() {
    if (!pass) throw Error("things are drawn only in a camera's turn");
    return *pass;
}

void Stage::Submit(Submission submission) {
    // From inside a camera's turn, whose list is being walked through.
    if (pass) return pass->Add(*submission.mesh, submission.place, *submission.material);
    if (submissionsAreDrawn) submissions.clear();
    submissionsAreDrawn = false;
    submissions.push_back(std::move(submission));
}

// Smooth edges would double a frame's cost without a graphics chip.
RenderTexture& Stage::Screen() {
    int width = std::max(int(screenSize.x), 1), height = std::max(int(screenSize.y), 1);
    if (!screen || screen->Width() != width || screen->Height() != height)
        screen = std::make_shared<RenderTexture>(width, height, Device::Get().hasGraphicsChip);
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
        Device::Get().Present(Screen());
    }
    submissionsAreDrawn = true;
    TellVisibility();
}

void Stage::DrawScreen() {
    if (screenIsDrawn) return;
    Screen().Clear(Color::Black);
    for (Camera* camera : ActiveOnes<Camera>([](Camera& one) { return !one.target; }))
        DrawCamera(*camera, Screen());
    DrawOverlays();
    screenIsDrawn = true;
}

template <class Draw>
void Stage::Record(const Camera& camera, RenderTexture& target, std::optional<Color> background, Draw draw) {
    RenderPass recorded = RenderPass::WithRoom();
    recorded.toScreen = camera.Projection() * camera.View();
    recorded.background = background;
    recorded.shared = shared.Snapshot();
    recorded.time = Time::Now();
    RenderPass* outer = std::exchange(pass, &recorded);
    try {
        draw();
    } catch (...) {
        pass = outer;
        throw;
    }
    pass = outer;
    target.Add(std::move(recorded));
}

static void DrawOne(Renderer& renderer, const Camera& camera) {
    try {
        renderer.Draw(camera);
    } catch (const std::exception& error) {
        LOG_ERROR("{0} could not be drawn: {1}", renderer.object.name, error.what());
    }
}

static void DrawOne(const PlacedMesh& one, RenderPass& pass) {
    if (one.cover) pass.AddCover(*one.cover, one.place, *one.material);
    pass.Add(*one.mesh, one.place, *one.material);
}

static bool Sees(const Camera& camera, int layer) { return camera.layers >> (layer & 31) & 1; }

static bool Sees(const Camera& camera, const Frustum& frustum, const Renderer& renderer) {
    if (!renderer.IsActiveAndEnabled() || !Sees(camera, renderer.object.layer)) return false;
    if (renderer.alwaysDrawn) return true;
    Bounds bounds = renderer.GetBounds();
    return frustum.Touches(bounds) || bounds.extents == Vector3::Zero;
}

void Stage::DrawCamera(const Camera& camera, RenderTexture& target) {
    std::optional<Color> background;
    if (camera.clears) background = camera.background;
    if (background && &target == screen.get()) background->a = 1;
    Record(camera, target, background, [&] {
        DrawMasks(camera);
        for (auto& item : ItemsFor(camera)) {
            if (item.renderer)
                DrawOne(*item.renderer, camera);
            else
                DrawOne(*item.submission, *pass);
        }
    });
}

std::vector<const PlacedMesh*> Stage::MeshesFor(const Camera& camera) const {
    std::vector<const PlacedMesh*> meshes;
    for (MeshSource* source : MeshSource::All())
        if (source->IsActiveAndEnabled() && Sees(camera, source->object.layer)) source->Offer(camera, meshes);
    Frustum frustum(pass->toScreen);
    for (const Submission& one : submissions)
        if (Sees(camera, one.layer) && frustum.Touches(Moved(one.mesh->KnownBounds(), one.place)))
            meshes.push_back(&one);
    return meshes;
}

std::vector<Stage::Item> Stage::ItemsFor(const Camera& camera) const {
    Matrix view = camera.View();
    Frustum frustum(pass->toScreen);
    // Rounded, so that what lies on one plane keeps its order however the camera is turned.
    auto nearness = [&](Vector3 place, float setBack = 0) {
        return -std::round((view.Point(place).z + setBack) * 1024);
    };
    auto rank = [&](auto& one, float setBack = 0) {
        return Item::Rank{one.order, nearness(one.transform.Position(), setBack), one.Id()};
    };

    std::unordered_map<const SceneObject*, SortingGroup*> groups;
    for (SortingGroup* group : SortingGroup::All())
        if (group->IsActiveAndEnabled()) groups[&group->object] = group;

    std::vector<Item> items;
    for (Renderer* one : Renderer::All()) {
        if (!Sees(camera, frustum, *one) || one->IsOverlay() || one->IsDrawnByAnother()) continue;
        Item::Rank own = rank(*one);
        Item item{one->Queue(), own, own, one, nullptr};
        for (const SceneObject* above = &one->object; above && !groups.empty(); above = above->Parent().Get())
            if (auto group = groups.find(above); group != groups.end())
                item.whole = rank(*group->second, group->second->setBack);
        items.push_back(item);
    }
    uint64_t number = uint64_t(1) << 63;  // after the renderers
    for (const PlacedMesh* one : MeshesFor(camera)) {
        Item::Rank own{0, nearness(one->place.Position()), number++};
        items.push_back({one->material->queue, own, own, nullptr, one});
    }
    std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        return std::tie(a.queue, a.whole, a.part) < std::tie(b.queue, b.whole, b.part);
    });
    return items;
}

void Stage::DrawOverlays() {
    auto overlays =
        ActiveOnes<Renderer>([](Renderer& one) { return one.IsOverlay() && !one.IsDrawnByAnother(); });
    if (overlays.empty()) return;
    if (!pixels) {
        pixels = std::make_unique<SceneObject>("Screen");
        pixels->AddComponent<Camera>();
    }
    Camera& camera = *pixels->GetComponent<Camera>();
    camera.size = screenSize.y / 2;
    camera.nearest = -10000;
    camera.farthest = 10000;
    pixels->transform.SetPosition(screenSize / 2);
    Record(camera, *screen, {}, [&] {
        for (Renderer* overlay : overlays) DrawOne(*overlay, camera);
    });
}

void Stage::DrawMasks(const Camera& camera) {
    pass->ontoStencil = true;
    for (SpriteMask* mask : SpriteMask::All())
        if (mask->sprite && mask->IsActiveAndEnabled() && Sees(camera, mask->object.layer))
            pass->Add(*mask->sprite, mask->transform.ToWorld(), Material("Shaders/Mask"), Color::White,
                      Masking::None);
    pass->ontoStencil = false;
}

void Stage::WatchVisibility(Renderer& renderer) { watched.push_back(&renderer); }

// Worked out apart from drawing: the game goes the same way whether or not somebody looks at it.
void Stage::TellVisibility() {
    std::erase_if(watched, [](auto& renderer) { return !renderer; });
    if (watched.empty()) return;
    std::vector<std::pair<Ref<Camera>, Frustum>> views;
    for (Camera* camera : ActiveOnes<Camera>([](Camera&) { return true; }))
        views.emplace_back(camera, Frustum(camera->Projection() * camera->View()));
    for (size_t i = 0; i < watched.size(); i++) {
        Renderer* renderer = watched[i].Get();
        if (!renderer) continue;
        renderer->SetVisible(std::ranges::any_of(
            views, [&](auto& view) { return view.first && Sees(*view.first, view.second, *renderer); }));
    }
}
