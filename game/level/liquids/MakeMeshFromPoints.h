#pragma once

#include <string>
#include <vector>

#include "engine/terrain/Triangulation.h"
#include "game/level/liquids/LiquidPatch.h"

class Terrain;

struct MapGenerationData {
    std::string name;
    LiquidType groundType = LiquidType::Wall;
    Color color;
};

// Builds unseen colliders from outlines, for what a map's cells cannot say. The markers of an outline are the
// active children of an object, in their order; points are x and z. Each gives the top of what it has built.
class MakeMeshFromPoints {
public:
    using Object = Ref<SceneObject>;

    static inline Ref<Terrain> terrainRef;  // the ground to build on; none: at height 0

    // A patch of liquid.
    static Object MakeMeshFromTriangulation(const SceneObject& parentObj, const MapGenerationData& mapData);
    static Object MakeMeshFromTriangulation(const Outline& points, const MapGenerationData& mapData,
                                            const std::string& parentName);

    // Walls. The markers of all inner parents make one hole.
    static Object MakeWallMesh(const SceneObject& outerParent, int height);
    static Object MakeWallMesh(const std::vector<Object>& innerParent, const SceneObject& outerParent,
                               int height);
    static Object MakeWallMeshWithoutHole(const SceneObject& parentObj, int height);
    static Object MakeWallMeshWithoutHole(const Outline& points, const std::string& parentName, int height);

    // A prism on each triangle; up to segLength that follow each other and touch share a collider.
    static Object MakeMesh3D(const std::vector<Triangle>& mesh, float height, const std::string& name,
                             int segLength, bool isConvex, bool isTrigger);
    // A convex trigger; none for one triangle.
    static Object MakeMesh(const std::vector<Triangle>& mesh, const std::string& name);
    // Triggers over the outline that its mesh's vertices make.
    static Object MakeConvex(const SceneObject& obj);
    // Each is followed by the nearest of the rest.
    static Outline SortValidNodes(Outline vertices);
};
