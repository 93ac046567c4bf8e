#include "game/level/liquids/MakeMeshFromPoints.h"

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/terrain/Terrain.h"
#include "game/level/liquids/Liquids.h"
#include "game/level/liquids/ObservableCompoundTriggerTrigger.h"

static constexpr int TRIANGLES_A_SEGMENT = 6;

static std::vector<Vector3> MarkersBelow(const SceneObject& parent, bool alsoInactive = false) {
    std::vector<Vector3> markers;
    for (auto& child : parent.Children())
        if (alsoInactive || child->IsActiveSelf()) markers.push_back(child->transform.Position());
    return markers;
}

static Polygons::Corners SeenFromAbove(const std::vector<Vector3>& places) {
    Polygons::Corners corners;
    for (Vector3 place : places) corners.push_back({place.x, place.z});
    return corners;
}

static Vector3 CornerOnGround(Vector2 corner) {
    Vector3 place{corner.x, 0, corner.y};
    if (auto terrain = MakeMeshFromPoints::terrainRef) place.y = terrain->HeightAt(place);
    return place;
}

static std::string NameOfMesh(const std::string& name) { return name.empty() ? "TestMesh" : name; }

static Ref<SceneObject> NewUnseenCollider(const std::string& name, std::shared_ptr<Mesh> mesh, bool isConvex,
                                          bool isTrigger) {
    auto object = SceneObject::Create(name);
    auto renderer = object->AddComponent<MeshRenderer>();
    renderer->mesh = mesh;
    renderer->SetEnabled(false);
    auto collider = object->AddComponent<MeshCollider>();
    collider->SetConvex(isConvex);
    collider->SetTrigger(isTrigger);
    collider->SetMesh(mesh);
    return object;
}

// Its sides face both ways.
static void AddPrism(Mesh& mesh, const std::array<Vector2, 3>& triangle, float height) {
    static constexpr uint32_t FACES[] = {4, 3, 0, 0, 1, 4, 0, 3, 4, 4, 1, 0, 5, 4, 1, 1, 2, 5, 1, 4, 5,
                                         5, 2, 1, 5, 3, 0, 0, 2, 5, 0, 3, 5, 5, 2, 0, 5, 4, 3, 0, 1, 2};
    for (uint32_t corner : FACES) mesh.triangles.push_back(uint32_t(mesh.vertices.size()) + corner);
    for (float lift : {0.0f, height})
        for (Vector2 corner : triangle) mesh.vertices.push_back(CornerOnGround(corner) + Vector3::Up * lift);
}

static Ref<SceneObject> NewWall(WallData::Polygon polygon, std::vector<Vector3> markers,
                                const std::string& name, int height) {
    auto wall = MakeMeshFromPoints::MakeMesh3D(Polygons::Triangulate(polygon), float(height), name,
                                               TRIANGLES_A_SEGMENT, false, false);
    auto data = wall->AddComponent<WallData>();
    data->polygon = std::move(polygon);
    data->points = std::move(markers);
    return wall;
}

Ref<SceneObject> MakeMeshFromPoints::MakeMesh3D(const Polygons::Triangles& mesh, float height,
                                                const std::string& name, int segLength, bool isConvex,
                                                bool isTrigger) {
    auto container = SceneObject::Create(NameOfMesh(name) + "_container");
    auto segment = std::make_shared<Mesh>();
    int prisms = 0;
    for (size_t i = 0; i < mesh.size(); i++) {
        AddPrism(*segment, mesh[i], height);
        bool touchesNext =
            i + 1 < mesh.size() && std::ranges::find_first_of(mesh[i], mesh[i + 1]) != mesh[i].end();
        if (touchesNext && ++prisms < segLength) continue;
        NewUnseenCollider(NameOfMesh(name) + "_segment", segment, isConvex, isTrigger)->SetParent(container);
        segment = std::make_shared<Mesh>();
        prisms = 0;
    }
    return container;
}

Ref<SceneObject> MakeMeshFromPoints::MakeMeshFromTriangulation(const SceneObject& parentObj,
                                                               const MapGenerationData& mapData) {
    return MakeMeshFromTriangulation(SeenFromAbove(MarkersBelow(parentObj)), mapData, parentObj.name);
}

Ref<SceneObject> MakeMeshFromPoints::MakeMeshFromTriangulation(const Polygons::Corners& points,
                                                               const MapGenerationData& mapData,
                                                               const std::string& parentName) {
    auto container =
        MakeMesh3D(Polygons::Triangulate({points, {}}), 0.1f, parentName, TRIANGLES_A_SEGMENT, true, true);
    container->AddComponent<Body>()->SetKinematic(true);
    container->AddComponent<ObservableCompoundTriggerTrigger>();
    auto* patch = static_cast<LiquidPatch*>(
        container->AddComponent(Liquids::GetLiquidClassFromType(mapData.groundType)));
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
    for (auto& parent : innerParent)
        if (parent) std::ranges::copy(MarkersBelow(*parent), std::back_inserter(inner));
    WallData::Polygon polygon{SeenFromAbove(markers), {}};
    if (!inner.empty()) polygon.holes.push_back(SeenFromAbove(inner));
    markers.insert(markers.end(), inner.begin(), inner.end());
    return NewWall(std::move(polygon), std::move(markers), outerParent.name, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeWallMeshWithoutHole(const SceneObject& parentObj, int height) {
    return NewWall({SeenFromAbove(MarkersBelow(parentObj)), {}}, MarkersBelow(parentObj, true),
                   parentObj.name, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeWallMeshWithoutHole(const Polygons::Corners& points,
                                                             const std::string& parentName, int height) {
    return NewWall({points, {}}, {}, parentName, height);
}

Ref<SceneObject> MakeMeshFromPoints::MakeMesh(const Polygons::Triangles& mesh, const std::string& name) {
    if (mesh.size() <= 1) return {};
    auto hull = std::make_shared<Mesh>();
    for (auto& triangle : mesh) {
        Vector3 a = CornerOnGround(triangle[0]), b = CornerOnGround(triangle[1]),
                c = CornerOnGround(triangle[2]);
        if (a.y == b.y && b.y == c.y) b.y += 1;  // a flat hull would enclose nothing
        auto first = uint32_t(hull->vertices.size());
        hull->vertices.insert(hull->vertices.end(), {a, b, c});
        hull->triangles.insert(hull->triangles.end(), {first + 2, first + 1, first});
    }
    return NewUnseenCollider(NameOfMesh(name), hull, true, true);
}

Ref<SceneObject> MakeMeshFromPoints::MakeConvex(const SceneObject& obj) {
    auto container = SceneObject::Create(obj.name);
    auto renderer = obj.GetComponent<MeshRenderer>();
    if (!renderer || !renderer->mesh) return container;
    for (auto& piece : Polygons::ConvexPieces(SeenFromAbove(renderer->mesh->vertices)))
        if (auto trigger = MakeMesh(Polygons::Triangulate({piece, {}}), obj.name))
            trigger->SetParent(container);
    return container;
}

Polygons::Corners MakeMeshFromPoints::SortValidNodes(Polygons::Corners vertices) {
    for (auto last = vertices.begin(); vertices.end() - last > 2; ++last) {
        auto distance = [&](Vector2 other) { return Distance(*last, other); };
        std::iter_swap(last + 1, std::ranges::min_element(last + 1, vertices.end(), {}, distance));
    }
    return vertices;
}
