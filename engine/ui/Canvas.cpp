/*
 * Lays a canvas out on the screen, before a camera or in the world, and gathers the graphics below
 * it into few triangle batches, drawn in order with the meshes and sprites among them. Prepare
 * comes first, for drawing as for pointer queries: it lays out anew when the screen, camera or
 * parent changed, and collects the entries anew when the object tree did. Draw then looks for
 * graphics that moved or changed and lets Rebuild sketch them, cut them at the masks and fill the
 * batches. This state is kept in Picture. The triangles are in the canvas's own space, and its
 * transform is applied when drawing.
 */
#include "engine/ui/Canvas.h"

#include <cmath>

#include "engine/core/Reflection.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Interface.h"
#include "engine/ui/ScrollView.h"

namespace {
// One of the areas that cut off what lies outside them, as a parallelogram on the canvas.
struct Window {
    // Right and up are whole edges, not unit vectors, and need not stand at right angles, since a
    // rectangle may be turned and stretched by those above it.
    Vector2 corner, right, up;

    explicit Window(const Rectangle& rectangle, const Matrix& toCanvas) {
        Rect area = rectangle.Area();
        Matrix place = toCanvas * rectangle.transform.ToWorld();
        corner = place.Point(area.Min()).XY();
        right = place.Direction(Vector2{area.width, 0}).XY();
        up = place.Direction(Vector2{0, area.height}).XY();
    }
    // How far inside each of the four edges; negative outside.
    void Distances(Vector2 point, float (&inside)[4]) const {
        Vector2 offset = point - corner;
        // Solves offset = x * right + y * up, so the distances are shares of the window's width
        // and height, not lengths. With right (200, 0), up (0, 100) and offset (50, 120), x is
        // 0.25 and y is 1.2, which gives 0.25, 0.75, 1.2 and -0.2: outside the last edge. A window
        // without area yields -1 for both, and so cuts everything off.
        float whole = Cross(right, up);
        float x = whole == 0 ? -1 : Cross(offset, up) / whole,
              y = whole == 0 ? -1 : Cross(right, offset) / whole;
        inside[0] = x;
        inside[1] = 1 - x;
        inside[2] = y;
        inside[3] = 1 - y;
    }
};

struct Corner {
    Vector3 place;
    Vector2 uv;
    Color32 color;
};

Corner Between(const Corner& a, const Corner& b, float share) {
    return {Lerp(a.place, b.place, share), Lerp(a.uv, b.uv, share),
            Lerp(Color(a.color), Color(b.color), share)};
}

// Cuts a convex shape at one edge after the other, each round working on what the last one left.
// The distances change evenly along a side, so they tell where it crosses the edge: with 0.25 at
// one end and -0.75 at the other, a quarter of the way along. A triangle can grow to seven
// corners.
void Cut(std::vector<Corner>& shape, const Window& window) {
    for (int edge = 0; edge < 4 && !shape.empty(); edge++) {
        std::vector<Corner> kept;
        for (size_t i = 0; i < shape.size(); i++) {
            // The corner after the last is the first, which closes the shape. Both are references
            // into it, so it is replaced only after the round.
            const Corner &a = shape[i], &b = shape[(i + 1) % shape.size()];
            float insideA[4], insideB[4];
            window.Distances(a.place.XY(), insideA);
            window.Distances(b.place.XY(), insideB);
            float one = insideA[edge], other = insideB[edge];
            if (one >= 0) kept.push_back(a);
            // The signs differ here, so the divisor is not zero.
            if ((one >= 0) != (other >= 0)) kept.push_back(Between(a, b, one / (one - other)));
        }
        shape = std::move(kept);
    }
}

// A part of a canvas's transform that the screen decides for as long as the canvas is not in the world.
template <class T>
struct Imposed {
    // What the canvas would have by itself, and what was imposed on it most recently.
    T own = {}, last = {};

