/*
 * Flattens each stroke into the viewer's plane and tests whether its ends come near enough to a
 * line to look closed. A stroke may close on itself, from either end, or bridge two places on
 * other strokes. Strokes without points are dropped first.
 */
#include "game/pencils/ClosedLine.h"

#include <algorithm>

#include "game/drawing/Line.h"

static constexpr float STILL_TOUCHES = 1.4f, ROOM_INSIDE = 8;  // widths of the line

namespace {
// A stroke as the player sees it.
struct Path {
    std::vector<Vector2> points;
    float width;

    // Needs at least one line in the stroke, whose thickness then stands for all of them.
    Path(const StrokeLook::Lines& stroke, Quaternion toView) : width(stroke.front()->thickness) {
        for (auto& line : stroke)
            for (Vector3 point : line->abstractPoints) points.push_back((toView * point).XY());
    }

    // Its first stretch does not count.
    bool Meets(Vector2 end, float skipped = 0) const {
        for (size_t i = 1; i < points.size(); i++) {
            Vector2 way = points[i] - points[i - 1];
            // The stretch in which the skipped length runs out is still left out: with 0.8 to skip
            // and steps of 0.3, the fourth is the first to count. Steps of no length are passed
            // over, as the division below would fail.
            bool counts = skipped <= 0 && !(way == Vector2{});
            skipped -= way.Length();
            if (!counts) continue;
            float share = Clamp01(Dot(end - points[i - 1], way) / Dot(way, way));
            if (Distance(Lerp(points[i - 1], points[i], share), end) <= width * STILL_TOUCHES) return true;
        }
        return false;
    }
    bool StartMeetsItself() const { return Meets(points.front(), ROOM_INSIDE * width); }
};
}  // namespace

bool EndsMeet(const std::vector<StrokeLook::Lines>& strokes, Quaternion view) {
    std::vector<Path> paths;
    for (auto& stroke : strokes)
        if (Path path(stroke, view.Inverse()); !path.points.empty()) paths.push_back(std::move(path));

    return std::ranges::any_of(paths, [&](const Path& path) {
        auto meetsAnother = [&](Vector2 end) {
            return std::ranges::any_of(
                paths, [&](const Path& other) { return &other != &path && other.Meets(end); });
        };
        // Only the start is tested against its own path, so a reversed copy tests the end.
        Path back = path;
        std::ranges::reverse(back.points);
        return path.StartMeetsItself() || back.StartMeetsItself() ||
               (meetsAnother(path.points.front()) && meetsAnother(path.points.back()));
    });
}
