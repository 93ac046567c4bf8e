#include "game/foundation/DrawCube.h"

#include "engine/core/SceneObject.h"
#include "engine/render/Renderer.h"

// Two ribbons across each other, so that it shows from every side.
static std::shared_ptr<Mesh> CrossedRibbons(float length) {
    constexpr float HALF = 0.05f;
    auto mesh = std::make_shared<Mesh>();
    mesh->vertices = {{-HALF, 0, 0}, {HALF, 0, 0}, {-HALF, 0, length}, {HALF, 0, length},
                      {0, -HALF, 0}, {0, HALF, 0}, {0, -HALF, length}, {0, HALF, length}};
    mesh->triangles = {0, 1, 2, 1, 3, 2, 4, 5, 6, 5, 7, 6};
    return mesh;
}

void DrawCube::DrawLine(Vector3 start, Vector3 end, Color color, float duration) {
    auto line = SceneObject::Create("Line");
    line->transform.SetPlace(start, Quaternion::FromTo(Vector3::Forward, end - start));
    auto renderer = line->AddComponent<MeshRenderer>();
    renderer->mesh = CrossedRibbons(Distance(start, end));
    renderer->material = std::make_shared<Material>("Shaders/BlackLine", color);
    line->DestroyAfter(duration);
}

void DrawCube::DebugDrawCube(Vector3 center, Vector3 extents, const Transform& transform, Color color,
                             float time) {
    // A corner's number has a bit for each axis; an edge joins two that differ in one.
    auto corner = [&](int number) {
        auto side = [number](int axis) { return number & axis ? 1.0f : -1.0f; };
        return transform.PointToWorld(center + extents * Vector3(side(1), side(2), side(4)));
    };
    for (int from = 0; from < 8; from++)
        for (int axis : {1, 2, 4})
            if (!(from & axis)) DrawLine(corner(from), corner(from | axis), color, time);
}