    // Own compares with last, so it must be asked before last is overwritten. With an own scale of
    // 1, Set(1, 0.5) remembers 1 and imposes 0.5, and Set(0.5, 0.6) still remembers 1. Had
    // somebody written 2 in between, Set(2, 0.6) would remember 2.
    T Set(T now, T wanted) {
        own = Own(now);
        return last = wanted;
    }
    // Afterwards own and last are the same, so releasing again changes nothing.
    T Release(T now) { return Set(now, Own(now)); }
    T Own(T now) const { return now == last ? own : now; }  // else somebody has set it since
};

struct Box {
    // Inside out, so that the first point sets both ends and an empty box overlaps nothing.
    Vector2 min{1e9f, 1e9f}, max{-1e9f, -1e9f};

    void Add(Vector2 p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y)};
    }
    bool Overlaps(const Box& o) const {
        // Boxes that merely touch do not overlap, so neighbours side by side do not keep each
        // other out of a batch.
        return min.x < o.max.x && o.min.x < max.x && min.y < o.max.y && o.min.y < max.y;
    }
};
}  // namespace

// The entries are everything visible, in the order of drawing. Their triangles are gathered into few
// batches, and only gathered anew when one of them looks different or has moved.
struct Canvas::Picture {
    struct Entry {
        Ref<Graphic> graphic;
        Ref<Renderer> renderer;  // a mesh or a sprite between the graphics
        std::vector<Rectangle*> windows;
        float alpha = 1;
        bool catchesPointer = true;
        // Of the graphic's transform when Draw last looked; another number means that it has
        // moved.
        unsigned version = 0;
        bool wasDrawn = false;  // in the batches

        float Opacity() const { return graphic ? alpha * graphic->Tint().a : 0; }
    };
    struct Batch {
        Ref<Renderer> renderer;
        std::shared_ptr<Texture> texture;
        // The look is the material that the graphic asked for, if any, and is compared when runs
        // are joined. The other is what the batch is drawn with, and has the texture set.
        std::shared_ptr<Material> look, material;
        std::shared_ptr<Mesh> mesh;
        // One for each run in the batch, to tell whether a later run may be drawn beneath it.
        std::vector<Box> boxes;
    };
    std::vector<Entry> entries;
    std::vector<Batch> batches;
    std::vector<std::pair<Ref<SceneObject>, size_t>> watched;  // how many components and children they had
    unsigned structure = 0;
    std::vector<std::shared_ptr<Material>> materials;  // these three are used again
    std::vector<std::shared_ptr<Mesh>> meshes;
    std::vector<Corner> corners;
    bool stale = true;

    // All that decides where the canvas lies and how large it is.
    struct Placing {
        // A new value that PlaceRoot or ScaleFactor depends on needs a field here, or Prepare will
        // not notice its change.
        CanvasPlace place = CanvasPlace::Overlay;
        Vector2 screen, referenceSize;
        float matchHeight = 0, distance = 0;
        unsigned cameraVersion = 0, parentVersion = 0;
        float cameraSize = 0, fieldOfView = 0;
        bool orthographic = false;
        bool operator==(const Placing&) const = default;
    };
    Placing placing;            // that it was laid out for
    Imposed<Vector2> position;  // apart from the depth, as its rectangle sets it
    Imposed<float> depth;
    Imposed<Vector3> scale;
    Imposed<Quaternion> rotation;

    void Add(const Sketch::Run& run, const Entry& entry, const Matrix& place, Color32 tint,
             const std::vector<Window>& windows);
    Batch& BatchFor(const Sketch::Run& run, const Box& box);
    std::shared_ptr<Mesh> SpareMesh();
    void Collect(Canvas& canvas, SceneObject& object, Entry inherited);
};

Canvas::Canvas() : picture(std::make_unique<Picture>()) {
    alwaysDrawn = true;  // what lies on it may reach beyond it
}
// Defined here because Picture is incomplete in the header, where unique_ptr could not delete it.
Canvas::~Canvas() = default;

