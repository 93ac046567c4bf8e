#include "game/hero/StandingPicture.h"

#include <algorithm>
#include <limits>

#include "engine/core/Reflection.h"
#include "engine/navigation/Navigation.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/TerrainMap.h"

REFLECT(StandingPicture) { FIELD(beside); }

Vector3 StandingPicture::PlaceFor(Vector3 hero) const {
    Vector3 foot = transform.Position();
    return beside == 0 ? foot : PlaceBeside(foot, beside, hero);
}

// A drawing faces the camera, so all of it is as far away as its foot.
Ref<StandingPicture> StandingPicture::SeenAlong(const Ray& ray, float distance) {
    Ref<StandingPicture> foremost;
    for (auto& picture : Find::All<StandingPicture>()) {
        float away = Dot(picture->transform.Position() - ray.origin, ray.direction);
        if (away >= distance) continue;
        auto isMet = [&](auto& drawing) { return !drawing->lies && drawing->IsMetBy(ray); };
        if (!std::ranges::any_of(picture->object.GetComponentsInChildren<Cutout>(), isMet)) continue;
        distance = away;
        foremost = picture;
    }
    return foremost;
}

static float LengthOf(const NavigationPath& path) {
    float length = 0;
    for (size_t i = 1; i < path.corners.size(); i++) length += Distance(path.corners[i - 1], path.corners[i]);
    return length;
}

// How much farther the hero would rather walk than stand there: in units on the map, to the right and up.
static float Drawback(Vector2 fromFoot) {
    constexpr float HIDDEN = 30, HIDING = 10, ASIDE = 5;
    if (fromFoot.y > 2) return HIDDEN;
    return std::abs(fromFoot.x) < ASIDE ? HIDING : 0;
}

Vector3 StandingPicture::PlaceBeside(Vector3 foot, float distance, Vector3 hero,
                                     const std::function<bool(Vector3 place)>& willDo) {
    constexpr float ROOM = 8;  // a wide thing covers the place itself
    Vector3 best = foot;
    float least = std::numeric_limits<float>::infinity();
    for (Vector2 way : {Vector2{-0.97f, -0.25f}, {0.97f, -0.25f}, {0, -1}, {0, 1}}) {
        auto place = Navigation::NearestPoint(foot + TerrainMap::ToWorld(way * distance), ROOM);
        if (!place || (willDo && !willDo(*place))) continue;
        NavigationPath path = Navigation::FindPath(hero, *place);
        if (!path.complete) continue;
        float cost = LengthOf(path) + Drawback(TerrainMap::FromWorld(*place) - TerrainMap::FromWorld(foot));
        if (cost >= least) continue;
        least = cost;
        best = *place;
    }
    return best;
}
