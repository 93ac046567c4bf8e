#pragma once

#include <vector>

#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class SceneObject;
class Template;

// The box over an arena's floor on which a boss's summons appear. Its extents have x and z exchanged, so the
// box is square, or turned by 90°.
struct HazardZone {
    static HazardZone Measure(SceneObject& box);  // by its BoxCollider, as it is now

    Ref<SceneObject> box;
    Vector3 extents;
};

// Spreads summons over a zone: each gets a cell of its own, if chance allows one with few neighbours.
class HazardGrid {
public:
    static constexpr Vector3 SPAWN_ANGLES{35, 50, 0};  // facing the camera

    HazardGrid(int widthSubdivisions, int depthSubdivisions);

    // At the low corner of a cell, on the zone's floor. None when the grid is full.
    Ref<SceneObject> SpawnObjectOnGrid(const Template& obj, const HazardZone& zone,
                                       Vector3 spawnAngles = SPAWN_ANGLES);
    bool IsValidGridSpot(int x, int z) const;  // free, and with at most one neighbour
    void ResetGrid();

private:
    bool IsTaken(int x, int z) const;
    Vector3 TakeCell();  // in shares of the grid

    int width, depth;
    std::vector<bool> taken;
};