void Canvas::OnCreate() { object.GetOrAddComponent<Rectangle>()->Relayout(); }
void Canvas::OnEnable() { Interface::Get().canvases.push_back(this); }
void Canvas::OnDisable() { std::erase(Interface::Get().canvases, this); }

Ref<Camera> Canvas::GetCamera() const {
    if (place == CanvasPlace::Overlay) return {};
    return camera ? camera : Camera::Main();
}

Ray Canvas::RayThrough(Vector2 point) const {
    auto seenBy = GetCamera();
    // World positions on an overlay are pixels, so the ray starts at the point itself, in front of
    // all that the overlay's depth allows, and runs straight ahead.
    return seenBy ? seenBy->ScreenToRay(point) : Ray{{point, -OVERLAY_DEPTH}, Vector3::Forward};
}

float Canvas::ScaleFactor() const {
    if (place == CanvasPlace::World || referenceSize.x <= 0 || referenceSize.y <= 0) return 1;
    auto seenBy = GetCamera();
    Vector2 pixels = seenBy ? seenBy->PixelSize() : Graphics::ScreenSize();
    // A longer screen only has more room, or its short side would lack it.
    constexpr float LONGEST = 16 / 9.0f;
    // At 3440 x 1440 the width counts as 2560, so both sides give 1.33 for a reference of 1920 x
    // 1080. PlaceRoot divides the real 3440 by it, and the canvas becomes 2580 units wide.
    pixels = {std::min(pixels.x, pixels.y * LONGEST), std::min(pixels.y, pixels.x * LONGEST)};
    // Blended as logarithms, so that halfway between the factors 1 and 4 lies 2 and not 2.5.
    float width = std::log2(pixels.x / referenceSize.x), height = std::log2(pixels.y / referenceSize.y);
    return std::exp2(Lerp(width, height, matchHeight));
}

void Canvas::SetPlace(CanvasPlace newPlace) {
    place = newPlace;
    if (auto rectangle = GetComponent<Rectangle>()) rectangle->Relayout();
}

// In the world, whatever lies above it.
void Canvas::Impose(Vector3 position, Quaternion rotation, float scale) {
    Vector3 scales = Vector3::One * scale;
    if (auto parent = object.Parent()) {
        Vector3 above = parent->transform.Scale();
        // The transform is set in local values, so the parent's part is taken out of each: below a
        // parent with a scale of 2, the local scale is halved.
        position = parent->transform.PointToLocal(position);
        rotation = parent->transform.Rotation().Inverse() * rotation;
        scales = {scale / above.x, scale / above.y, scale / above.z};
    }
    transform.SetLocalScale(picture->scale.Set(transform.LocalScale(), scales));
    transform.SetLocalRotation(picture->rotation.Set(transform.LocalRotation(), rotation));
    Vector3 now = transform.LocalPosition();
    transform.PlaceAt(
        {picture->position.Set(now.XY(), position.XY()), picture->depth.Set(now.z, position.z)});
}

// Every canvas begins as an overlay, and may be laid out before it hears that it is none.
void Canvas::ReturnToOwnPlace() {
    transform.SetLocalScale(picture->scale.Release(transform.LocalScale()));
    transform.SetLocalRotation(picture->rotation.Release(transform.LocalRotation()));
    Vector3 now = transform.LocalPosition();
    transform.PlaceAt({picture->position.Release(now.XY()), picture->depth.Release(now.z)});
}

