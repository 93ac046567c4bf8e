/*
 * Builds a binary tree of boxes over the segments, then walks two trees together, or one against
 * itself, and drops pairs of branches whose boxes lie apart. Only pairs of single segments reach
 * the exact test. Both sides must be built for the same plane, since the exact test uses the
 * setting of the one that is asked.
 */
#include "game/pencils/Crossings.h"

#include "game/drawing/DrawingUtilities.h"
#include "game/drawing/Line.h"

Crossings::Crossings(const std::vector<std::shared_ptr<Line>>& lines, Plane plane, const Matrix& place)
    : onGround(plane == Plane::Ground) {
    for (auto& line : lines)
        for (size_t i = 1; i < line->abstractPoints.size(); i++) {
            Vector3 from = line->abstractPoints[i - 1], to = line->abstractPoints[i];
            // A line repeats its last point; that would part two segments that follow each other.
            if (!(from == to)) segments.push_back({place.Point(from), place.Point(to)});
        }
    // A tree over n segments has 2n - 1 nodes. Build holds a reference into this vector while it
    // recurses, so growth beyond the reserved room would leave that reference dangling.
    nodes.reserve(2 * segments.size());
    if (!segments.empty()) Build(0, int(segments.size()) - 1);
}

int Crossings::Build(int first, int last) {
    auto box = [](Node& node, Vector2 low1, Vector2 low2, Vector2 high1, Vector2 high2) {
        node.min = {std::min(low1.x, low2.x), std::min(low1.y, low2.y)};
        node.max = {std::max(high1.x, high2.x), std::max(high1.y, high2.y)};
    };
    auto flat = [&](Vector3 point) { return Vector2{point.x, onGround ? point.z : point.y}; };

    int index = int(nodes.size());
    Node& node = nodes.emplace_back(Node{{}, {}, first, last});  // room was reserved
    if (first == last) {
        Vector2 from = flat(segments[first].from), to = flat(segments[first].to);
        box(node, from, to, from, to);
        return index;
    }
    // Segments 0 to 4 part into 0 to 2 and 3 to 4.
    int middle = (first + last) / 2;
    node.left = Build(first, middle);
    node.right = Build(middle + 1, last);
    box(node, nodes[node.left].min, nodes[node.right].min, nodes[node.left].max, nodes[node.right].max);
    return index;
}

void Crossings::Collect(int own, const Crossings& other, int theirs, std::vector<Vector3>& found) const {
    const Node &a = nodes[own], &b = other.nodes[theirs];
    // The second segment must come at least two after the first: 3 against 5 stays, while 3
    // against 4 and 5 against 3 go. A pair of larger branches is dropped only if it holds no such
    // pair.
    if (&other == this && b.last < a.first + 2) return;  // each pair once, and no neighbours
    if (a.max.x < b.min.x || b.max.x < a.min.x || a.max.y < b.min.y || b.max.y < a.min.y) return;

    // The longer branch is split, and on a tie the other one, until both are down to one segment.
    if (a.last - a.first > b.last - b.first) {
        Collect(a.left, other, theirs, found);
        Collect(a.right, other, theirs, found);
    } else if (b.last > b.first) {
        Collect(own, other, b.left, found);
        Collect(own, other, b.right, found);
    } else {
        const Segment &one = segments[a.first], &two = other.segments[b.first];
        Vector3 point;
        if (DrawingUtilities::SegmentIntersect2D({{}, one.from, one.to}, {{}, two.from, two.to}, point,
                                                 onGround))
            found.push_back(point);
    }
}

std::vector<Vector3> Crossings::WithItself() const { return With(*this); }

std::vector<Vector3> Crossings::With(const Crossings& other) const {
    std::vector<Vector3> found;
    if (!nodes.empty() && !other.nodes.empty()) Collect(0, other, 0, found);
    return found;
}
