#pragma once

#include <functional>

#include "engine/core/SceneObject.h"
#include "engine/render/Listed.h"

// A figure that stands up from the ground. A tap on its drawing, or on a collider beside it, means its place:
// the ground seen through it lies far behind, where it would hide the hero.
class StandingPicture : public Component, public Listed<StandingPicture> {
public:
    float beside = 0;  // the hero stops this far from it, so that both are seen; 0: he goes right to it

    Vector3 PlaceFor(Vector3 hero) const;
    static Ref<StandingPicture> SeenAlong(const Ray& ray, float distance);  // the foremost

    // Where the hero stands to deal with something, a thing or a figure: to its left or right, whichever is
    // nearer to walk to, before it where there is no room, and behind it only when all else is far away or
    // shut. The foot itself when no way leads to any place that will do.
    static Vector3 PlaceBeside(Vector3 foot, float distance, Vector3 hero,
                               const std::function<bool(Vector3 place)>& willDo = {});
};