void Canvas::PlaceRoot(Rectangle& rectangle) {
    auto seenBy = GetCamera();
    Vector2 pixels = seenBy ? seenBy->PixelSize() : Graphics::ScreenSize();
    float scale = ScaleFactor();
    // In canvas units, which the scale turns back into pixels: 2560 x 1440 at a factor of 1.33
    // gives 1920 x 1080. A canvas in the world, or one that finds no camera to stand before, gets
    // its relative size further down instead.
    rectangle.size = pixels / scale;
    if (place == CanvasPlace::Overlay) {
        // A pivot of (0.5, 0.5) on a screen of 1920 x 1080 comes to lie at (960, 540).
        Impose(pixels * rectangle.pivot, {}, scale);
    } else if (place == CanvasPlace::Camera && seenBy) {
        const Transform& eye = seenBy->transform;
        // The height that the camera sees at this distance: at 10 with a field of view of 60
        // degrees, 2 * 10 * tan(30°) = 11.55. Divided by the height in pixels it gives the size of
        // one pixel in the world, so the canvas fills the view at whatever distance.
        float visible = seenBy->orthographic
                            ? seenBy->size * 2
                            : 2 * distance * std::tan(seenBy->fieldOfView * DEGREES_TO_RADIANS / 2);
        float pixel = visible / pixels.y;
        Vector2 offset = pixels * pixel * (rectangle.pivot - Vector2{0.5f, 0.5f});
        Impose(eye.Position() + eye.Rotation() * Vector3(offset, distance), eye.Rotation(), scale * pixel);
    } else {
        ReturnToOwnPlace();
        rectangle.size = rectangle.relativeSize;
    }
    // Keeps the rectangle in step with the transform, whose place was decided above.
    rectangle.position = transform.LocalPosition().XY();
}

Bounds Canvas::GetBounds() const {
    auto corners = object.GetComponent<Rectangle>()->Corners();
    Bounds bounds{corners[0], {}};
    for (Vector3 corner : corners) bounds.Encapsulate(corner);
    return bounds;
}

void Canvas::Prepare() {
    auto seenBy = GetCamera();
    // Imposed values are local to the parent, so its movement calls for a new layout too. In the
    // world a canvas keeps its own local place and simply moves along.
    auto parent = place == CanvasPlace::World ? nullptr : object.Parent();
    Picture::Placing placing{.place = place,
                             .screen = seenBy ? seenBy->PixelSize() : Graphics::ScreenSize(),
                             .referenceSize = referenceSize,
                             .matchHeight = matchHeight,
                             .distance = distance,
                             .parentVersion = parent ? parent->transform.Version() : 0};
    if (seenBy) {
        placing.cameraVersion = seenBy->transform.Version();
        placing.cameraSize = seenBy->size;
        placing.fieldOfView = seenBy->fieldOfView;
        placing.orthographic = seenBy->orthographic;
    }
    if (placing != picture->placing) {
        picture->placing = placing;
        object.GetComponent<Rectangle>()->Relayout();
    }

    // The tree counts as changed when Interface's number differs, or when a watched object is gone
    // or has another number of parts. Whether it is gone must be asked first, as the counts are
    // read through it.
    bool same = picture->structure == Interface::structure;
    for (auto& [one, parts] : picture->watched)
        same = same && one && one->Components().size() + one->ChildCount() == parts;
    if (!same) CollectEntries();
}

void Canvas::CollectEntries() {
    Picture& p = *picture;
    p.structure = Interface::structure;
    p.entries.clear();
    p.watched.clear();
    p.stale = true;
    p.Collect(*this, object, {});
}

