/*
 * Draws flat drawings and their soft shadows in a level, and finds out whether a ray meets a
 * drawing's ink. Each class works out its position in one Place method, which serves drawing and
 * bounds alike, and for a Cutout the ray test too, so a rocking drawing is met where it is seen.
 * The materials come from OnCreate, and nothing is drawn without them.
 */
#include "engine/terrain/Cutout.h"

#include <array>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderPass.h"
#include "engine/render/Stage.h"
#include "engine/terrain/Scenery.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"

REFLECT(Cutout) {
    BASE(Renderer);
    FIELD(sprite);
    FIELD(color);
    FIELD(lies);
    FIELD(shadow);
}
REFLECT(GroundShadow) {
    BASE(Renderer);
    FIELD(width);
}

static constexpr float ABOVE_THE_INK = 0.2f;

static Quaternion LyingFlat() {
    static const Quaternion TURN = Quaternion::Euler(90, TerrainMap::YAW, 0);
    return TURN;
}

void Cutout::OnCreate() {
    material = Resources::Load<Material>("Material/Cutout");
    // The width is taken once, so a sprite that is set or exchanged later does not change the
    // shadow.
    if (shadow && !lies && sprite && !GetComponent<GroundShadow>())
        object.AddComponent<GroundShadow>()->width = sprite->Size().x;
}

Matrix Cutout::Place() const {
    static const Quaternion STANDING = TerrainMap::Facing();
    Quaternion turn = lies ? LyingFlat() : STANDING;
    // A turn about Y alone leaves x and z at 0 and is ignored, because the drawing keeps its face
    // to the camera. From other turns only the angle about Z is used.
    if (Quaternion own = transform.Rotation(); own.x != 0 || own.z != 0)
        turn = turn * Quaternion::AngleAxis(own.EulerAngles().z, Vector3::Forward);
    Vector3 lift{0, lies ? ABOVE_THE_INK : 0, 0};
    Matrix place = Matrix::Placement(transform.Position() + lift, turn, transform.Scale());
    // A moving spring needs the sprite's height, so callers check for a sprite first.
    return spring.IsAtRest() ? place : place * spring.Stretch(sprite->Size().y);
}

// The top of a tall tree that stands behind the viewer would lean before everything.
static bool StandsBehind(const Camera& camera, Vector3 foot) {
    Vector3 ahead = camera.transform.Forward() * Vector3(1, 0, 1);
    return Dot(foot - camera.transform.Position(), ahead) < 0;
}

void Cutout::Draw(const Camera& camera) {
    if (!sprite || !material || (!lies && StandsBehind(camera, transform.Position()))) return;
    Stage::Get().Pass().Add(*sprite, Place(), *material, color, Masking::None);
}

Bounds Cutout::GetBounds() const {
    if (!sprite) return {transform.Position(), {}};
    return Moved({sprite->PlaceAt({0.5f, 0.5f}), sprite->Size() / 2}, Place());
}

bool Cutout::IsMetBy(const Ray& ray) const {
    if (!sprite || !IsActiveAndEnabled()) return false;
    // In the drawing's own space its plane is z = 0. An eye at z = -10 with a way of z = 2 gives a
    // factor of -5, so the point met is five ways ahead.
    Matrix toDrawing = Place().Inverse();
    Vector3 eye = toDrawing.Point(ray.origin), way = toDrawing.Direction(ray.direction);
    if (way.z <= 0) return false;
    Vector2 place = (eye - way * (eye.z / way.z)).XY(), size = sprite->Size();
    constexpr float FINGER = 1, INK = 0.1f;
    auto hasInk = [&](Vector2 at) {
        // The pivot turns a position into a share of the sprite: 1 to the right in a width of 4,
        // with a pivot of 0.5, is 0.75.
        Vector2 share = Vector2{at.x / size.x, at.y / size.y} + sprite->pivot;
        return Rect{0, 0, 1, 1}.Contains(share) && sprite->texture->InkAt(sprite->UvAt(share)) > INK;
    };
    auto hasInkTowards = [&](Vector2 side, float reach) {
        for (float away = FINGER; away <= reach; away += FINGER / 2)
            if (hasInk(place + side * away)) return true;
        return false;
    };
    static const std::array<Vector2, 4> SIDES{{{-1, 0}, {1, 0}, {0, -1}, {0, 1}}};
    float whole = std::max(size.x, size.y);
    // Ink counts at the point itself, one unit away on any side, or somewhere on all four sides.
    // The hole of a ring is therefore a hit, but the wide opening under an arch is not, having no
    // ink below.
    return hasInk(place) ||
           std::ranges::any_of(SIDES, [&](Vector2 side) { return hasInkTowards(side, FINGER); }) ||
           std::ranges::all_of(SIDES, [&](Vector2 side) { return hasInkTowards(side, whole); });
}

int Cutout::Queue() const { return lies ? Scenery::Lying : Scenery::Standing; }

void GroundShadow::OnCreate() { material = Resources::Load<Material>("Material/GroundShadow"); }

Matrix GroundShadow::Place() const {
    constexpr float HALVED_AT = 12, DEPTH = 0.55f;
    Vector3 place = transform.Position();
    auto terrain = Terrain::Active();
    // The ground is never taken to be above the object, which keeps the divisor below at 1 or
    // more.
    float ground = terrain ? std::min(terrain->HeightAt(place), place.y) : place.y;
    // A width of 6 shrinks to 3 at 12 above the ground and to 1.5 at 36. The scale's sign is
    // dropped because a mirrored object has a negative X.
    float size = width * std::abs(transform.Scale().x) / (1 + (place.y - ground) / HALVED_AT);
    place.y = ground + ABOVE_THE_INK;
    return Matrix::Placement(place, LyingFlat(), {size, size * DEPTH, 1});
}

void GroundShadow::Draw(const Camera&) {
    static const auto QUAD = Mesh::Quad();
    if (material) Graphics::DrawNow(*QUAD, Place(), *material);
}

Bounds GroundShadow::GetBounds() const { return Moved({{}, {0.5f, 0.5f, 0}}, Place()); }

int GroundShadow::Queue() const { return Scenery::Shadows; }
