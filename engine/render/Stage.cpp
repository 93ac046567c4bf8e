#include "engine/render/Stage.h"

#include <array>
#include <cmath>
#include <numeric>
#include <tuple>
#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/render/Device.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderPass.h"

// A renderer, and when it has its turn.
struct Stage::Item {
    struct Rank {
        int order;
        int nearness;
        uint64_t number;  // the older one first

        auto operator<=>(const Rank&) const = default;
    };
    int queue;
    Rank whole, part;  // that of its sorting group and its own; without a group, its own twice
    Renderer* renderer;
};

// The same for an offered or submitted mesh, which has order 0. There are thousands, so they are kept short.
struct Stage::MeshItem {
    int queue, nearness;
    const PlacedMesh* mesh;

    bool ComesBefore(const Item& item) const {
        return std::tuple(queue, 0, nearness) < std::tie(item.queue, item.whole.order, item.whole.nearness);
    }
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

RenderTexture& Stage::Screen() {
    int width = std::max(int(screenSize.x), 1), height = std::max(int(screenSize.y), 1);
    auto surface = Device::Get().SurfaceFor({float(width), float(height)});
    if (!screen || screen->Width() != width || screen->Height() != height || screen->surface != surface)
        screen = std::make_shared<RenderTexture>(width, height, surface);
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
    if (one.fixed.corners.empty())
        pass.Add(*one.mesh, one.place, *one.material);
    else
        pass.Add(one.fixed, *one.material);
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
        DrawInOrder(camera);
    });
}

// In the order of their depth the props lie all over the memory: those that come soon are fetched meanwhile.
static void Prefetch(const RenderPass::Fixed& fixed) {
    for (size_t i = 0; i < fixed.vertices.size(); i += 2) __builtin_prefetch(&fixed.vertices[i]);
    __builtin_prefetch(fixed.corners.data());
}

void Stage::DrawInOrder(const Camera& camera) {
    constexpr size_t SOON = 4;
    std::vector<Item> items = ItemsFor(camera);
    std::vector<MeshItem> meshes = MeshesFor(camera);
    auto item = items.begin();
    for (size_t i = 0; i < meshes.size(); i++) {
        for (; item != items.end() && !meshes[i].ComesBefore(*item); ++item) DrawOne(*item->renderer, camera);
        if (i + SOON < meshes.size()) Prefetch(meshes[i + SOON].mesh->fixed);
        DrawOne(*meshes[i].mesh, *pass);
    }
    for (; item != items.end(); ++item) DrawOne(*item->renderer, camera);
}

// Rounded, so that what lies on one plane keeps its order however the camera is turned.
static int Nearness(const Matrix& view, Vector3 place, float setBack = 0) {
    constexpr float FARTHEST = 1e6f;
    return -int(std::lround(std::clamp(view.Point(place).z + setBack, -FARTHEST, FARTHEST) * 1024));
}

// A byte at a time, and equal ones keep their order. Comparing thousands would take four times as long.
template <class T>
static void SortBy(std::vector<T>& all, int T::*key) {
    if (all.empty()) return;
    auto [least, most] = std::ranges::minmax(all, {}, key);
    uint32_t first = uint32_t(least.*key), range = uint32_t(most.*key) - first;
    std::vector<T> sorted(all.size());
    for (int shift = 0; shift < 32 && range >> shift; shift += 8) {
        auto byteOf = [&](const T& one) { return (uint32_t(one.*key) - first) >> shift & 255; };
        std::array<uint32_t, 256> places{};
        for (const T& one : all) places[byteOf(one)]++;
        std::exclusive_scan(places.begin(), places.end(), places.begin(), 0u);
        for (const T& one : all) sorted[places[byteOf(one)]++] = one;
        all.swap(sorted);
    }
}

std::vector<Stage::MeshItem> Stage::MeshesFor(const Camera& camera) const {
    std::vector<const PlacedMesh*> meshes;
    for (MeshSource* source : MeshSource::All())
        if (source->IsActiveAndEnabled() && Sees(camera, source->object.layer)) source->Offer(camera, meshes);
    Frustum frustum(pass->toScreen);
    for (const Submission& one : submissions)
        if (Sees(camera, one.layer) && frustum.Touches(Moved(one.mesh->KnownBounds(), one.place)))
            meshes.push_back(&one);

    Matrix view = camera.View();
    std::vector<MeshItem> items;
    items.reserve(meshes.size());
    for (const PlacedMesh* one : meshes)
        items.push_back({one->material->queue, Nearness(view, one->place.Position()), one});
    SortBy(items, &MeshItem::nearness);
    SortBy(items, &MeshItem::queue);
    return items;
}

std::vector<Stage::Item> Stage::ItemsFor(const Camera& camera) const {
    Matrix view = camera.View();
    Frustum frustum(pass->toScreen);
    auto rank = [&](auto& one, float setBack = 0) {
        return Item::Rank{one.order, Nearness(view, one.transform.Position(), setBack), one.Id()};
    };

    std::unordered_map<const SceneObject*, SortingGroup*> groups;
    for (SortingGroup* group : SortingGroup::All())
        if (group->IsActiveAndEnabled()) groups[&group->object] = group;

    std::vector<Item> items;
    for (Renderer* one : Renderer::All()) {
        if (!Sees(camera, frustum, *one) || one->IsOverlay() || one->IsDrawnByAnother()) continue;
        Item::Rank own = rank(*one);
        Item item{one->Queue(), own, own, one};
        for (const SceneObject* above = &one->object; above && !groups.empty(); above = above->Parent().Get())
            if (auto group = groups.find(above); group != groups.end())
                item.whole = rank(*group->second, group->second->setBack);
        items.push_back(item);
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
