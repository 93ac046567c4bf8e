#include "engine/physics/Glide.h"

#include <cstring>

// Equality of turns overlooks the small ones, which would never be shown then.
static bool IsSameTurn(const Quaternion& a, const Quaternion& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

// Of a place on the way: the axes that somebody has set since it was shown are theirs.
static Vector3 Overruled(Vector3 place, Vector3 shown, Vector3 now) {
    return {now.x == shown.x ? place.x : now.x, now.y == shown.y ? place.y : now.y,
            now.z == shown.z ? place.z : now.z};
}

void Glide::Step(Vector3 position, Quaternion rotation) {
    from = Now();
    transform.SetPlace(position, rotation);
    to = shown = Now();
    underWay = true;
}

void Glide::Show(float share) {
    Pose now = Now();
    from.position = Overruled(from.position, shown.position, now.position);
    to.position = Overruled(to.position, shown.position, now.position);
    if (!IsSameTurn(now.rotation, shown.rotation)) from.rotation = to.rotation = now.rotation;

    bool turns = !IsSameTurn(from.rotation, to.rotation);
    shown = to;
    if (share < 1) shown.position = Lerp(from.position, to.position, share);
    if (share < 1 && turns) shown.rotation = Slerp(from.rotation, to.rotation, share);
    transform.SetLocalPosition(shown.position);
    if (turns) transform.SetLocalRotation(shown.rotation);
}

Vector3 Glide::RealPosition() const {
    Vector3 now = transform.LocalPosition();
    return underWay ? Overruled(to.position, shown.position, now) : now;
}
