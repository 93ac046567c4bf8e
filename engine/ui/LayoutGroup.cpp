/*
 * Works out the places of a group's children, in a line or a grid, and the size that the group
 * needs for them. Arrange goes from a given size to one Rect per child, in the order of the list
 * it gets; Needed goes from the children to a size. Both rest on the same helpers, SizeOf for
 * lines and Count for grids, so a change there shifts places and sizes together. Nothing is moved
 * here: a changed field only asks the object's Rectangle for a new layout.
 */
#include "engine/ui/LayoutGroup.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

// Of the room that is left.
static float ShareBefore(GroupAlignment alignment) { return float(alignment) / 2; }

void LayoutGroup::FieldChanged() {
    if (auto rectangle = object.GetComponent<Rectangle>()) rectangle->Relayout();
}

std::vector<Rectangle*> LayoutGroup::Children() const {
    std::vector<Rectangle*> children;
    for (size_t i = 0; i < object.ChildCount(); i++) {
        auto child = object.Child(i);
        auto* rectangle = static_cast<Rectangle*>(child->transform.GetLayout());
        // Only the child's own switch is asked, so the list does not empty when the group itself
        // is inactive.
        if (rectangle && child->IsActiveSelf() && !rectangle->ignoresGroup) children.push_back(rectangle);
    }
    return children;
}

Vector2 LayoutGroup::Measure(Vector2 offered) const {
    if (!grows) return offered;
    Vector2 needed = Needed(Children(), offered);
    // Offered 200 by 100 and needing 150 by 140, the group becomes 150 by 140, or 200 by 140 when
    // it must not shrink.
    return shrinks ? needed : Vector2{std::max(needed.x, offered.x), std::max(needed.y, offered.y)};
}

Vector2 LineLayout::SizeOf(const Rectangle& child, Vector2 inner, size_t count) const {
    Vector2 own = child.relativeSize;
    // An equal part of the length without the gaps: 3 children with spacing 10 in 320 get (320 -
    // 20) / 3 = 100. Gaps wider than the room leave 0, not a negative size. The count must not be
    // 0; both callers ask from within a loop over the children.
    float share =
        std::max(0.0f, ((IsVertical() ? inner.y : inner.x) - spacing * float(count - 1)) / float(count));
    if (IsVertical()) return child.Measure({fillsAcross ? inner.x : own.x, shares ? share : own.y});
    return child.Measure({shares ? share : own.x, fillsAcross ? inner.y : own.y});
}

std::vector<Rect> LineLayout::Arrange(const std::vector<Rectangle*>& children, Vector2 size) const {
    Vector2 inner = size - Vector2{left + right, top + bottom};
    bool vertical = IsVertical();
    std::vector<Rect> places;
    float length = spacing * (float(children.size()) - 1);
    for (auto* child : children) {
        Vector2 own = SizeOf(*child, inner, children.size());
        places.push_back({0, 0, own.x, own.y});
        length += vertical ? own.y : own.x;
    }
    // ShareBefore is 0, 0.5 or 1, by the order of GroupAlignment. With 300 of room and a length of
    // 170 the line starts at 0, 65 or 130. When the children are longer than the room, Middle and
    // End make this negative, and they stick out before the start.
    float at = ShareBefore(along) * ((vertical ? inner.y : inner.x) - length);
    for (Rect& place : places) {
        float aside = ShareBefore(across) * (vertical ? inner.x - place.width : inner.y - place.height);
        place.x = left + (vertical ? aside : at);
        place.y = top + (vertical ? at : aside);
        at += (vertical ? place.height : place.width) + spacing;
    }
    return places;
}

Vector2 LineLayout::Needed(const std::vector<Rectangle*>& children, Vector2 offered) const {
    Vector2 inner = offered - Vector2{left + right, top + bottom};
    bool vertical = IsVertical();
    // An empty group has no gaps; the formula alone would give minus one spacing.
    float length = children.empty() ? 0 : spacing * (float(children.size()) - 1), widest = 0;
    for (auto* child : children) {
        Vector2 own = SizeOf(*child, inner, children.size());
        length += vertical ? own.y : own.x;
        widest = std::max(widest, vertical ? own.x : own.y);
    }
    // Across, what is stretched over the group cannot say how large the group is.
    if (vertical) return {fillsAcross ? offered.x : widest + left + right, length + top + bottom};
    return {length + left + right, fillsAcross ? offered.y : widest + top + bottom};
}

