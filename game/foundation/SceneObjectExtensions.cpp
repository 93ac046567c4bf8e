/*
 * Walks, measures, copies, reparents and turns scene objects. The walks collect references into a
 * list before anything is done with them, and Clone hands over to SetParent for the choice of
 * which local values survive a new parent.
 */
#include "game/foundation/SceneObjectExtensions.h"

#include "engine/core/Reflection.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Renderer.h"

namespace Quenlo {

// Depth first: a child is followed by everything below it before its next sibling comes.
static void AddDescendants(const SceneObject& object, SceneObjects& list) {
    for (auto& child : object.Children()) {
        list.push_back(child);
        AddDescendants(*child, list);
    }
}

SceneObjects GetChildren(SceneObject& object, bool includeSelf) {
    SceneObjects list;
    if (includeSelf) list.push_back(&object);
    AddDescendants(object, list);
    return list;
}

void ForEachChild(SceneObject& object, const std::function<void(SceneObject&)>& action, bool includeSelf) {
    // Runs over a list made beforehand, so the action may change the hierarchy. A child destroyed
    // by an earlier action is skipped by the test.
    for (auto& child : GetChildren(object, includeSelf))
        if (child) action(*child);
}

SceneObjects GetParents(SceneObject& object, bool includeSelf) {
    SceneObjects list;
    if (includeSelf) list.push_back(&object);
    // Nearest parent first, the root last.
    for (auto parent = object.Parent(); parent; parent = parent->Parent()) list.push_back(parent);
    return list;
}

void DestroyChildren(const SceneObject& object) {
    for (auto& child : object.Children()) child->Destroy();
}

Bounds GetBoundsInclusive(const SceneObject& object, bool includeParticles) {
    // Stays empty until the first renderer, because starting from a default Bounds would draw that
    // box into the result. Without renderers the default is returned.
    std::optional<Bounds> all;
    for (auto& renderer : object.GetComponentsInChildren<Renderer>()) {
        if (!includeParticles && dynamic_cast<ParticleSystem*>(renderer.Get())) continue;
        if (all)
            all->Encapsulate(renderer->GetBounds());
        else
            all = renderer->GetBounds();
    }
    return all.value_or(Bounds());
}

void SetParent(Transform& transform, Ref<SceneObject> newParent, TransformSpace space) {
    // Must be read before the parent changes, since local values are relative to the parent.
    Vector3 position = transform.LocalPosition(), scale = transform.LocalScale();
    Quaternion rotation = transform.LocalRotation();
    transform.object.SetParent(newParent);

    // Each flag restores one local value from before; parts without a flag stay as the change of
    // parent left them.
    auto keeps = [space](TransformSpace part) { return (int(space) & int(part)) != 0; };
    if (keeps(TransformSpace::PosLocal)) transform.SetLocalPosition(position);
    if (keeps(TransformSpace::RotLocal)) transform.SetLocalRotation(rotation);
    if (keeps(TransformSpace::ScaleLocal)) transform.SetLocalScale(scale);
}

Ref<SceneObject> Clone(const SceneObject& original, Ref<SceneObject> parent, std::optional<Vector3> position,
                       std::optional<Quaternion> rotation, std::optional<Vector3> scale,
                       TransformSpace space) {
    auto copy = SceneObject::Instantiate(original);
    if (!copy) return {};
    copy->name = original.name;
    // Position and rotation are set while the copy has no new parent yet. What becomes of them
    // under the parent is up to space, which has no effect without one.
    if (position) copy->transform.SetPosition(*position);
    if (rotation) copy->transform.SetRotation(*rotation);
    if (scale) copy->transform.SetLocalScale(*scale);
    if (parent) SetParent(copy->transform, parent, space);
    return copy;
}

bool TurnTowardsPoint(Transform& transform, Vector3 point, float maxStep) {
    constexpr float CLOSE_ENOUGH = 0.1f;  // degrees
    // Drops the height, so the turn is only about the vertical axis. A point straight above or
    // below leaves no direction and counts as reached.
    Vector3 direction = ((point - transform.Position()) * Vector3(1, 0, 1)).Normalized();
    if (direction == Vector3::Zero) return true;

    Quaternion target = Quaternion::LookRotation(direction);
    float angle = Angle(transform.Rotation(), target);
    // With 30 degrees to go and a step of 10, a third of the way is turned. The division happens
    // only when angle exceeds maxStep, so a step of 0 or more never divides by zero.
    transform.SetRotation(angle > maxStep ? Slerp(transform.Rotation(), target, maxStep / angle) : target);
    // The angle was measured before the turn, so this is what remains: 20 in that example, hence
    // false. 10.05 degrees with a step of 10 already counts as done.
    return angle - maxStep < CLOSE_ENOUGH;
}

}  // namespace Quenlo
