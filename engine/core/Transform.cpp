/*
 * Keeps a position, rotation and scale relative to the parent and works out the world matrix only
 * when somebody reads it. Setters store the local value and call Invalidate, which marks this
 * object and those below as stale and tells their followers. ToWorld then asks the layout for the
 * position, rebuilds from the topmost stale parent down and raises the version.
 */
#include "engine/core/Transform.h"

#include "engine/core/SceneObject.h"

const Transform* Transform::Parent() const { return object.parent ? &object.parent->transform : nullptr; }

void Transform::SetLocalPosition(Vector3 position) {
    localPosition = position;
    if (layout) layout->Moved(position);
    Invalidate();
}

// Neither tells the layout nor invalidates: ToWorld calls the layout just before it builds the
// matrix, so the new position still gets in.
void Transform::PlaceAt(Vector3 local) { localPosition = local; }

void Transform::SetLocalRotation(Quaternion rotation) {
    localRotation = rotation;
    Invalidate();
}

void Transform::SetLocalScale(Vector3 scale) {
    localScale = scale;
    Invalidate();
}

Quaternion Transform::Rotation() const {
    auto* parent = Parent();
    return parent ? parent->Rotation() * localRotation : localRotation;
}

Vector3 Transform::Scale() const {
    auto* parent = Parent();
    return parent ? parent->Scale() * localScale : localScale;
}

void Transform::SetPosition(Vector3 position) {
    auto* parent = Parent();
    SetLocalPosition(parent ? parent->PointToLocal(position) : position);
}

void Transform::SetRotation(Quaternion rotation) {
    auto* parent = Parent();
    SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPlace(Vector3 position, Quaternion rotation) {
    auto* parent = Parent();
    // Stored directly, so that followers hear of one move, through SetLocalPosition, and not of
    // two.
    localRotation = parent ? parent->Rotation().Inverse() * rotation : rotation;
    SetLocalPosition(parent ? parent->PointToLocal(position) : position);
}

void Transform::AddFollower(Follower& follower) {
    follower.next = followers;
    followers = &follower;
}

void Transform::RemoveFollower(Follower& follower) {
    // Walks the links themselves, so the first follower needs no special case. An unknown one is
    // ignored.
    for (Follower** place = &followers; *place; place = &(*place)->next)
        if (*place == &follower) {
            *place = follower.next;
            return;
        }
}

void Transform::TellOfNewParent() {
    for (Follower* follower = followers; follower; follower = follower->next) follower->ParentChanged();
}

void Transform::LookAt(Vector3 point, Vector3 up) {
    Vector3 way = point - Position();
    // A point at the object's own position gives no direction, and the rotation stays.
    if (way.SquaredLength() > 1e-10f) SetRotation(Quaternion::LookRotation(way, up));
}

const Matrix& Transform::ToWorld() const {
    if (fresh) return world;
    Placed();
    Matrix local = Matrix::Placement(localPosition, localRotation, localScale);
    auto* parent = Parent();
    // This makes the parents fresh first, so nothing fresh ever hangs below something stale.
    // Invalidate relies on that when it stops early.
    world = parent ? parent->ToWorld() * local : local;
    fresh = true;
    version++;
    return world;
}

unsigned Transform::Version() const {
    // The version rises only on a rebuild, so a pending change has to be worked out before
    // comparing.
    ToWorld();
    return version;
}

void Transform::Invalidate() {
    if (!fresh) return;  // then nothing below is fresh either
    fresh = false;
    for (Follower* follower = followers; follower; follower = follower->next) follower->Moved();
    for (auto& child : object.children) child->transform.Invalidate();
}
