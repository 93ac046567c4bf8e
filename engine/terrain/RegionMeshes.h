#pragma once

#include <functional>

#include "engine/core/Maths.h"

class Mesh;
class Region;

// Triangles in the world from regions of a map. They share no vertices, unless AddSharedCorner made them.

struct MeshCorner {
    Vector3 vertex;
    Vector2 uv;
    Color color = Color::White;
};
void AddCorner(Mesh& mesh, const MeshCorner& corner);
void AddSharedCorner(Mesh& mesh, const MeshCorner& corner);  // with one of the latest triangles

void AddFloor(Mesh& mesh, const Region& region, float height);  // its uv is the place on the map
void AddWall(Mesh& mesh, const Region& region, float bottom, float top);

// A ladder along all outlines, with a rung at each of their points. Ways are measured from the middle of the
// way round, so that a picture meets itself where an outline begins and ends.
struct Rung {
    MeshCorner ends[2];
};
using RungAt = std::function<Rung(Vector2 place, Vector2 outwards, float fromMiddle)>;
void AddRibbon(Mesh& mesh, const Region& region, const RungAt& rungAt);