// The object's own pictures and then all below it, with what they have from those above.
void Canvas::Picture::Collect(Canvas& canvas, SceneObject& object, Entry inherited) {
    // The inherited entry is a copy, so what a group or mask adds reaches the children but not the
    // siblings. An inactive object is not watched, so the counts do not tell of its return.
    if (!object.IsActiveSelf()) return;
    watched.push_back({&object, object.Components().size() + object.ChildCount()});
    auto group = object.GetComponent<GraphicGroup>();
    // Hidden counts even while the group itself is disabled. The renderers below are handed over
    // all the same, but get no entry, so this canvas does not draw them.
    if (group && group->hidden) {
        for (auto& renderer : object.GetComponentsInChildren<Renderer>(true))
            if (renderer.Get() != &canvas) renderer->HandOverTo(canvas);
        return;
    }
    if (group && group->IsEnabled()) {
        bool alone = group->ignoresParents;
        // Alphas multiply on the way down: 0.5 within 0.5 gives 0.25, or stays 0.5 if the group
        // ignores its parents.
        inherited.alpha = alone ? group->alpha : inherited.alpha * group->alpha;
        inherited.catchesPointer = group->catchesPointer && (alone || inherited.catchesPointer);
    }

    for (auto& component : object.Components()) {
        auto* graphic = dynamic_cast<Graphic*>(component.get());
        auto* renderer = dynamic_cast<Renderer*>(component.get());
        // A disabled graphic gets no entry, but a disabled renderer does: Draw asks it again each
        // time.
        if ((!graphic && !renderer) || renderer == &canvas || (graphic && !graphic->IsEnabled())) continue;
        if (renderer) renderer->HandOverTo(canvas);  // also while it is disabled
        Entry& own = entries.emplace_back(inherited);
        own.graphic = graphic;
        own.renderer = renderer;
    }

    // Comes after the object's own entries, so a mask cuts what lies below it but not the graphic
    // beside it.
    auto mask = object.GetComponent<Mask>();
    if (mask && mask->IsEnabled())
        if (auto window = object.GetComponent<Rectangle>()) inherited.windows.push_back(window.Get());
    // Sorting begins here, so the object's own entries stay in front of the list. Graphics count
    // as order 0, and equal ones keep the order of the tree.
    size_t firstBelow = entries.size();
    for (size_t i = 0; i < object.ChildCount(); i++) Collect(canvas, *object.Child(i), inherited);
    // A figure's parts keep their order, whichever bone they are on.
    if (object.GetComponent<SortingGroup>())
        std::ranges::stable_sort(entries.begin() + firstBelow, entries.end(), {},
                                 [](auto& entry) { return entry.renderer ? entry.renderer->order : 0; });
}

std::shared_ptr<Mesh> Canvas::Picture::SpareMesh() {
    for (auto& mesh : meshes) {
        // A batch still holds it. Rebuild empties the batches first, which sets the meshes free to
        // be filled again.
        if (mesh.use_count() > 1) continue;
        mesh->Clear();
        return mesh;
    }
    return meshes.emplace_back(std::make_shared<Mesh>());
}

Canvas::Picture::Batch& Canvas::Picture::BatchFor(const Sketch::Run& run, const Box& box) {
    // An earlier batch will do when nothing in between lies under or over this.
    constexpr int FAR_ENOUGH = 6;
    // Joining an earlier batch means being drawn beneath those after it, so the search ends at one
    // that overlaps, or at a renderer, for which no boxes are kept. For icon, text, icon, with the
    // second icon clear of the text, two batches do instead of three.
    for (int i = int(batches.size()) - 1, looked = 0; i >= 0 && looked < FAR_ENOUGH; i--, looked++) {
        Batch& batch = batches[i];
        if (batch.renderer) break;
        if (batch.texture == run.texture && batch.look == run.material) return batch;
        if (std::any_of(batch.boxes.begin(), batch.boxes.end(), [&](auto& one) { return one.Overlaps(box); }))
            break;
    }
    std::shared_ptr<Material> material;
    for (auto& one : materials)
        if (one->texture == run.texture && (!run.material || one->shader == run.material->shader))
            material = one;
    if (!material || run.material) {
        // A given material is copied, as setting the texture would otherwise alter it for whoever
        // else uses it. Only the plain ones go into the list, to be found again by their texture.
        material = run.material ? run.material->Copy() : std::make_shared<Material>("Shaders/Sprite");
        material->texture = run.texture;
        if (!run.material) materials.push_back(material);
    }
    // Adding a batch may move the others in memory, so the reference is good only until the next
    // one is added.
    return batches.emplace_back(Batch{{}, run.texture, run.material, material, SpareMesh(), {}});
}

