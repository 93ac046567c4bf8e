/*
 * Turns outlines seen from above into hidden colliders for liquids, walls and convex triggers.
 * Markers or points become an outline, Triangulate cuts it up, and MakeMesh3D raises the triangles
 * into prisms, grouped in segments below one container. The liquid and wall builders then add
 * their own components to that container. MakeMesh and MakeConvex go another way and lay a single
 * hull on the ground for each piece. All of them build on the shared terrainRef, so it has to be
 * set before the first call if the ground is uneven.
 */
#include "game/level/liquids/MakeMeshFromPoints.h"

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/terrain/Prisms.h"
#include "game/level/liquids/ConvexPieces.h"
#include "game/level/liquids/Liquids.h"
#include "game/level/liquids/ObservableCompoundTriggerTrigger.h"

static constexpr int TRIANGLES_A_SEGMENT = 6;

// The order of the children is kept, since it becomes the order of the outline's corners.
static std::vector<Vector3> MarkersBelow(const SceneObject& parent, bool alsoInactive = false) {
    std::vector<Vector3> markers;
    for (auto& child : parent.Children())
        if (alsoInactive || child->IsActiveSelf()) markers.push_back(child->transform.Position());
    return markers;
}

static Outline SeenFromAbove(const std::vector<Vector3>& places) {
    Outline corners;
    for (Vector3 place : places) corners.push_back({place.x, place.z});
    return corners;
}

static std::string NameOfMesh(const std::string& name) { return name.empty() ? "TestMesh" : name; }

// Nothing is drawn while the renderer is disabled, but the mesh can still be read from it, which
// is how MakeConvex gets its vertices.
static void AddHiddenRenderer(SceneObject& object, std::shared_ptr<Mesh> mesh) {
    auto renderer = object.AddComponent<MeshRenderer>();
    renderer->mesh = std::move(mesh);
    renderer->SetEnabled(false);
}

static Ref<SceneObject> NewWall(WallData::Polygon polygon, std::vector<Vector3> markers,
                                const std::string& name, int height) {
    // A copy, because the polygon itself is moved into the WallData further down.
    std::vector<Outline> outlines = polygon.holes;
    outlines.push_back(polygon.outline);
    auto wall = MakeMeshFromPoints::MakeMesh3D(Triangulate(outlines), float(height), name,
                                               TRIANGLES_A_SEGMENT, false, false);
    auto data = wall->AddComponent<WallData>();
    data->polygon = std::move(polygon);
    data->points = std::move(markers);
    return wall;
}

// Walks the triangles once and closes a segment when the next triangle shares no corner with the
// current one, when the segment is full, or at the end of the list. An empty mesh gives a
// container without segments.
Ref<SceneObject> MakeMeshFromPoints::MakeMesh3D(const std::vector<Triangle>& mesh, float height,
                                                const std::string& name, int segLength, bool isConvex,
                                                bool isTrigger) {
    auto container = SceneObject::Create(NameOfMesh(name) + "_container");
    Prisms prisms{height, isConvex, isTrigger, terrainRef};
    auto first = mesh.begin();
    for (auto last = first; last != mesh.end(); ++last) {
        auto next = last + 1;
        // The test for the end comes first, as next must not be read there. Only neighbours in the
        // list are compared, so the order of the triangles decides how they are grouped.
        bool touchesNext = next != mesh.end() && std::ranges::find_first_of(*last, *next) != last->end();
        // With segLength 6 and eight triangles that each touch the next, the sixth closes a
        // segment, as next - first is 6. The last two make a second one, closed because nothing
        // follows the eighth.
        if (touchesNext && next - first < segLength) continue;
        auto segment = SceneObject::Create(NameOfMesh(name) + "_segment", container);
        AddHiddenRenderer(*segment, prisms.AddCollider(*segment, {first, next})->GetMesh());
        first = next;
    }
    return container;
}

Ref<SceneObject> MakeMeshFromPoints::MakeMeshFromTriangulation(const SceneObject& parentObj,
                                                               const MapGenerationData& mapData) {
    return MakeMeshFromTriangulation(SeenFromAbove(MarkersBelow(parentObj)), mapData, parentObj.name);
}

