#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/core/SceneObject.h"

// Ways through a tree of scene objects, and ways to copy, hang and turn them.
namespace Quenlo {
using SceneObjects = std::vector<Ref<SceneObject>>;

// Everything below it, inactive or not; each child is followed by its own.
SceneObjects GetChildren(SceneObject& object, bool includeSelf);
void ForEachChild(SceneObject& object, const std::function<void(SceneObject&)>& action, bool includeSelf);
SceneObjects GetParents(SceneObject& object, bool includeSelf);  // up to the root
void DestroyChildren(const SceneObject& object);

// The first of a kind on each object on the way up.
template <class T>
std::vector<Ref<T>> GetComponentsInParents(SceneObject& object, bool includeSelf) {
    std::vector<Ref<T>> found;
    for (auto& parent : GetParents(object, includeSelf))
        if (auto component = parent->template GetComponent<T>()) found.push_back(component);
    return found;
}
template <class T>
Ref<T> GetComponentInParents(const SceneObject& object, bool includeSelf) {
    if (includeSelf) return object.GetComponentInParent<T>();
    auto parent = object.Parent();
    return parent ? parent->template GetComponentInParent<T>() : nullptr;
}
// On itself and what is active below it.
template <class T, class Test>
Ref<T> FindComponentInChildren(const SceneObject& object, Test test) {
    for (auto& component : object.GetComponentsInChildren<T>())
        if (test(*component)) return component;
    return {};
}

// The box around all that is shown of it and below it; an empty one at the origin when nothing is.
Bounds GetBoundsInclusive(const SceneObject& object, bool includeParticles);

// Which parts of a placement keep their local values under a new parent; the others stay as they are in the
// world.
enum class TransformSpace {
    World = 0,
    PosLocal = 2,
    RotLocal = 4,
    PosRotLocal = 6,
    ScaleLocal = 8,
    Local = 14
};
void SetParent(Transform& transform, Ref<SceneObject> newParent, TransformSpace space);
// A copy of the same name, placed first and then hung below the parent.
Ref<SceneObject> Clone(const SceneObject& original, Ref<SceneObject> parent,
                       std::optional<Vector3> position = {}, std::optional<Quaternion> rotation = {},
                       std::optional<Vector3> scale = {}, TransformSpace space = TransformSpace::World);

// About the upright axis, by at most so many degrees. True once it faces the point.
bool TurnTowardsPoint(Transform& transform, Vector3 point, float maxStep);
}  // namespace Quenlo
