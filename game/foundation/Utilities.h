#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class SceneObject;
class Skeleton;
class Spline;
class Sprite;
class Texture;

// Helpers of the most different kinds.
namespace Utilities {

// "1.2.3"; the first part that is missing or no number ends the reading, and the rest is 0.
void GetVersionInNumber(std::string_view version, int& major, int& minor, int& revision);

std::shared_ptr<Sprite> CreateSprite(std::shared_ptr<Texture> texture);  // the whole of it

// The centre of the box around them, not their mean.
Vector3 FindCentroid(const std::vector<Vector3>& points);
Vector3 FindCentroid(const std::vector<Ref<SceneObject>>& targets);
Vector3 RotateAroundPoint(Vector3 point, Vector3 pivot, Quaternion rotation);
inline Vector3 RotateAroundPoint(Vector3 point, Vector3 pivot, Vector3 angles) {
    return RotateAroundPoint(point, pivot, Quaternion::Euler(angles));
}

// Two curves of four points each (start, control of the end, control of the start, end): up over the start
// to the middle, and down over the end.
std::array<Vector3, 8> GetArcCurvePoints(Vector3 start, Vector3 end, float height);
Spline Arc(Vector3 start, Vector3 end, float height);  // the way through them

bool IsInputOverUI();  // the pointer or any finger

// "2021/3/7 9:05:00" or with hyphens, in UTC.
DateTime ParseDateTimeUtc(std::string_view text, DateTime otherwise = DateTime::Min);

std::string GetSceneObjectFullPath(Ref<SceneObject> object);  // "Root.Child.Leaf"

// "Guides/Cat" of "Guides/Cat.png": resources go by their path without the file's ending.
std::string_view WithoutExtension(std::string_view path);

// Nothing without a figure. An animation that it lacks empties the track, with a warning.
void SetAnimation(const Ref<Skeleton>& figure, std::string_view nameInLog, int track, const std::string& name,
                  bool loop);
}  // namespace Utilities
