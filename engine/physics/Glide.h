#pragma once

#include "engine/core/Transform.h"

// Shows an object between the places that two physics steps gave it. It works relative to the parent, so what
// is carried glides with its carrier. What others set meanwhile holds at once, axis by axis.
class Glide {
public:
    explicit Glide(Transform& transform) : transform(transform) {}

    void Step(Vector3 position, Quaternion rotation);  // moves it on, in the world
    void End() { underWay = false; }
    bool IsUnderWay() const { return underWay; }

    void Show(float share);        // 1 is where it really is
    Vector3 RealPosition() const;  // relative to the parent

private:
    struct Pose {
        Vector3 position;
        Quaternion rotation;
    };
    Pose Now() const { return {transform.LocalPosition(), transform.LocalRotation()}; }

    Transform& transform;
    Pose from, to, shown;
    bool underWay = false;
};