GridLayout::Cells GridLayout::Count(int children, Vector2 size) const {
    // At least one child and one line, so that the division in others is not by zero. It rounds
    // up: 7 children in 3 columns take (7 + 2) / 3 = 3 rows.
    int most = std::max(children, 1), fixed = std::max(lines.Get(), 1);
    auto others = [&](int given) { return (most + given - 1) / given; };
    if (count == GridCount::Columns) return {fixed, others(fixed)};
    if (count == GridCount::Rows) return {others(fixed), fixed};
    auto fit = [](float room, float cell, float gap) {
        // n cells have only n - 1 gaps between them, hence the extra gap on the room: cells of 100
        // with gaps of 10 in 320 give 330 / 110 = 3. The small addition keeps a rounding error
        // from losing the last one.
        return cell + gap > 0 ? std::max(1, int((room + gap + 0.001f) / (cell + gap))) : 1;
    };
    int columns = fit(size.x - left - right, cellSize->x, spacing->x);
    int rows = fit(size.y - top - bottom, cellSize->y, spacing->y);
    if (startAxis == GridAxis::Horizontal) return {columns, others(columns)};
    return {others(rows), rows};
}

std::vector<Rect> GridLayout::Arrange(const std::vector<Rectangle*>& children, Vector2 size) const {
    int all = int(children.size());
    Cells cells = Count(all, size);
    bool horizontal = startAxis == GridAxis::Horizontal;
    bool fromRight = startCorner == GridCorner::UpperRight || startCorner == GridCorner::LowerRight;
    bool fromBottom = startCorner == GridCorner::LowerLeft || startCorner == GridCorner::LowerRight;
    int lineLength = horizontal ? cells.columns : cells.rows;
    // How many children a screen takes. Without a limit the whole grid is one screen, as columns
    // times rows is never less than the number of children.
    int screen = lineLength * (linesOnAScreen > 0 ? linesOnAScreen : horizontal ? cells.rows : cells.columns);
    Vector2 cell = cellSize, step = cell + spacing;
    // The extra spacing balances the gap that the last step carries: two cells of 100 with gaps of
    // 10 in 320 leave 330 - 220 = 110 free.
    Vector2 room = size - Vector2{left + right, top + bottom} + spacing;
    auto at = [](GroupAlignment alignment, float room, float step, int count, int index, bool backwards) {
        float before = ShareBefore(alignment) * (room - step * float(count));
        return before + step * float(backwards ? count - 1 - index : index);
    };
    std::vector<Rect> places;
    for (int i = 0; i < all; i++) {
        int first = i / screen * screen, onScreen = std::min(screen, all - first);
        int line = (i - first) / lineLength, place = (i - first) % lineLength;
        int lineCount = (onScreen + lineLength - 1) / lineLength;
        // A single short line is as long as it has children; one below others keeps to their start, or is
        // aligned by itself.
        int rest = along == GroupAlignment::Start ? onScreen : onScreen - line * lineLength;
        int here = std::min(lineLength, rest);
        float x = horizontal ? at(along, room.x, step.x, here, place, fromRight)
                             : at(across, room.x, step.x, lineCount, line, fromRight);
        float y = horizontal ? at(across, room.y, step.y, lineCount, line, fromBottom)
                             : at(along, room.y, step.y, here, place, fromBottom);
        places.push_back({left + x + float(i / screen) * room.x, top + y, cell.x, cell.y});
    }
    return places;
}

Vector2 GridLayout::Needed(const std::vector<Rectangle*>& children, Vector2 offered) const {
    Cells cells = Count(int(children.size()), offered);
    auto length = [](int count, float cell, float gap) { return float(count) * (cell + gap) - gap; };
    Vector2 all{length(cells.columns, cellSize->x, spacing->x), length(cells.rows, cellSize->y, spacing->y)};
    Vector2 needed = all + Vector2{left + right, top + bottom};
    // Count works with at least one cell, so an empty grid would still ask for the room of one;
    // only the paddings remain.
    if (children.empty()) needed = {left + right, top + bottom};
    // As many as fit side by side: that length is given, not wanted.
    if (count != GridCount::Flexible) return needed;
    return startAxis == GridAxis::Horizontal ? Vector2{offered.x, needed.y} : Vector2{needed.x, offered.y};
}

REFLECT(LayoutGroup) {
    FIELD(left);
    FIELD(right);
    FIELD(top);
    FIELD(bottom);
    FIELD(grows);
    FIELD(shrinks);
}
REFLECT(LineLayout) {
    BASE(LayoutGroup);
    FIELD(spacing);
    FIELD(along);
    FIELD(across);
    FIELD(shares);
    FIELD(fillsAcross);
}
REFLECT(HorizontalLayout) { BASE(LineLayout); }
REFLECT(VerticalLayout) { BASE(LineLayout); }
REFLECT(GridLayout) {
    BASE(LayoutGroup);
    FIELD(cellSize);
    FIELD(spacing);
    FIELD(count);
    FIELD(lines);
    FIELD(startCorner);
    FIELD(startAxis);
    FIELD(along);
    FIELD(across);
    FIELD(linesOnAScreen);
}
