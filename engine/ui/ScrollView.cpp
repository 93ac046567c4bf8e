/*
 * Slides a content rectangle about inside a viewport, by dragging, wheel or code, and lets a
 * handle show where it is. Movement goes through MoveTo, which keeps the content within its
 * limits, and Tell then updates the handle and raises the event if the position is a new one. A
 * drag leaves a speed behind that OnLateFrame uses up. Content builds the parts if there are none;
 * until then moving does nothing.
 */
#include "engine/ui/ScrollView.h"

#include <cmath>

#include "engine/core/Reflection.h"
#include "engine/core/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/Interface.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Look.h"

void Mask::OnEnable() { Interface::structure++; }
void Mask::OnDisable() { Interface::structure++; }

// The content's lower left corner, from the viewport's: 0 or less in each way that it can be moved.
Vector2 ScrollView::Offset() const {
    if (!content || !viewport) return {};
    const Transform& place = content->transform;
    // The local position is that of the pivot, so the scaled way from there to the lower left
    // corner is added. This needs the content to be a direct child of the viewport.
    Vector2 corner = place.LocalPosition().XY() + content->Area().Min() * place.LocalScale().XY();
    return corner - viewport->Area().Min();
}

Vector2 ScrollView::Hidden() const {
    if (!content || !viewport) return {};
    // Content 300 high in a viewport of 200 hides 100; smaller content hides 0, never less.
    Vector2 more = content->Size() * content->transform.LocalScale().XY() - viewport->Size();
    return {std::max(0.0f, more.x), std::max(0.0f, more.y)};
}

Vector2 ScrollView::Position() const {
    Vector2 hidden = Hidden();
    if (!content || !viewport) return {0, 1};
    // With 100 hidden, an offset of -25 is the position 0.25. Where nothing is hidden, a fixed
    // value avoids dividing by zero.
    Vector2 offset = Offset();
    // What fits altogether rests at its start.
    return {hidden.x > 0 ? Clamp01(-offset.x / hidden.x) : 0,
            hidden.y > 0 ? Clamp01(-offset.y / hidden.y) : 1};
}

void ScrollView::SetPosition(Vector2 position) {
    Vector2 hidden = Hidden();
    // Otherwise a glide still under way would carry the content off from the position just set.
    speed = {};
    MoveTo({-Clamp01(position.x) * hidden.x, -Clamp01(position.y) * hidden.y});
    Tell();
}

Vector2 ScrollView::HandleShare() const {
    if (!content || !viewport) return {1, 1};
    Vector2 whole = content->Size() * content->transform.LocalScale().XY(), part = viewport->Size();
    return {whole.x > part.x ? part.x / whole.x : 1, whole.y > part.y ? part.y / whole.y : 1};
}

void ScrollView::MoveTo(Vector2 offset) {
    if (!content || !viewport) return;
    Vector2 hidden = Hidden(),
            room = viewport->Size() - content->Size() * content->transform.LocalScale().XY();
    // Content that is smaller hangs from the top.
    Vector2 wanted{hidden.x > 0 ? std::clamp(offset.x, -hidden.x, 0.0f) : 0,
                   hidden.y > 0 ? std::clamp(offset.y, -hidden.y, 0.0f) : room.y};
    Vector2 move = wanted - Offset();
    if (!horizontal) move.x = 0;
    if (!vertical) move.y = 0;
    // OnLateFrame calls this every frame, so moves of less than a thousandth are dropped and a
    // resting content is not written again.
    if (move.SquaredLength() < 1e-6f) return;
    content->SetAnchoredPosition(content->AnchoredPosition() + move);
}

void ScrollView::Tell() {
    ShowHandle();
    Vector2 now = Position();
    if (now == told) return;
    // Stored before the event, so a listener that sets the position again is compared with the new
    // one.
    told = now;
    changed.Raise(now);
}

void ScrollView::ShowHandle() {
    if (!handle) return;
    // The handle travels over what its own length leaves free: with a share of 0.25, position 1
    // puts it from 0.75 to 1 and position 0 from 0 to 0.25.
    float share = HandleShare().y, start = Position().y * (1 - share);
    handle->SetAnchors({0, start}, {1, start + share});
    handle->object.SetActive(share < 1);
}

void ScrollView::OnCreate() { object.GetOrAddComponent<Rectangle>(); }

void ScrollView::OnStart() {
    Content();
    // The position at the start counts as told, so the event waits for a real change.
    told = Position();
    ShowHandle();
}

