/*
 * Works out sizes and places only when they are read. A change merely clears marks from a
 * rectangle downwards; the next read goes through UpToDate to Place, which places the parent
 * first, lets the parent's group arrange its children, and then derives its own size and local
 * position. Most setters bring the fields up to date before they compare, because a group may have
 * new values waiting for them. Moved goes the other way and turns a local position back into an
 * anchored one.
 */
#include "engine/ui/Rectangle.h"

#include "engine/core/Reflection.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/ui/LayoutGroup.h"

// A rectangle that is placed has placed ones all the way up; so one that is not has none placed below it,
// and marking can stop there.

// It may come late: what lies below was placed without it, and a group above has to make room.
Rectangle::Rectangle() {
    transform.SetLayout(this);
    for (size_t i = 0; i < object.ChildCount(); i++)
        if (auto* layout = object.Child(i)->transform.GetLayout())
            static_cast<Rectangle*>(layout)->MarkBelow();
    Relayout();
}

Rectangle::~Rectangle() {
    if (transform.GetLayout() == this) transform.SetLayout(nullptr);
}

// The cast holds only as long as Rectangle is the one kind of layout that a transform is given.
Rectangle* Rectangle::Above() const {
    auto parent = object.Parent();
    return parent ? static_cast<Rectangle*>(parent->transform.GetLayout()) : nullptr;
}

LayoutGroup* Rectangle::Group() const {
    auto group = object.GetComponent<LayoutGroup>().Get();
    return group && group->IsEnabled() ? group : nullptr;
}

const Rectangle& Rectangle::UpToDate() const {
    const_cast<Rectangle*>(this)->Place();
    return *this;
}

// Where the pivot would rest with a position of zero. In a parent of 400 by 200 whose pivot is its
// middle, both anchors at (0, 1) give (-200, 100), the upper left corner. It reads the parent's
// size as it stands, so the parent must have been placed.
Vector2 Rectangle::AnchorPoint() const {
    Rectangle* above = Above();
    return above ? (anchorMin + (anchorMax - anchorMin) * pivot - above->pivot) * above->size : Vector2();
}

void Rectangle::Place() {
    // Measuring and arranging may ask for this same rectangle again; while it is being placed,
    // such a read gets the values as they are instead of recursing for ever.
    if (placed || placing) return;
    placing = true;
    Rectangle* above = Above();
    if (above) {
        // The order matters: arranging needs the parent's final size, and may write the anchors,
        // position and relative size that the lines after it use.
        above->Place();
        above->ArrangeChildren();
        // Between anchors 0 and 1 in a parent 400 wide, a relative size of -28 offers 372, which a
        // sizer may still change.
        size = Measure((anchorMax - anchorMin) * above->size + relativeSize);
        transform.PlaceAt({AnchorPoint() + position, transform.LocalPosition().z});
    } else if (auto canvas = object.GetComponent<Canvas>()) {
        canvas->PlaceRoot(*this);
    } else {
        // With neither a parent rectangle nor a canvas there are no anchors to hang from, so the
        // transform keeps its place and position follows it.
        size = Measure(relativeSize);
        position = transform.LocalPosition().XY();
    }
    placing = false;
    placed = true;
}

void Rectangle::ArrangeChildren() {
    if (arranged) return;
    // Set before the work, because a child that is read during Arrange comes back here through
    // Place.
    arranged = true;
    LayoutGroup* group = Group();
    if (!group) return;
    auto children = group->Children();
    auto places = group->Arrange(children, size);
    for (size_t i = 0; i < children.size(); i++) {
        Rectangle& child = *children[i];
        const Rect& place = places[i];
        // The group's places count from the upper left with y downwards, so the child is hung
        // there and y is negated. A place at (10, 20) of 100 by 40 with a middle pivot gives the
        // position (60, -40).
        child.anchorMin = child.anchorMax = {0, 1};
        child.relativeSize = place.Size();
        child.position = {place.x + child.pivot.x * place.width,
                          -place.y - (1 - child.pivot.y) * place.height};
    }
}

