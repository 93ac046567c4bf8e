#pragma once

#include "engine/core/SceneObject.h"

// A figure that stands up from the ground, beside a collider of its height. A tap on it means its place: the
// ground seen through it lies far behind, where it would hide the hero.
class StandingPicture : public Component {
public:
    float beside = 0;  // the hero stops this far to the left or right, so that both are seen

    Vector3 PlaceFor(Vector3 hero) const;
};
