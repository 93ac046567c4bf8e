/*
 * Enters a shape into the navigation mesh when it is enabled, takes it out when it is disabled,
 * and lets the mesh settle when it starts.
 */
#include "engine/navigation/NavigationShapes.h"

#include "engine/core/Reflection.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/render/Mesh.h"

REFLECT(NavigationFloor) {
    FIELD(size);
    FIELD(mesh);
}
REFLECT(NavigationObstacle) {
    FIELD(size);
    FIELD(center);
}

void NavigationShape::OnEnable() { NavigationMesh::Get().Add(*this); }

void NavigationShape::OnStart() { NavigationMesh::Get().Settle(); }

void NavigationShape::OnDisable() { NavigationMesh::Get().Remove(*this); }

Bounds NavigationFloor::LocalBounds() const {
    // The rectangle has no height: a size of 24 by 10 gives extents of 12, 0 and 5.
    return mesh ? mesh->GetBounds() : Bounds{{}, {size.x / 2, 0, size.y / 2}};
}