void Canvas::Picture::Add(const Sketch::Run& run, const Entry& entry, const Matrix& place, Color32 tint,
                          const std::vector<Window>& windows) {
    auto shade = [tint](Color32 c) {
        if (tint == Color32(255, 255, 255)) return c;
        // Adding 127 rounds to the nearest: 128 * 128 gives 64, and 255 leaves the other value as
        // it is.
        auto times = [](int a, int b) { return uint8_t((a * b + 127) / 255); };
        return Color32(times(c.r, tint.r), times(c.g, tint.g), times(c.b, tint.b), times(c.a, tint.a));
    };
    corners.clear();
    Box box;
    for (auto& corner : run.corners) {
        corners.push_back({place.Point(corner.place), corner.uv, shade(corner.color)});
        box.Add(corners.back().place.XY());
    }

    // Windows are convex, so a run with all corners inside lies inside as a whole and is copied
    // with its shared corners. Otherwise each triangle is cut by itself and brings its own
    // corners.
    bool whole = true;
    for (auto& window : windows)
        for (auto& corner : corners) {
            float inside[4];
            window.Distances(corner.place.XY(), inside);
            whole = whole && *std::min_element(inside, inside + 4) >= 0;
        }
    Batch& batch = BatchFor(run, box);
    batch.boxes.push_back(box);
    Mesh& mesh = *batch.mesh;
    auto add = [&mesh](const Corner& corner) {
        mesh.vertices.push_back(corner.place);
        mesh.uvs.push_back(corner.uv);
        mesh.colors.push_back(corner.color);
    };
    uint32_t first = uint32_t(mesh.vertices.size());
    if (whole) {
        for (auto& corner : corners) add(corner);
        for (uint32_t corner : run.triangles) mesh.triangles.push_back(first + corner);
        return;
    }
    std::vector<Corner> shape;
    for (size_t i = 0; i + 2 < run.triangles.size(); i += 3) {
        shape = {corners[run.triangles[i]], corners[run.triangles[i + 1]], corners[run.triangles[i + 2]]};
        for (auto& window : windows) Cut(shape, window);
        first = uint32_t(mesh.vertices.size());
        for (auto& corner : shape) add(corner);
        // The cut shape is still convex, so a fan from its first corner fills it: five corners
        // give 0 1 2, 0 2 3 and 0 3 4. An empty shape adds nothing.
        for (uint32_t k = 2; k < shape.size(); k++)
            mesh.triangles.insert(mesh.triangles.end(), {first, first + k - 1, first + k});
    }
}

void Canvas::Rebuild() {
    Picture& p = *picture;
    p.stale = false;
    p.batches.clear();
    Matrix toCanvas = transform.ToLocal();
    for (auto& entry : p.entries) {
        if (entry.renderer) {
            p.batches.push_back({entry.renderer});
            continue;
        }
        // A transparent graphic is not sketched and keeps its changed mark, so it is drawn afresh
        // once it can be seen.
        entry.wasDrawn = entry.Opacity() > 0;
        if (!entry.wasDrawn) continue;
        Graphic& graphic = *entry.graphic;
        Rectangle& rectangle = graphic.Area();
        Vector2 size = rectangle.Size();
        // A mere move keeps the sketch; only placing and cutting are done again.
        if (graphic.changed || !(graphic.sketchedSize == size)) {
            graphic.changed = false;
            graphic.sketchedSize = size;
            graphic.sketch.Clear();
            graphic.Draw(graphic.sketch);
        }
        Color tint = graphic.tint;
        tint.a = entry.Opacity();
        std::vector<Window> windows;
        for (Rectangle* window : entry.windows) windows.emplace_back(*window, toCanvas);
        Matrix place = toCanvas * rectangle.transform.ToWorld();
        if (graphic.sketch.sharpFrom && IsOverlay()) {
            // Moves the whole sketch so that this point falls on a full pixel. At x = 100.3 it is
            // off by -0.3 pixels, which at a scale factor of 1.5 makes -0.2 canvas units.
            Vector3 pixel = rectangle.transform.PointToWorld(*graphic.sketch.sharpFrom);
            Vector3 shift =
                toCanvas.Direction({std::round(pixel.x) - pixel.x, std::round(pixel.y) - pixel.y});
            place.m[12] += shift.x;
            place.m[13] += shift.y;
        }
        for (auto& run : graphic.sketch.Runs()) p.Add(run, entry, place, tint, windows);
    }
    // Only after all entries, since a later graphic may still have joined an earlier batch.
    for (auto& batch : p.batches)
        if (batch.mesh) batch.mesh->Changed();
    // Else a canvas would hold every picture that it ever showed.
    std::erase_if(p.materials, [](auto& material) { return material.use_count() == 1; });
}

