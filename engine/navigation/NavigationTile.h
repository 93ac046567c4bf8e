#pragma once

#include <array>
#include <compare>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "engine/core/Maths.h"

class dtNavMesh;

struct TileIndex {
    int x = 0, z = 0;

    friend auto operator<=>(TileIndex, TileIndex) = default;
};

// What lies on one square of the world, and how Recast makes polygons of it.
struct NavigationTile {
    static constexpr float SIDE = 64;

    struct Obstacle {
        std::array<Vector3, 4> foot;
        float top = 0;

        bool operator==(const Obstacle&) const = default;
    };
    std::vector<Vector3> floor;  // three corners a triangle
    std::vector<Obstacle> obstacles;

    void Add(const NavigationTile& more);
    bool operator==(const NavigationTile&) const = default;

    static std::vector<TileIndex> TouchedBy(std::span<const Vector3> corners);
    static std::pair<TileIndex, TileIndex> RangeOf(std::span<const Vector3> corners);  // their first and last

    // As Detour keeps a tile; without data where nobody can walk.
    struct Baked {
        std::unique_ptr<unsigned char, void (*)(void*)> data{nullptr, nullptr};
        int size = 0;

        void PutInto(dtNavMesh& mesh, TileIndex index);  // in place of what was there
    };
    Baked Bake(TileIndex index) const;  // on any thread
};
