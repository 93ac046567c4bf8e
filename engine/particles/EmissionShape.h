#pragma once

#include <memory>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"

class Mesh;
class Scatter;

// Where particles are born and where they head, in their system's own space:
//
//   "shape": { "kind": "Cone", "radius": 0.5, "direction": [0, 0, 1], "spread": 20 }
//
//   Point          the middle
//   Sphere         within the radius; they fly outwards
//   Circle         within the radius, across the direction; they fly outwards
//   Cone           within the radius, across the direction; they fan out, at the rim by the spread
//   Box            within the size
//   Edge           along X, the radius to each side
//   MeshVertices   on the mesh's vertices
//   MeshEdges      evenly along its outline; a mesh without triangles is a line through its vertices
//   MeshSurface    evenly on its triangles
//
// Where nothing else is said they fly in the direction, and stray from it by up to the spread.
class EmissionShape {
public:
    CLASS_ENUM(Kind, Point, Sphere, Circle, Cone, Box, Edge, MeshVertices, MeshEdges, MeshSurface)

    Kind kind = Kind::Point;
    float radius = 1;
    Vector3 size{1, 1, 1};
    std::shared_ptr<Mesh> mesh;  // measured once: for another form give another mesh; none is a point
    Vector3 scale{1, 1, 1};      // of the places
    Vector3 direction{0, 1, 0};
    float spread = 0;  // degrees; 180 is every way

    Ray Pick(Scatter& scatter);  // a place, and a direction of length 1

private:
    // A triangle of the mesh, or an edge from a to b.
    struct Piece {
        Vector3 a, b, c;
        float sum;  // of the sizes up to this one
    };
    Vector3 PickPlace(Scatter& scatter);
    Vector3 PickOnMesh(Scatter& scatter);
    void Measure();

    std::vector<Piece> pieces;
    std::shared_ptr<Mesh> measuredMesh;
    Kind measuredKind = Kind::Point;
};
