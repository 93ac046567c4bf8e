/*
 * Builds a level's ground from a text map and a theme, first for bodies and much later for the
 * eye. OnCreate makes the colliders, the navigation floor and one object for each stretch of
 * liquid; the picture waits until a camera first calls Offer. Questions about a world point are
 * answered by turning it into a place on the map and asking the regions there, so its height does
 * not count. The scenery keeps pointers into the list of pools, and callers are handed some too,
 * so that list must stay as it is once OnCreate has filled it.
 */
#include "engine/terrain/Terrain.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "engine/terrain/Liquid.h"
#include "engine/terrain/Painting.h"
#include "engine/terrain/Prisms.h"
#include "engine/terrain/RegionMeshes.h"
#include "engine/terrain/Scenery.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"

REFLECT(Terrain) {
    FIELD(map);
    FIELD(theme);
    FIELD(liquids);
}

static constexpr float TIER = TerrainMap::TIER;
static Ref<Terrain> activeTerrain;

// The outlines of a region as the world has them: x and z.
static std::vector<Outline> OutlinesInWorld(const Region& region) {
    std::vector<Outline> outlines = region.Outlines();
    for (Outline& outline : outlines)
        for (Vector2& place : outline) {
            Vector3 point = TerrainMap::ToWorld(place);
            place = {point.x, point.z};
        }
    return outlines;
}

bool Pool::IsThere() const { return object && object->IsActive(); }

// Takes the first outline for the outer one, so the region must not be empty.
Outline Pool::Shore() const { return OutlinesInWorld(region).front(); }

// Defined here and not in the header, because destroying the unique_ptr needs the whole Scenery,
// which the header only declares.
Terrain::Terrain() = default;
Terrain::~Terrain() = default;

Ref<Terrain> Terrain::Active() { return activeTerrain; }

void Terrain::OnCreate() {
    // All that follows dereferences both, so a terrain that lacks either is switched off before
    // the error leaves.
    if (!map || !theme) {
        SetEnabled(false);
        throw Error("a terrain needs a map and a theme");
    }
    activeTerrain = this;
    painting = Painting::Find(*map, *theme);
    if (painting) {
        // A map fills its stores of regions and depths without a lock, even in const methods, so
        // it is read here only after the painting's work has ended. Taking over that map then
        // saves working out the same regions twice.
        painting->Work().wait();
        map = painting->map;
    }
    AddGround();
    AddWalls();
    for (const Liquid& liquid : LIQUIDS) AddPools(liquid);
    // A misspelt name would otherwise just leave its template unused, since AddPools looks up only
    // the names in LIQUIDS.
    for (auto& [name, source] : liquids)
        if (std::ranges::count(LIQUIDS, name, &Liquid::name) == 0) LOG_ERROR("There is no liquid {0}", name);
    Graphics::Share("_Haze", theme->Paint("haze"));
    Graphics::Share("_HazeBack", 0.0f);
}

// The void is haze.
void Terrain::OnStart() {
    if (auto camera = Camera::Main()) camera->background = theme->Paint("haze");
}

void Terrain::AddGround() {
    auto ground = std::make_shared<Mesh>();
    // LAND holds the raised cells too, so this floor at 0 also runs on beneath the cliffs. Then
    // RAISED gets a floor at 8 with walls from 0 to 8, and PEAK, which is part of it, a floor at
    // 16 with walls from 8 to 16.
    AddFloor(*ground, map->RegionOf(Cells::LAND), 0);
    for (auto [cells, top] : {std::pair{Cells::RAISED, TIER}, {Cells::PEAK, 2 * TIER}}) {
        AddFloor(*ground, map->RegionOf(cells), top);
        AddWall(*ground, map->RegionOf(cells), top - TIER, top);
    }
    object.AddComponent<MeshCollider>()->SetMesh(ground);

    auto ways = std::make_shared<Mesh>();
    // Paths get a mesh of their own, as they may cross less than a body can stand on: '~', '%' and
    // 'T' are missing from the low floor, '#' and '^' from the high one.
    AddFloor(*ways, map->RegionOf(Cells::DRY), 0);
    AddFloor(*ways, map->RegionOf(Cells::LEDGE), TIER);
    object.AddComponent<NavigationFloor>()->mesh = ways;
}

void Terrain::AddWalls() {
    auto mesh = std::make_shared<Mesh>();
    // Each wall rises one tier above the floor it encloses: 0 to 8 around the lowland, 8 to 16
    // around the ledges, where it keeps a body from stepping off.
    AddWall(*mesh, map->RegionOf(Cells::LOWLAND), 0, TIER);
    AddWall(*mesh, map->RegionOf(Cells::LEDGE), TIER, 2 * TIER);
    auto walls = object.FindChild("Walls");
    if (!walls) walls = SceneObject::Create("Walls", &object);
    walls->AddComponent<MeshCollider>()->SetMesh(mesh);
    AddBlockingProps(*walls);
}

