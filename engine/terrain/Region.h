#pragma once

#include <vector>

#include "engine/core/Maths.h"
#include "engine/terrain/Triangulation.h"

// A number at each node of a fine grid over the map, and in between.
struct NodeGrid {
    static constexpr float STEP = 4.0f / 3;

    int width = 0, height = 0;
    std::vector<float> values;  // row after row

    Vector2 PlaceOf(int node) const { return Vector2{float(node % width), float(node / width)} * STEP; }
    float At(Vector2 place) const;
};

// A part of the map with its corners made round. Its outlines have the inside on the right hand: they run
// clockwise around land, the other way around a hole in it.
class Region {
public:
    explicit Region(NodeGrid square);  // 1 inside, -1 outside

    bool IsEmpty() const { return outlines.empty(); }
    bool Contains(Vector2 place) const { return grid.At(place) > 0; }
    const std::vector<Outline>& Outlines() const { return outlines; }  // an island's outer one is first
    std::vector<Vector2> Triangles() const;                            // three corners each
    std::vector<Region> Islands() const;                               // its parts that do not touch
    Region Within(const Region& other) const;

    // How far each place lies inside, or outside when negative, up to REACH.
    static constexpr float REACH = 14;
    NodeGrid Depths() const;

private:
    Region() = default;
    void Blur(int stride);
    void Trace();
    void Fill(int x, int y, int side, std::vector<Vector2>& corners) const;
    Vector2 Crossing(int from, int to) const;

    NodeGrid grid;  // positive inside
    std::vector<Outline> outlines;
};
