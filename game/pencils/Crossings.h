#pragma once

#include <memory>
#include <vector>

#include "engine/core/Maths.h"

class Line;

// Finds where strokes cross. Their segments lie in a tree of boxes in the order in which they were drawn, so
// a stroke of a thousand points costs little more than ten of a hundred.
class Crossings {
public:
    enum class Plane { Upright, Ground };  // X and Y, or X and Z

    Crossings() = default;
    // The points are first placed by the matrix.
    Crossings(const std::vector<std::shared_ptr<Line>>& lines, Plane plane, const Matrix& place = {});

    std::vector<Vector3> WithItself() const;  // segments that follow each other never cross
    std::vector<Vector3> With(const Crossings& other) const;

private:
    struct Segment {
        Vector3 from, to;
    };
    struct Node {
        Vector2 min, max;
        int first, last;  // segments
        int left = 0, right = 0;
    };

    int Build(int first, int last);
    void Collect(int own, const Crossings& other, int theirs, std::vector<Vector3>& found) const;

    bool onGround = false;
    std::vector<Segment> segments;
    std::vector<Node> nodes;  // the root first
};