void ScrollView::OnLateFrame() {
    if (!content || !viewport) return;
    constexpr float FRICTION = 5;
    if (!dragging && speed.SquaredLength() > 1) {
        MoveTo(Offset() + speed * Time::RealDelta());
        // The exponential makes the glide fade alike at any frame rate: less than a hundredth of
        // the speed is left after a second.
        speed *= std::exp(-FRICTION * Time::RealDelta());
    } else {
        MoveTo(Offset());  // it or its window may have another size now
    }
    Tell();
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
    Vector2 way = event.position - event.pressPosition;
    bool sideways = std::abs(way.x) > std::abs(way.y);
    // A drag along a way that this view does not move goes on, but only if another scroll view
    // lies above. Then dragging stays false, and OnDrag and OnEndDrag ignore the rest.
    if (sideways ? !horizontal : !vertical)
        if (auto above = object.Parent() ? object.Parent()->GetComponentInParent<ScrollView>() : nullptr)
            return Pointer::PassDragOn(event, object);
    dragging = true;
    speed = {};
}

void ScrollView::OnDrag(const PointerEvent& event) {
    // Both points are taken into the viewport's space, so the content keeps up with the finger at
    // any canvas scale. The viewport serves as the measure because it stays put while the content
    // moves.
    if (!dragging || !viewport) return;
    auto now = viewport->FromScreen(event.position),
         before = viewport->FromScreen(event.position - event.delta);
    if (!now || !before) return;
    Vector2 move = *now - *before;
    MoveTo(Offset() + move);
    // Half old and half new, so a single jerky frame does not decide the glide; a frame without
    // duration would divide by zero.
    if (Time::RealDelta() > 0) speed = Lerp(speed, move / Time::RealDelta(), 0.5f);
    Tell();
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
    if (!dragging) return;
    dragging = false;
    // A finger that rested before it was lifted leaves no glide.
    if (event.delta == Vector2()) speed = {};
    dragEnded.Raise(Position());
}

void ScrollView::OnScroll(const PointerEvent& event) {
    speed = {};
    // Scrolling by a positive amount lowers the content and shows more of its upper part. If both
    // ways are free, the wheel moves it vertically.
    Vector2 step = vertical ? Vector2{0, -event.scroll * wheelStep} : Vector2{event.scroll * wheelStep, 0};
    MoveTo(Offset() + step);
    Tell();
}

void ScrollView::OnDisable() {
    dragging = false;
    speed = {};
}

Rectangle& ScrollView::Content() {
    if (content) return *content;
    // Taken before the viewport and the bar are made, so that only the earlier children move into
    // the content.
    auto inside = object.Children();
    object.GetOrAddComponent<Rectangle>();
    if (!object.GetComponent<Graphic>()) object.AddComponent<Image>()->look = Look::Shape::Field;
    constexpr float MARGIN = 14, BAR = 10;
    viewport = SceneObject::Create("Viewport", &object)->AddComponent<Rectangle>();
    viewport->object.AddComponent<Mask>();
    viewport->FillParent(MARGIN);
    content = SceneObject::Create("Content", &viewport->object)->AddComponent<Rectangle>();
    // Hung from its upper edge, the content grows downwards and its beginning stays where it is.
    content->SetPivot({0, 1});
    content->SetAnchors({0, 1}, {1, 1});
    content->SetOffsets({0, -100}, {0, 0});
    auto list = content->object.AddComponent<VerticalLayout>();
    list->grows = list->fillsAcross = true;
    list->spacing = 10;
    for (auto& child : inside) child->SetParent(&content->object, false);

    auto track = SceneObject::Create("Bar", &object)->AddComponent<Rectangle>();
    track->SetAnchors({1, 0}, {1, 1});
    // From 14 to 4 left of the right edge, the bar fits into the margin beside the viewport.
    track->SetOffsets({-BAR - 4, MARGIN}, {-4, -MARGIN});
    auto bar = Look::AddImage(track->object, "Handle", Look::Shape::Bar, Look::FAINT_INK);
    bar->catchesPointer = false;
    handle = &bar->Area();
    ShowHandle();
    return *content;
}

REFLECT(Mask) {}
REFLECT(ScrollView) {
    FIELD(content);
    FIELD(viewport);
    FIELD(handle);
    FIELD(horizontal);
    FIELD(vertical);
    FIELD(wheelStep);
    FIELD(changed);
    FIELD(dragEnded);
    OPERATION(SetPosition);
}