// With which a box of this depth covers a drawing of that height on the screen.
static float HeightOfBox(float drawn, float depth) {
    constexpr float PITCH = TerrainMap::PITCH * DEGREES_TO_RADIANS;
    // Seen from this pitch, a box covers its height times the cosine plus its depth times the
    // sine; this is solved for the height. A drawing 16 high with a depth of 6 gives (16 - 3.33) /
    // 0.832, about 15.2.
    return (drawn - depth * std::sin(PITCH)) / std::cos(PITCH);
}

// A drawing's foot is its front edge, so the box lies behind it. A ray meets a house also at its roof.
void Terrain::AddBlockingProps(SceneObject& walls) {
    constexpr float HOUSE = 12, ROOF = 0.8f;  // of the drawing, which ends with chimney and smoke
    for (auto& [name, place] : map->Marks()) {
        Vector2 foot = theme->TraitsOf(name).blocks;
        if (foot == Vector2::Zero) continue;
        Vector3 size{foot.x, TIER, foot.y};
        // Half the depth is added up the map, away from the camera, so that the front edge stays
        // at the mark. The height is that of the ground at the mark itself.
        Vector3 middle = TerrainMap::ToWorld(place + Vector2{0, foot.y / 2}, map->HeightAt(place) + TIER / 2);
        auto prop = SceneObject::Create(name, &walls);
        prop->layer = walls.layer;
        prop->tag = walls.tag;
        prop->transform.SetPlace(middle, Quaternion::Euler(0, TerrainMap::YAW, 0));
        // Set before a house raises the size below, so the obstacle for paths stays one tier high.
        prop->AddComponent<NavigationObstacle>()->size = size;
        auto box = prop->AddComponent<BoxCollider>();
        if (auto house = foot.x >= HOUSE ? theme->FindDrawing(name) : nullptr)
            size.y = std::max(size.y, HeightOfBox(ROOF * house->Size().y, foot.y));
        box->SetSize(size);
        // The object sits half a tier above the ground, so a higher box must be shifted to keep
        // its bottom there. With a height of 20 the centre moves up by 6, to 10 above the ground,
        // and the box reaches from 0 to 20.
        box->SetCenter(Vector3::Up * (size.y - TIER) / 2);
    }
}

// One exact volume: hulls would reach over bays and bridges, and a shore would need hundreds of them.
static void AddPoolTrigger(SceneObject& pool, const Region& felt) {
    constexpr Fineness UNFELT{.tolerance = 0.25f, .leastAngle = 5};
    auto triangles = Triangulate(OutlinesInWorld(felt), UNFELT);
    // Nothing may be left to feel, and then the pool goes without a collider.
    if (!triangles.empty()) Prisms{.height = PATCH_HEIGHT, .isTrigger = true}.AddCollider(pool, triangles);
}

// Paint raises an Error for a colour it does not know, so a theme needs all of them for each
// liquid on its map: for water that is "water", "water-deep", "water-foam" and "bank".
static std::shared_ptr<Material> NewSurface(const Liquid& liquid, const Theme& theme) {
    std::string name(liquid.name);
    auto material = std::make_shared<Material>("Shaders/Liquid");
    material->Set("_Shallow", theme.Paint(name));
    material->Set("_Deep", theme.Paint(name + "-deep"));
    material->Set("_Foam", theme.Paint(name + "-foam"));
    material->Set("_Bank", theme.Paint("bank"));
    material->Set("_Flow", liquid.flow);
    // OnCreate shares the theme's haze under this same name; a glowing liquid carries its own
    // colour there instead.
    if (liquid.glows) material->Set("_Haze", theme.Paint(name));
    return material;
}

// Makes one pool for each separate island of the liquid. The list may move its pools while it
// grows, so no pointer to one may be kept before OnCreate has added the last.
void Terrain::AddPools(const Liquid& liquid) {
    auto source = liquids.find(std::string(liquid.name));
    // An entry may be there and still hold no template; it then counts as none, and the pool gets
    // a bare object.
    bool hasTemplate = source != liquids.end() && source->second;
    int number = 0;
    for (Region& region : map->RegionOf(liquid.shown).Islands()) {
        auto pool = hasTemplate ? source->second->Instantiate(&object) : SceneObject::Create({}, &object);
        pool->name = Format("{0} {1}", liquid.name, ++number);
        // The trigger covers only the part of the island within the liquid's own cells. This has
        // to come before the region is moved into the pool below.
        AddPoolTrigger(*pool, region.Within(map->RegionOf(liquid.cells)));
        auto stain =
            liquid.stains ? std::make_shared<Material>("Shaders/Stain", theme->Paint("withered")) : nullptr;
        pools.push_back({&liquid, std::move(region), pool, NewSurface(liquid, *theme), stain});
    }
}