Ref<SceneObject> MakeMeshFromPoints::MakeMeshFromTriangulation(const Outline& points,
                                                               const MapGenerationData& mapData,
                                                               const std::string& parentName) {
    auto container =
        MakeMesh3D(Triangulate({points}), PATCH_HEIGHT, parentName, TRIANGLES_A_SEGMENT, true, true);
    // The segments hold the colliders, and their trigger events reach the container only because
    // it has a body. Kinematic, so that forces do not move it.
    container->AddComponent<Body>()->SetKinematic(true);
    // The patch acts on nobody without this counter, which also makes one trigger of all the
    // segments.
    container->AddComponent<ObservableCompoundTriggerTrigger>();
    // The cast holds because GetLiquidClassFromType gives LiquidPatch or a class derived from it.
    auto* patch = static_cast<LiquidPatch*>(
        container->AddComponent(Liquids::GetLiquidClassFromType(mapData.groundType)));
    // The class does not settle the type: Ice and Wall both arrive as a plain LiquidPatch.
    patch->type = mapData.groundType;
    patch->color = mapData.color;
    patch->SetOutline(points);
    return container;
}

Ref<SceneObject> MakeMeshFromPoints::MakeWallMesh(const SceneObject& outerParent, int height) {
    return MakeWallMesh({}, outerParent, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeWallMesh(const std::vector<Object>& innerParent,
                                                  const SceneObject& outerParent, int height) {
    std::vector<Vector3> markers = MarkersBelow(outerParent), inner;
    // Empty references among the inner parents are passed over.
    for (auto& parent : innerParent)
        if (parent) std::ranges::copy(MarkersBelow(*parent), std::back_inserter(inner));
    WallData::Polygon polygon{SeenFromAbove(markers), {}};
    // Without inner markers the wall stays solid, and no empty outline reaches Triangulate.
    if (!inner.empty()) polygon.holes.push_back(SeenFromAbove(inner));
    // The outer markers come first and the inner ones after them, so the number of corners in the
    // outline tells where the hole begins.
    markers.insert(markers.end(), inner.begin(), inner.end());
    return NewWall(std::move(polygon), std::move(markers), outerParent.name, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeWallMeshWithoutHole(const SceneObject& parentObj, int height) {
    // The outline follows the active markers alone, while the points kept in WallData include the
    // inactive ones, so the two can differ in length.
    return NewWall({SeenFromAbove(MarkersBelow(parentObj)), {}}, MarkersBelow(parentObj, true),
                   parentObj.name, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeWallMeshWithoutHole(const Outline& points,
                                                             const std::string& parentName, int height) {
    return NewWall({points, {}}, {}, parentName, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeMesh(const std::vector<Triangle>& mesh, const std::string& name) {
    // Callers have to test for this empty result, as MakeConvex does before it sets a parent.
    if (mesh.size() <= 1) return {};
    auto hull = std::make_shared<Mesh>();
    const Prisms flat{.ground = terrainRef};
    for (auto& triangle : mesh) {
        Vector3 a = flat.FootAt(triangle[0]), b = flat.FootAt(triangle[1]), c = flat.FootAt(triangle[2]);
        if (a.y == b.y && b.y == c.y) b.y += 1;  // a flat hull would enclose nothing
        // Triangles share no vertices here. The second one starts at first = 3 and is written as
        // 5, 4, 3, which turns its winding round.
        auto first = uint32_t(hull->vertices.size());
        hull->vertices.insert(hull->vertices.end(), {a, b, c});
        hull->triangles.insert(hull->triangles.end(), {first + 2, first + 1, first});
    }
    auto object = SceneObject::Create(NameOfMesh(name));
    AddHiddenRenderer(*object, hull);
    auto trigger = object->AddComponent<MeshCollider>();
    trigger->SetConvex(true);
    trigger->SetTrigger(true);
    trigger->SetMesh(hull);
    return object;
}

Ref<SceneObject> MakeMeshFromPoints::MakeConvex(const SceneObject& obj) {
    auto container = SceneObject::Create(obj.name);
    auto renderer = obj.GetComponent<MeshRenderer>();
    // Without a mesh the caller still gets a container, only an empty one.
    if (!renderer || !renderer->mesh) return container;
    // The vertices are taken as an outline in the order in which the mesh stores them.
    for (auto& piece : ConvexPieces(SeenFromAbove(renderer->mesh->vertices)))
        if (auto trigger = MakeMesh(Triangulate({piece}), obj.name)) trigger->SetParent(container);
    return container;
}

// Greedy: the first corner stays, and each step swaps the nearest of the rest into the next place.
// Along a line, 0, 5, 1, 2 becomes 0, 1, 5, 2 and then 0, 1, 2, 5. It stops when a single corner
// is left to follow, so fewer than three come back unchanged.
Outline MakeMeshFromPoints::SortValidNodes(Outline vertices) {
    for (auto last = vertices.begin(); vertices.end() - last > 2; ++last) {
        auto distance = [&](Vector2 other) { return Distance(*last, other); };
        std::iter_swap(last + 1, std::ranges::min_element(last + 1, vertices.end(), {}, distance));
    }
    return vertices;
}
