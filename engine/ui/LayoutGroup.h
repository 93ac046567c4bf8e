#pragma once

#include <vector>

#include "engine/ui/Rectangle.h"
#include "engine/ui/Tracked.h"

ENUM(GroupAlignment, Start, Middle, End)
ENUM(GridCount, Flexible, Columns, Rows)
ENUM(GridCorner, UpperLeft, UpperRight, LowerLeft, LowerRight)
ENUM(GridAxis, Horizontal, Vertical)

// Lays out the active children of its object, in their order. Switched off it leaves them where they are.
class LayoutGroup : public Component, public Tracker, public Sizer {
public:
    Tracked<float> left{this, 0}, right{this, 0}, top{this, 0}, bottom{this, 0};  // paddings
    Tracked<bool> grows{this, false};   // its rectangle is as large as the children need …
    Tracked<bool> shrinks{this, true};  // … also when that is less than it has

    void FieldChanged() override;
    void OnEnable() override { FieldChanged(); }
    void OnDisable() override { FieldChanged(); }

    Vector2 Measure(Vector2 offered) const override;
    // Places from the upper left of the group, y down, for the children in a group of this size.
    virtual std::vector<Rect> Arrange(const std::vector<Rectangle*>& children, Vector2 size) const = 0;
    virtual Vector2 Needed(const std::vector<Rectangle*>& children, Vector2 offered) const = 0;

protected:
    friend class Rectangle;
    std::vector<Rectangle*> Children() const;
};

// One after the other.
class LineLayout : public LayoutGroup {
public:
    Tracked<float> spacing{this, 0};
    Tracked<GroupAlignment> along{this, GroupAlignment::Start}, across{this, GroupAlignment::Middle};
    Tracked<bool> shares{this, false};       // the children share the whole length
    Tracked<bool> fillsAcross{this, false};  // the children are as wide as the group

    std::vector<Rect> Arrange(const std::vector<Rectangle*>& children, Vector2 size) const override;
    Vector2 Needed(const std::vector<Rectangle*>& children, Vector2 offered) const override;

private:
    virtual bool IsVertical() const = 0;
    Vector2 SizeOf(const Rectangle& child, Vector2 inner, size_t count) const;
};

class HorizontalLayout : public LineLayout {
    bool IsVertical() const override { return false; }
};

class VerticalLayout : public LineLayout {
    bool IsVertical() const override { return true; }
};

// Cells of one size.
class GridLayout : public LayoutGroup {
public:
    Tracked<Vector2> cellSize{this, {100, 100}}, spacing{this};
    Tracked<GridCount> count{this, GridCount::Flexible};  // what "lines" counts; flexible: as many as fit
    Tracked<int> lines{this, 1};
    Tracked<GridCorner> startCorner{this, GridCorner::UpperLeft};
    Tracked<GridAxis> startAxis{this, GridAxis::Horizontal};
    // Where each line, and all of them together, lie in the room that they leave free; from the left and the
    // top.
    Tracked<GroupAlignment> along{this, GroupAlignment::Start}, across{this, GroupAlignment::Start};
    // What comes after so many lines goes on to the right of the group: 0 for never.
    Tracked<int> linesOnAScreen{this, 0};

    std::vector<Rect> Arrange(const std::vector<Rectangle*>& children, Vector2 size) const override;
    Vector2 Needed(const std::vector<Rectangle*>& children, Vector2 offered) const override;

private:
    struct Cells {
        int columns, rows;
    };
    Cells Count(int children, Vector2 size) const;
};
