#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Marks.h"
#include "engine/render/MeshSource.h"
#include "engine/terrain/Region.h"

class Material;
class Painting;
class Scenery;
class Template;
class TerrainMap;
class Theme;
struct Liquid;
struct Prop;

// A stretch of one liquid. Its object, below the terrain's, carries a trigger that reaches a little above the
// ground and leaves out bridges. The pool is seen for as long as that object is active.
struct Pool {
    const Liquid* liquid = nullptr;
    Region region;  // on the map
    Ref<SceneObject> object;
    // Its own, so that it can change alone: _Shallow, _Deep, _Foam and _Flow, and the colour of its stain.
    std::shared_ptr<Material> surface, stain;

    bool IsThere() const;
    Outline Shore() const;  // its outer one, in the world: x and z
};

// A level's ground, made from a text map and a theme: its picture, its colliders and its ways.
//
//   { "name": "Terrain", "tag": "Terrain", "layer": "Terrain",
//     "Terrain": { "map": "Levels/Meadow", "theme": "Themes/Meadow", "liquids": { "water": "Prefabs/Water" }
//     } },
//   { "template": "Things/Boulder", "at": "Boulder" }
//
// The object stays at the world's origin, and carries the collider of ground and cliffs. The unseen walls
// around open ground and the boxes of blocking props should stop no tap: they have layer and tag of the child
// "Walls", which the scene may give it. content/README.md says how a map is written.
class Terrain : public MeshSource, public Marks {
public:
    static constexpr int ORDER = -10000;  // the ground is there when the others are created

    Terrain();
    ~Terrain() override;

    std::shared_ptr<TerrainMap> map;
    std::shared_ptr<Theme> theme;
    // What a pool's object is made from, by "water", "lava", "ice" or "blight"; without one it is bare.
    std::map<std::string, std::shared_ptr<Template>> liquids;

    static Ref<Terrain> Active();  // of the level, if it has one

    float HeightAt(Vector3 point) const;
    Bounds GetBounds() const;  // around the whole map
    const std::vector<Pool>& Pools() const { return pools; }
    const Pool* PoolAt(Vector3 point) const;
    const Pool* PoolOf(const SceneObject& object) const;
    std::vector<Vector3> PlacesOf(std::string_view mark) const override;
    const Prop* PropAlong(const Ray& ray, float farthest) const;  // the nearest that stands there and is seen
    void Nudge(const Prop& prop);

    void OnCreate() override;
    void OnStart() override;
    void Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen) override;

private:
    void AddGround();
    void AddWalls();
    void AddBlockingProps(SceneObject& walls);
    void AddPools(const Liquid& liquid);

    std::vector<Pool> pools;
    std::shared_ptr<Painting> painting;  // there from the start when the scene was preloaded
    std::unique_ptr<Scenery> scenery;    // made when a camera first draws: most tests never do
};