// Each enabled sizer is offered what the one before it answered, so the order of the components
// counts.
Vector2 Rectangle::Measure(Vector2 offered) const {
    for (auto& component : object.Components())
        if (auto* sizer = dynamic_cast<Sizer*>(component.get()); sizer && component->IsEnabled())
            offered = sizer->Measure(offered);
    return offered;
}

void Rectangle::Changed() {
    Interface::structure++;
    Relayout();
}

void Rectangle::Relayout() {
    Rectangle* top = this;
    // A group may take its size from its children, so a change spreads upwards through an unbroken
    // chain of parents with groups.
    for (Rectangle* above = Above(); above && above->Group(); above = above->Above()) top = above;
    MarkBelow();  // it may have been placed elsewhere, before it came here
    top->MarkBelow();
    top->transform.Invalidate();
}

void Rectangle::MarkBelow() {
    if (!placed) return;
    placed = arranged = false;
    for (size_t i = 0; i < object.ChildCount(); i++)
        if (auto* layout = object.Child(i)->transform.GetLayout())
            static_cast<Rectangle*>(layout)->MarkBelow();
}

void Rectangle::Moved(Vector3 local) {
    if (!placed) Place();
    // The reverse of the sum in Place, so that the next layout arrives at the same spot.
    position = local.XY() - AnchorPoint();
    transform.PlaceAt(local);
}

Vector2 Rectangle::AnchorMin() const { return UpToDate().anchorMin; }
Vector2 Rectangle::AnchorMax() const { return UpToDate().anchorMax; }
Vector2 Rectangle::AnchoredPosition() const { return UpToDate().position; }
Vector2 Rectangle::RelativeSize() const { return UpToDate().relativeSize; }
Vector2 Rectangle::Size() const { return UpToDate().size; }

void Rectangle::SetAnchors(Vector2 min, Vector2 max) {
    // The first comparison brings all fields up to date, so anchorMax can be read directly after
    // it.
    if (UpToDate().anchorMin == min && anchorMax == max) return;
    anchorMin = min;
    anchorMax = max;
    Relayout();
}

void Rectangle::SetPivot(Vector2 newPivot) {
    if (pivot == newPivot) return;
    UpToDate();
    pivot = newPivot;
    Relayout();
}

void Rectangle::SetAnchoredPosition(Vector2 newPosition) {
    if (UpToDate().position == newPosition) return;
    Vector3 local = transform.LocalPosition();
    // Only the difference is added: from 10 to 25 the local place moves by 15, whatever the
    // anchors are.
    transform.SetLocalPosition({local.XY() + newPosition - position, local.z});
}

void Rectangle::SetRelativeSize(Vector2 newSize) {
    if (UpToDate().relativeSize == newSize) return;
    relativeSize = newSize;
    Relayout();
}

// The space between the anchors stays as it is, so the difference goes into the relative size. At
// 372 wide with a relative size of -28, asking for 300 gives -100.
void Rectangle::SetSize(Vector2 newSize) { SetRelativeSize(RelativeSize() + newSize - size); }

Vector2 Rectangle::OffsetMin() const { return UpToDate().position - relativeSize * pivot; }
Vector2 Rectangle::OffsetMax() const { return OffsetMin() + relativeSize; }

void Rectangle::SetOffsets(Vector2 min, Vector2 max) {
    // A margin of 14 arrives as (14, 14) and (-14, -14): the relative size becomes -28 each way,
    // and the position with a middle pivot 0.
    SetRelativeSize(max - min);
    SetAnchoredPosition(min + (max - min) * pivot);
}

void Rectangle::FillParent(float margin) {
    SetAnchors({0, 0}, {1, 1});
    SetOffsets({margin, margin}, {-margin, -margin});
}

