/*
 * Places summons on the cells of a grid laid over a measured box. SpawnObjectOnGrid has TakeCell
 * pick and mark a cell, then turns its shares of the grid into a point in the world. Cells stay
 * taken until ResetGrid, even when the summons are gone.
 */
#include "game/creatures/bosses/HazardGrid.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/physics/Collider.h"
#include "game/foundation/Utilities.h"

HazardZone HazardZone::Measure(SceneObject& box) {
    auto collider = box.GetComponent<BoxCollider>();
    // Without a collider the extents are zero, and all summons appear at the box's own position.
    if (!collider) return {&box, {}};

    Transform& place = box.transform;
    Vector3 centre = place.PointToWorld(collider->Center());
    Vector3 half = collider->Size() * place.Scale() / 2;
    Vector3 turned = Utilities::RotateAroundPoint(centre + half, place.Position(), place.Rotation()) - centre;
    return {&box, {turned.z, turned.y, turned.x}};
}

// A negative count becomes 0, which leaves no cells, so nothing is spawned.
HazardGrid::HazardGrid(int widthSubdivisions, int depthSubdivisions)
    : width(std::max(widthSubdivisions, 0)), depth(std::max(depthSubdivisions, 0)), taken(width * depth) {}

Ref<SceneObject> HazardGrid::SpawnObjectOnGrid(const Template& obj, const HazardZone& zone,
                                               Vector3 spawnAngles) {
    if (!zone.box || std::ranges::count(taken, false) == 0) return {};
    Transform& place = zone.box->transform;
    // With an extent of 10, a share of 0.75 gives 0.75 * 20 - 10 = 5. The share in y is 0, which
    // gives the bottom.
    Vector3 offset = zone.extents * TakeCell() * 2 - zone.extents;
    return obj.Instantiate(place.Position() + place.Rotation() * offset, Quaternion::Euler(spawnAngles));
}

// Needs at least one free cell, or the loop would not end. The first six picks insist on few
// neighbours; after that any free cell will do.
Vector3 HazardGrid::TakeCell() {
    constexpr int CHOOSY_PICKS = 6;
    for (int pick = 0;; pick++) {
        int x = Random::Range(0, width), z = Random::Range(0, depth);
        if (pick < CHOOSY_PICKS ? !IsValidGridSpot(x, z) : IsTaken(x, z)) continue;
        taken[z * width + x] = true;
        return {float(x) / width, 0, float(z) / depth};
    }
}

bool HazardGrid::IsValidGridSpot(int x, int z) const {
    // Cells beyond the edge count as free, so a corner has at most two taken neighbours.
    int neighbours = IsTaken(x - 1, z) + IsTaken(x + 1, z) + IsTaken(x, z - 1) + IsTaken(x, z + 1);
    return !IsTaken(x, z) && neighbours < 2;
}

bool HazardGrid::IsTaken(int x, int z) const {
    return x >= 0 && x < width && z >= 0 && z < depth && taken[z * width + x];
}

void HazardGrid::ResetGrid() { taken.assign(taken.size(), false); }