float Terrain::HeightAt(Vector3 point) const { return map->HeightAt(TerrainMap::FromWorld(point)); }

Bounds Terrain::GetBounds() const {
    Vector2 size = map->Size();
    Bounds bounds;
    // The map's fourth corner is the world's origin. These three are taken at 16, the height of a
    // peak.
    for (Vector2 corner : {Vector2{size.x, 0}, Vector2{0, size.y}, size})
        bounds.Encapsulate(TerrainMap::ToWorld(corner, 2 * TIER));
    return bounds;
}

// Tests the whole stretch as it is shown, not the narrower part that the trigger covers, and
// passes over pools whose object is gone or inactive. Null means that no pool is there.
const Pool* Terrain::PoolAt(Vector3 point) const {
    for (const Pool& pool : pools)
        if (pool.IsThere() && pool.region.Contains(TerrainMap::FromWorld(point))) return &pool;
    return nullptr;
}

const Pool* Terrain::PoolOf(const SceneObject& object) const {
    auto found = std::ranges::find(pools, object.Id(), [](const Pool& pool) { return pool.object.Id(); });
    return found == pools.end() ? nullptr : &*found;
}

// Does not rely on OnCreate having run: it checks map and theme itself and looks for the painting
// anew.
std::vector<Vector3> Terrain::PlacesOf(std::string_view mark) const {
    if (!map) return {};
    auto begun = theme ? Painting::Find(*map, *theme) : nullptr;  // its map knows the heights already
    if (begun) begun->Work().wait();
    const TerrainMap& known = begun ? *begun->map : *map;
    std::vector<Vector3> places;
    for (auto& [name, place] : known.Marks())
        if (name == mark) places.push_back(TerrainMap::ToWorld(place, known.HeightAt(place)));
    return places;
}

// A place is inside a triangle when it lies on the same side of all three edges. Comparing the
// sides with each other, not with a fixed one, lets triangles wind either way.
static bool Covers(const Mesh& drawing, Vector2 place) {
    for (size_t i = 0; i < drawing.triangles.size(); i += 3) {
        auto isLeftOf = [&](size_t from, size_t to) {
            Vector2 start = drawing.vertices[drawing.triangles[i + from]].XY();
            Vector2 side = drawing.vertices[drawing.triangles[i + to]].XY() - start, way = place - start;
            return side.x * way.y > side.y * way.x;
        };
        bool turns = isLeftOf(0, 1);
        if (isLeftOf(1, 2) == turns && isLeftOf(2, 0) == turns) return true;
    }
    return false;
}

const Prop* Terrain::PropAlong(const Ray& ray, float farthest) const {
    // Scenery is made only from a finished painting, so past this line the painting and its props
    // are there.
    if (!scenery) return nullptr;
    const Quaternion facing = TerrainMap::Facing();
    const Quaternion back = facing.Inverse();
    const Vector3 ahead = facing * Vector3::Forward;
    const float approach = Dot(ray.direction, ahead);
    const Prop* nearest = nullptr;
    for (const Prop& prop : painting->props) {
        if (prop.traits->lies) continue;
        Vector3 foot = TerrainMap::ToWorld(prop.place, prop.floor);
        // Each standing drawing is a plane through its foot, facing the camera. A foot 30 ahead,
        // met by a ray whose approach is 0.6, is reached after 50 along the ray.
        float distance = Dot(foot - ray.origin, ahead) / approach;
        if (distance <= 0 || distance >= farthest) continue;
        // Turned back and divided by the prop's size, the hit is in the drawing's own measures, as
        // its corners and triangles are.
        Vector2 place = (back * (ray.At(distance) - foot) / prop.size).XY();
        if (prop.flipped) place.x = -place.x;
        // The rectangle is tested first, as it spares most misses the walk through the triangles.
        Vector2 least = prop.drawing->PlaceAt({0, 0}), most = prop.drawing->PlaceAt({1, 1});
        if (place.x < least.x || place.y < least.y || place.x > most.x || place.y > most.y) continue;
        if (!Covers(*prop.drawing->ToMesh(), place)) continue;
        nearest = &prop;
        // From here on only a nearer prop can pass the test of distance, so the last one found is
        // the nearest.
        farthest = distance;
    }
    return nearest;
}

void Terrain::Nudge(const Prop& prop) {
    if (scenery) scenery->Nudge(prop);
}

// The first call does the costly part, and later ones only pass the camera on. After an Error the
// terrain switches itself off, and the level goes on without its picture.
void Terrain::Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen) {
    try {
        if (!painting) painting = std::make_shared<Painting>(*map, *theme);
        if (!scenery) {
            painting->Finish();
            scenery = std::make_unique<Scenery>(*painting, pools);
        }
        scenery->Offer(camera, seen);
    } catch (const Error& error) {
        LOG_ERROR("{0} cannot be painted: {1}", map->path, error.what());
        SetEnabled(false);
    }
}