void Canvas::Draw(const Camera& drawing) {
    if (place == CanvasPlace::Camera && GetCamera().Get() != &drawing) return;
    Prepare();
    Picture& p = *picture;
    for (auto& entry : p.entries) {
        if (!entry.graphic) continue;
        Graphic* graphic = entry.graphic.Get();
        unsigned version = graphic->Area().transform.Version();
        // A graphic that changed while invisible, and still is, costs no rebuild. One that has
        // just become transparent was drawn before, and has to leave the batches.
        p.stale |= (graphic->changed && (entry.wasDrawn || entry.Opacity() > 0)) || version != entry.version;
        entry.version = version;
    }
    if (p.stale) Rebuild();
    for (auto& batch : p.batches) {
        if (batch.renderer) {
            // Asked anew, as it may have been switched off or moved elsewhere since it was
            // collected.
            if (batch.renderer->IsActiveAndEnabled() && batch.renderer->IsBelow(*this))
                batch.renderer->Draw(drawing);
        } else if (batch.mesh && !batch.mesh->triangles.empty()) {
            Graphics::DrawNow(*batch.mesh, transform.ToWorld(), *batch.material);
        }
    }
}

void Canvas::Collect(const Ray& ray, std::vector<Ref<SceneObject>>& found) {
    Prepare();
    // From the last entry, which is drawn on top, back to the first. Opacity plays no part, so a
    // fully transparent graphic can still catch the pointer.
    for (size_t i = picture->entries.size(); i-- > 0;) {
        auto& entry = picture->entries[i];
        if (!entry.graphic || !entry.catchesPointer || !entry.graphic->catchesPointer) continue;
        auto hit = [&ray](Rectangle& rectangle) {
            auto point = rectangle.OnRay(ray);
            return point && rectangle.Area().Contains(*point);
        };
        if (!hit(entry.graphic->Area())) continue;
        if (!std::all_of(entry.windows.begin(), entry.windows.end(),
                         [&](auto* window) { return hit(*window); }))
            continue;
        Ref<SceneObject> object = &entry.graphic->object;
        // Graphics on the same object follow one another, so comparing with the last one found
        // keeps it from appearing twice.
        if (found.empty() || found.back() != object) found.push_back(object);
    }
}

std::vector<Rect> Canvas::SeenBeforeWorld() {
    std::vector<Rect> pieces;
    for (Canvas* canvas : Interface::Get().canvases) {
        if (!canvas->IsOverlay()) continue;
        canvas->Prepare();
        for (auto& entry : canvas->picture->entries) {
            if (!entry.graphic || !entry.graphic->takesRoom) continue;
            if (entry.alpha * entry.graphic->color.Get().a <= 0) continue;
            Box box;
            // A turned graphic gives the upright box around it, and masks do not make it smaller.
            for (Vector3 corner : entry.graphic->Area().Corners()) box.Add(corner.XY());
            pieces.push_back(Rect::FromCorners(box.min, box.max));
        }
    }
    return pieces;
}

REFLECT(Canvas) {
    PROPERTY(place, GetPlace, SetPlace);
    FIELD(camera);
    FIELD(distance);
    FIELD(referenceSize);
    FIELD(matchHeight);
    FIELD(order);
    FIELD(queue);
}