Rect Rectangle::Area() const {
    Vector2 now = Size();
    return {-pivot.x * now.x, -pivot.y * now.y, now.x, now.y};
}

std::array<Vector3, 4> Rectangle::Corners() const {
    Rect area = Area();
    Vector2 min = area.Min(), max = area.Max();
    const Matrix& world = transform.ToWorld();
    return {world.Point(min), world.Point(Vector2{min.x, max.y}), world.Point(max),
            world.Point(Vector2{max.x, min.y})};
}

Ref<Canvas> Rectangle::GetCanvas() const {
    Ref<Canvas> canvas;
    for (Ref<SceneObject> above = &object; above; above = above->Parent())
        if (auto one = above->GetComponent<Canvas>()) canvas = one;
    return canvas;
}

std::optional<Vector2> Rectangle::FromScreen(Vector2 point) const {
    auto canvas = GetCanvas();
    // Without a canvas, world units are taken as screen pixels, and the ray runs straight ahead
    // from the point.
    return OnRay(canvas ? canvas->RayThrough(point) : Ray{{point, -OVERLAY_DEPTH}, Vector3::Forward});
}

// Where the ray meets the plane of the rectangle's two axes.
std::optional<Vector2> Rectangle::OnRay(const Ray& ray) const {
    UpToDate();
    const float* m = transform.ToWorld().m;
    Vector3 right(m[0], m[1], m[2]), up(m[4], m[5], m[6]), normal = Cross(right, up);
    float facing = Dot(normal, ray.direction);
    // The ray runs along the plane and has no single point on it; a negative distance below means
    // that the plane lies behind its start.
    if (std::abs(facing) < 1e-9f) return {};
    Vector3 from = transform.ToWorld().Position();
    float distance = Dot(normal, from - ray.origin) / facing;
    if (distance < 0) return {};
    Vector3 offset = ray.At(distance) - from;
    float square = normal.SquaredLength();
    // Splits the offset into shares of the two axes, which also holds when they are scaled or not
    // at right angles. With right (2, 0, 0), up (0, 2, 0) and an offset of (6, 4, 0), the normal
    // is (0, 0, 4) and the result (3, 2).
    return Vector2{Dot(Cross(offset, up), normal) / square, Dot(Cross(right, offset), normal) / square};
}

Vector2 Rectangle::ShareToScreen(Vector2 share) const {
    Vector3 point = transform.PointToWorld(Area().Min() + Area().Size() * share);
    auto canvas = GetCanvas();
    auto camera = canvas ? canvas->GetCamera() : nullptr;
    return (camera ? camera->WorldToScreen(point) : point).XY();
}

bool Rectangle::ContainsScreen(Vector2 point) const {
    auto local = FromScreen(point);
    return local && Area().Contains(*local);
}

void Rectangle::SetIgnoresGroup(bool ignores) {
    if (ignoresGroup == ignores) return;
    ignoresGroup = ignores;
    Relayout();
}

REFLECT(Rectangle) {
    PROPERTY(ignoresGroup, IgnoresGroup, SetIgnoresGroup);  // first, or a copy is moved by its group
    // Short forms for content. They come first, so that in a copy the others have the last word.
    PROPERTY(fill, Margin, FillParent);
    // Reads the lower left anchor alone; for spread anchors, the two below restore both.
    PROPERTY(anchor, AnchorMin, SetAnchor);

    PROPERTY(anchorMin, AnchorMin, SetAnchorMin);
    PROPERTY(anchorMax, AnchorMax, SetAnchorMax);
    PROPERTY(pivot, Pivot, SetPivot);
    PROPERTY(position, AnchoredPosition, SetAnchoredPosition);
    // This is the relative size, while the operation SetSize takes the size as laid out.
    PROPERTY(size, RelativeSize, SetRelativeSize);
    OPERATION(SetAnchoredPosition);
    OPERATION(SetSize);
}
