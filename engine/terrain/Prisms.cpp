/*
 * Raises flat triangles into prisms of six vertices, 0 to 2 at the foot and 3 to 5 above them, and
 * gives them all to one collider.
 */
#include "engine/terrain/Prisms.h"

#include "engine/physics/Collider.h"
#include "engine/render/Mesh.h"
#include "engine/terrain/Terrain.h"

Vector3 Prisms::FootAt(Vector2 corner) const {
    Vector3 foot{corner.x, 0, corner.y};
    // Asked for each corner apart, so that foot and top both follow the slope.
    if (ground) foot.y = ground->HeightAt(foot);
    return foot;
}

Ref<MeshCollider> Prisms::AddCollider(SceneObject& object, std::span<const Triangle> triangles) const {
    // The three sides, which face both ways, then top and bottom.
    static constexpr uint32_t FACES[] = {4, 3, 0, 0, 1, 4, 0, 3, 4, 4, 1, 0, 5, 4, 1, 1, 2, 5, 1, 4, 5,
                                         5, 2, 1, 5, 3, 0, 0, 2, 5, 0, 3, 5, 5, 2, 0, 5, 4, 3, 0, 1, 2};
    auto mesh = std::make_shared<Mesh>();
    for (const Triangle& triangle : triangles) {
        // Counted before this prism's own vertices are added: corner 4 of the second one is vertex
        // 6 + 4 = 10.
        for (uint32_t corner : FACES) mesh->triangles.push_back(uint32_t(mesh->vertices.size()) + corner);
        for (float lift : {0.0f, height})
            for (Vector2 corner : triangle) mesh->vertices.push_back(FootAt(corner) + Vector3::Up * lift);
    }
    auto collider = object.AddComponent<MeshCollider>();
    collider->SetConvex(isConvex);
    collider->SetTrigger(isTrigger);
    collider->SetMesh(mesh);
    return collider;
}
