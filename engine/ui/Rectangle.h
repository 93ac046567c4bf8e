#pragma once

#include <array>
#include <optional>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/core/Transform.h"

class Canvas;
class LayoutGroup;

// The place of a thing on a canvas, hung up between two anchors in its parent's rectangle. What is read is
// always right, also right after something was added, moved, switched on or written. Every control adds
// one by itself.
class Rectangle : public Component, public Transform::Layout {
public:
    Rectangle();
    ~Rectangle() override;

    // Where it hangs: 0 to 1 of the parent, from the lower left.
    Vector2 AnchorMin() const;
    Vector2 AnchorMax() const;
    void SetAnchors(Vector2 min, Vector2 max);
    void SetAnchor(Vector2 both) { SetAnchors(both, both); }
    void SetAnchorMin(Vector2 min) { SetAnchors(min, AnchorMax()); }
    void SetAnchorMax(Vector2 max) { SetAnchors(AnchorMin(), max); }

    // The point of its own that turns, scales and positions go by: 0 to 1.
    Vector2 Pivot() const { return pivot; }
    void SetPivot(Vector2 pivot);

    // Of the pivot, from the anchors.
    Vector2 AnchoredPosition() const;
    void SetAnchoredPosition(Vector2 position);

    // How much larger than the space between the anchors; negative: smaller.
    Vector2 RelativeSize() const;
    void SetRelativeSize(Vector2 size);

    // From the lower left and the upper right anchor to the corners.
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsets(Vector2 min, Vector2 max);

    // As laid out.
    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    void SetSize(Vector2 size);              // whatever the anchors are
    Rect Area() const;                       // in its own space, whose origin is the pivot
    std::array<Vector3, 4> Corners() const;  // in the world: lower left, upper left, upper right, lower right

    // Covers the whole parent but for a margin.
    void FillParent(float margin = 0);
    float Margin() const { return OffsetMin().x; }

    // The point of its own space under a point of the screen; nothing when its plane is not under there.
    std::optional<Vector2> FromScreen(Vector2 point) const;
    Vector2 ShareToScreen(Vector2 share) const;  // of its area, from the lower left
    bool ContainsScreen(Vector2 point) const;
    std::optional<Vector2> OnRay(const Ray& ray) const;

    Ref<Canvas> GetCanvas() const;  // the outermost above, or on it

    // Left alone by the parent's layout group.
    bool IgnoresGroup() const { return ignoresGroup; }
    void SetIgnoresGroup(bool ignores);

    void Relayout();  // something that decides its size or its children's places has changed

    void Place() override;
    void Moved(Vector3 local) override;
    void Changed() override;

    // The size that it takes when it is offered this one: texts and groups may want another.
    Vector2 Measure(Vector2 offered) const;

private:
    friend class LayoutGroup;
    friend class LineLayout;
    friend class Canvas;
    Rectangle* Above() const;  // the parent's
    LayoutGroup* Group() const;
    void MarkBelow();
    void ArrangeChildren();
    const Rectangle& UpToDate() const;
    Vector2 AnchorPoint() const;  // in the parent's space, for the pivot

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 position, relativeSize{100, 100};
    Vector2 size;
    bool ignoresGroup = false;
    bool placed = false, placing = false;
    bool arranged = false;  // its children, by its group
};

// Wants a size of its own: a text its height, a group the room its children need.
class Sizer {
public:
    virtual ~Sizer() = default;
    virtual Vector2 Measure(Vector2 offered) const = 0;
};
