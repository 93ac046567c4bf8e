/*
 * Small free functions that keep no state between calls: reading versions and dates, boxes and
 * arcs in space, interface hits, paths and animation tracks. Bad input mostly gives a plain
 * fallback instead of an error, such as zeros, an empty result or the caller's own default. The
 * overloads and Arc build on their simpler neighbours, so a change to the point order or to the
 * box reaches them too.
 */
#include "game/foundation/Utilities.h"

#include <algorithm>
#include <utility>

#include "engine/animation/Skeleton.h"
#include "engine/core/Curve.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/render/Texture.h"
#include "engine/ui/Pointer.h"
#include "game/foundation/ChannelLogger.h"

namespace Utilities {

void GetVersionInNumber(std::string_view version, int& major, int& minor, int& revision) {
    // Zeroed before any reading, so that an early return leaves the rest at 0: "1.x.3" gives 1, 0,
    // 0. A fourth part is ignored.
    major = minor = revision = 0;
    auto parts = Split(version, '.');
    int* numbers[] = {&major, &minor, &revision};
    for (size_t i = 0; i < std::min(parts.size(), std::size(numbers)); i++) {
        auto number = ParseInteger(parts[i]);
        // A number too large for an int ends the reading as well, instead of being cut to a wrong
        // value.
        if (!number || !std::in_range<int>(*number)) return;
        *numbers[i] = int(*number);
    }
}

std::shared_ptr<Sprite> CreateSprite(std::shared_ptr<Texture> texture) {
    if (texture) return Sprite::Create(std::move(texture));
    LOG_ERROR("Texture is null");
    return {};
}

Vector3 FindCentroid(const std::vector<Vector3>& points) {
    if (points.empty()) return {};
    // Starts at the first point and not at the origin, which would otherwise be drawn into the
    // box. For x values 0, 1 and 10 the centre is 5.
    Bounds box{points[0], {}};
    for (Vector3 point : points) box.Encapsulate(point);
    return box.center;
}

Vector3 FindCentroid(const std::vector<Ref<SceneObject>>& targets) {
    std::vector<Vector3> points;
    for (auto& target : targets) points.push_back(target->transform.Position());
    return FindCentroid(points);
}

Vector3 RotateAroundPoint(Vector3 point, Vector3 pivot, Quaternion rotation) {
    return pivot + rotation * (point - pivot);
}

std::array<Vector3, 8> GetArcCurvePoints(Vector3 start, Vector3 end, float height) {
    // The height counts from the higher end: from y 0 to y 2 with height 3, the top is at 5.
    float top = std::max(start.y, end.y) + height;
    Vector3 middle = {(start.x + end.x) / 2, top, (start.z + end.z) / 2};
    return {start, middle, {start.x, top, start.z}, middle, middle, {end.x, top, end.z}, middle, end};
}

Spline Arc(Vector3 start, Vector3 end, float height) {
    auto points = GetArcCurvePoints(start, end, height);
    // Each curve lists its end's control before its start's. Swapping them puts the points in the
    // order of travel: start, above start, middle, middle, then middle, middle, above end, end.
    std::swap(points[1], points[2]);
    std::swap(points[5], points[6]);
    return Spline::Bezier({points.begin(), points.end()});
}

// A mouse that rests counts only while nobody touches the screen.
bool IsInputOverUI() {
    const auto& touches = Input::Touches();
    if (touches.empty()) return Pointer::IsOverInterface();
    return std::ranges::any_of(touches, [](auto& touch) { return Pointer::IsOverInterface(touch.finger); });
}

DateTime ParseDateTimeUtc(std::string_view text, DateTime otherwise) {
    for (const char* format : {"yyyy/M/d H:mm:ss", "yyyy-M-d H:mm:ss"})
        if (auto date = DateTime::Read(text, format)) return *date;
    return otherwise;
}

std::string GetSceneObjectFullPath(Ref<SceneObject> object) {
    if (!object) return "<null>";
    return object->Parent() ? GetSceneObjectFullPath(object->Parent()) + "." + object->name : object->name;
}

// Without a dot the whole path comes back, since npos as a length means up to the end. The result
// points into the caller's text and must not outlive it.
std::string_view WithoutExtension(std::string_view path) { return path.substr(0, path.rfind('.')); }

void SetAnimation(const Ref<Skeleton>& figure, std::string_view nameInLog, int track, const std::string& name,
                  bool loop) {
    if (!figure || figure->Play(track, name, loop)) return;
    ChannelLogger::LogChannel("info", LogSeverity::Warning, "{0} has no correlating animation for {1}",
                              std::string(nameInLog), name);
    figure->Clear(track);
}

}  // namespace Utilities
