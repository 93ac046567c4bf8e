/*
 * Turns a finished painting into placed meshes, sorts them into square blocks of the world and
 * picks those in sight for a camera. Ground, cliffs and pools are built whole and cut up by
 * AddInPieces; props go to Add one by one. Offer first moves the props that Nudge has set
 * swinging, then tests blocks before their pieces. Pieces keep the addresses of the painting's
 * props and of the pools, and the swinging ones are themselves held by address, so none of these
 * may move while the scenery is in use.
 */
#include "engine/terrain/Scenery.h"

#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderPass.h"
#include "engine/render/Texture.h"
#include "engine/terrain/Liquid.h"
#include "engine/terrain/Noise.h"
#include "engine/terrain/Painting.h"
#include "engine/terrain/RegionMeshes.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"
#include "engine/terrain/Wash.h"

static_assert(Scenery::Cliffs < RenderPass::FIRST_COVERED_QUEUE, "props may stand behind cliffs");

namespace {
struct Cliff {
    std::string_view cells;
    float top, bottom;
};
// Shared by AddGround, which uses the tops, and AddCliffs, which takes a bottom below 0 as the
// sign of the land's edge.
constexpr Cliff CLIFFS[] = {
    {Cells::LAND, 0, -22},  // the land's edge, which fades into the haze
    {Cells::RAISED, TerrainMap::TIER, 0},
    {Cells::PEAK, 2 * TerrainMap::TIER, TerrainMap::TIER},
};

// Of few triangles, since their sides cost twice to paint. Lines hide where they miss the outlines.
void AddSurface(Mesh& mesh, const Region& region, float height) {
    constexpr Fineness UNSEEN{.tolerance = 0.08f, .leastAngle = 5};
    for (auto [a, b, c] : Triangulate(region.Outlines(), UNSEEN))
        for (Vector2 place : {c, b, a}) AddCorner(mesh, {TerrainMap::ToWorld(place, height), place});
}

struct Pen {
    Color ink;
    float width = 0.2f;
    float gaps = -1;  // from 0 on it is lifted ever more often
};

// A line along the outlines that swells and thins. Its shader widens it: uv leads from the middle to the
// edge.
void AddInk(Mesh& mesh, const Region& region, float height, const Pen& pen) {
    const float squash = std::sin(TerrainMap::PITCH * DEGREES_TO_RADIANS);  // of the ground, on the screen
    AddRibbon(mesh, region, [&](Vector2 place, Vector2 outwards, float) {
        // Moves the line inwards by 0.2 to 0.5 on raised ground, but at height 0 from 0.1 outside
        // to 0.2 inside.
        place -= outwards * (0.3f * Noise(place / 1.6f, 15) + (height > 0 ? 0.2f : -0.1f));
        // With gaps at 0.45 the pen is off where the noise is below that and fully down from 0.6.
        // The default of -1 gives 1 everywhere, as noise never falls below 0.
        float touch = Ramp(pen.gaps, pen.gaps + 0.15f, Noise(place / 3.5f, 5));
        float width = pen.width * touch * (0.5f + Noise(place / 2.5f, 6));
        // Square to the line as the screen shows it, then stretched back onto the ground, so that
        // lines look equally wide in all directions. With a squash of 0.5, {0, 1} becomes {0, 2},
        // which the tilt halves again.
        Vector2 across = Vector2{outwards.x * squash, outwards.y}.Normalized() * Vector2{1, 1 / squash};
        Vector3 middle = TerrainMap::ToWorld(place, height + 0.12f);
        Vector3 aside = TerrainMap::ToWorld(across * width / 2);
        // Invisible where the pen is lifted, so that AddInPieces can drop the triangles there.
        Color ink = touch > 0 ? pen.ink : WithAlpha(pen.ink, 0);
        return Rung{{{middle, {aside.x, aside.z}, ink}, {middle, {-aside.x, -aside.z}, ink}}};
    });
}

std::shared_ptr<Mesh> ForCutoutShader(const Mesh& mesh, const Prop& prop) {
    auto copy = mesh.Copy();
    // Props share a material, so what sets them apart travels in their mesh. Even whole numbers
    // leave the drawing's own uv readable within 0..1: a sway of 1 turns 0.4 into 2.4. The copy
    // keeps other users of the mesh unchanged.
    for (Vector2& uv : copy->uvs) uv += 2 * Vector2{std::round(prop.traits->sway), std::round(prop.floor)};
    return copy;
}

// Between two depths of the margin, which begins at 0 and meets the screen's sides at 1. Its corners are cut
// off to follow the round ones of Margin.inc. Its uv is the place on the screen.
std::shared_ptr<Mesh> MarginRing(float inner, float outer) {
    constexpr Vector2 WIDTH{0.1f, 0.18f};
    constexpr Vector2 RIM[] = {{1, 0}, {0, 1}, {0, 1}, {-1, 0}, {-1, 0}, {0, -1}, {0, -1}, {1, 0}};
    constexpr Vector2 CORNERS[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    auto ring = std::make_shared<Mesh>();
    for (uint32_t i = 0; i < 8; i++) {
        // Two points belong to each corner of the screen. The first starts at {0.9, 0.82}, and its
        // RIM of {1, 0} leads to {1, 0.82} at depth 1.
        Vector2 start = CORNERS[i / 2] * (Vector2{1, 1} - WIDTH);
        for (float depth : {outer, inner}) ring->uvs.push_back(start + RIM[i] * WIDTH * depth);
        // Joins the outer and inner point of this step with those of the next; the remainder leads
        // the last step back to the first.
        for (uint32_t corner : {0, 1, 2, 2, 1, 3}) ring->triangles.push_back((2 * i + corner) % 16);
    }
    // All at the origin, since the shape is in the uvs; there must still be one vertex for each
    // uv.
    ring->vertices.resize(16);
    return ring;
}

std::pair<int, int> BlockAt(Vector3 point) {
    constexpr float SIDE = 48;
    // Rounded down, not cut off: otherwise -1 and 1 would share block 0, making it twice as wide.
    return {int(std::floor(point.x / SIDE)), int(std::floor(point.z / SIDE))};
}
}  // namespace

Scenery::Scenery(const Painting& finished, const std::vector<Pool>& pools)
    : map(*finished.map), theme(finished.theme), paper(finished.paper) {
    AddGround(finished.wash);
    AddCliffs();
    AddPools(finished, pools);
    AddProps(finished.props);
    MakeMargins();
}

void Scenery::Nudge(const Prop& prop) {
    auto known = std::ranges::find(nudged, &prop, [](auto& one) { return one.piece->prop; });
    // A prop that still swings gets another push on the same spring; a second entry would take the
    // stretched place for its resting one.
    if (known != nudged.end()) return known->spring.Nudge();
    for (auto& [where, block] : blocks)
        for (Piece& piece : block.pieces) {
            if (piece.prop != &prop) continue;
            // Keeps the resting place to stretch from, and takes away what was fixed for it until
            // the prop is still again.
            nudged.push_back({&piece, {}, piece.place, std::exchange(piece.fixed, {})});
            return nudged.back().spring.Nudge();
        }
}

void Scenery::SwingProps() {
    for (Nudged& one : nudged) {
        // Always from the resting place, so that stretches do not add up from frame to frame.
        one.piece->place = one.place * one.spring.Stretch(one.piece->prop->drawing->Size().y);
        // Given back before the entry is erased below, as the entry holds the only copy.
        if (one.spring.IsAtRest()) one.piece->fixed = std::move(one.fixed);
    }
    std::erase_if(nudged, [](auto& one) { return one.spring.IsAtRest(); });
}

void Scenery::Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen) {
    SwingProps();
    Frustum frustum(camera.Projection() * camera.View());
    for (auto& [where, block] : blocks) {
        if (!frustum.Touches(block.bounds)) continue;
        // Pieces of a pool are left out while it is not there, but stay in their block for its
        // return.
        for (const Piece& piece : block.pieces)
            if (frustum.Touches(piece.bounds) && (!piece.pool || piece.pool->IsThere()))
                seen.push_back(&piece);
    }
    // Only a camera without a target gets the margins.
    if (camera.target) return;
    // Their shape comes from the uvs, so this merely gives them a point in front of the camera, 1
    // beyond its nearest distance.
    Vector3 inSight = camera.transform.PointToWorld(Vector3::Forward * (camera.nearest + 1));
    for (PlacedMesh& margin : margins) {
        margin.place = Matrix::Placement(inSight, {}, Vector3::One);
        seen.push_back(&margin);
    }
}

void Scenery::AddGround(const std::shared_ptr<Texture>& wash) {
    Mesh lowland, tops, lines;
    for (const Cliff& cliff : CLIFFS) {
        // The two raised levels share one mesh and the land has its own, because they are drawn in
        // different queues.
        AddSurface(cliff.top > 0 ? tops : lowland, map.RegionOf(cliff.cells), cliff.top);
        AddInk(lines, map.RegionOf(cliff.cells), cliff.top, {theme.Paint("ink"), 0.22f});
    }
    Pen faint{WithAlpha(theme.Paint("ink"), 0.55f), 0.13f, 0.45f};
    AddInk(lines, map.RegionOf(":"), 0, faint);
    // These marks lie one tier up, so their line does too.
    AddInk(lines, map.RegionOf(";"), TerrainMap::TIER, faint);
    AddInk(lines, map.RegionOf(Cells::SAND), 0, faint);
    AddInPieces(lines, NewMaterial("Ink", Ink));

    for (auto [mesh, queue] : {std::pair{&tops, Tops}, {&lowland, Lowland}}) {
        auto ground = NewMaterial("Ground", queue);
        ground->texture = wash;
        AddInPieces(*mesh, ground);
    }
}

// Faces that look to the right lie in shade, and lava lights their feet. The shader doubles these colours.
void Scenery::AddCliffs() {
    const Color shade = theme.Paint("shadow"), heat = theme.Paint("lava-glow");
    // The one set of depths that Painting does not forget.
    const NodeGrid& lava = map.DepthsIn(Cells::LAVA);
    Mesh faces, edge;
    for (const Cliff& cliff : CLIFFS) {
        bool overhangs = cliff.bottom < 0;
        AddRibbon(
            overhangs ? edge : faces, map.RegionOf(cliff.cells),
            [&](Vector2 place, Vector2 outwards, float fromMiddle) {
                // Fully lit up to an outwards.x of -0.2 and in full shade at 1; at 0.4 it is
                // halfway. Halved to make up for the doubling.
                Color light = Lerp(Color::White, shade, Ramp(-0.2f, 1, outwards.x)) * Color{0.5f, 0.5f, 0.5f};
                // Depths are negative outside the lava: 14 away there is no glow, 8 away half of
                // it, and from 2 on all of it. The foot of the land's edge is transparent instead,
                // which makes the fade.
                Color below = WithAlpha(Lerp(light, heat, Ramp(-14, -2, lava.At(place))), overhangs ? 0 : 1);
                // Ordinary cliffs lean out by 0.4 to 1.6 at the foot, unevenly; the land's edge
                // draws in by 2 beneath the land.
                Vector2 foot = place + outwards * (overhangs ? -2 : 0.4f + 1.2f * Noise(place / 3, 12));
                return Rung{{{TerrainMap::ToWorld(place, cliff.top), {fromMiddle, 0}, light},
                             {TerrainMap::ToWorld(foot, cliff.bottom),
                              {fromMiddle, cliff.top - cliff.bottom},
                              below}}};
            });
    }
    for (auto [mesh, queue] : {std::pair{&faces, Cliffs}, {&edge, LandsEdge}}) {
        auto stone = NewMaterial("Cliff", queue);
        // DrawingsFor always names this one, so the painting has asked for it whatever the map
        // holds.
        stone->texture = theme.Drawing("Cliff")->texture;
        AddInPieces(*mesh, stone);
    }
}

void Scenery::AddPools(const Painting& painting, const std::vector<Pool>& pools) {
    auto ink = NewMaterial("Ink", Ink);
    for (const Pool& pool : pools) {
        // Throws if the painting has no shore for this liquid, so the pools must come from the
        // same map.
        pool.surface->texture = painting.shores.at(pool.liquid->name);
        PutOnPaper(*pool.surface, Liquids);
        Mesh surface, shore;
        // Above the stain at 0.02 and below the ink, which AddInk lifts by 0.12.
        AddSurface(surface, pool.region, 0.05f);
        AddInPieces(surface, pool.surface, &pool);
        AddInk(shore, pool.region, 0, {theme.Paint("ink")});
        AddInPieces(shore, ink, &pool);
        if (pool.stain) AddStain(pool);
    }
}

// Not part of the wash, because it goes with its pool.
void Scenery::AddStain(const Pool& pool) {
    // Starts at a point of the pool, since bounds that began at the origin would reach all the way
    // there. The first outline is enough: in a single island it encloses the holes.
    Bounds around{pool.region.Outlines().front().front(), {}};
    for (Vector2 place : pool.region.Outlines().front())
        around.Encapsulate(Bounds{place, {STAIN_REACH, STAIN_REACH}});
    Rect area = Rect::FromCorners(around.Min().XY(), around.Max().XY());

    PutOnPaper(*pool.stain, Stains);
    pool.stain->texture = PaintStain(pool.region, area);
    // A colour only as a carrier of four numbers: the corner and size of the sheet on the map.
    pool.stain->Set("_Area", Color{area.x, area.y, area.width, area.height});
    Mesh sheet;
    for (Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 0}, {1, 0}, {0, 1}, {1, 1}})
        AddCorner(sheet, {TerrainMap::ToWorld(area.Min() + corner * area.Size(), 0.02f), corner});
    AddInPieces(sheet, pool.stain, &pool);
}

void Scenery::AddProps(const std::vector<Prop>& props) {
    std::map<std::pair<Texture*, Queue>, std::shared_ptr<Material>> materials;
    const Color faded = theme.Paint("vary");
    for (const Prop& prop : props) {
        auto& drawing = prop.drawing;
        bool lies = prop.traits->lies;
        Queue queue = lies ? Lying : Standing;
        // One material for each texture and queue; with a single atlas page, that is one for lying
        // and one for standing props.
        auto& material = materials[{drawing->texture.get(), queue}];
        if (!material) {
            // Without paper, which would be compared for each prop in every frame.
            material = std::make_shared<Material>(lies ? "Shaders/Cutout" : "Shaders/Prop");
            material->queue = queue;
            material->texture = drawing->texture;
        }
        auto mesh = ForCutoutShader(*drawing->ToMesh(), prop);
        auto cover = prop.cover ? ForCutoutShader(*prop.cover, prop) : nullptr;
        Color color = Lerp(Color::White, faded, prop.faded);
        // Alpha carries the sharpness as a power of two: 64 pixels per unit give 6 / 8 = 0.75, and
        // at double size 5 / 8. From 1 to 256 pixels this stays within 0..1.
        if (!lies) color.a = std::log2(drawing->pixelsPerUnit / prop.size) / 8;  // see Prop.glsl
        mesh->colors.assign(mesh->uvs.size(), color);

        // Lying props are lifted over the ink at 0.12, which would otherwise cut through them.
        Vector3 foot = TerrainMap::ToWorld(prop.place, prop.floor + (lies ? 0.2f : 0));
        Quaternion turn = lies ? Quaternion::Euler(90, TerrainMap::YAW, 0) : TerrainMap::Facing();
        Vector3 scale = Vector3{prop.flipped ? -1.0f : 1.0f, 1, 1} * prop.size;
        Matrix place = Matrix::Placement(foot, turn, scale);
        Add({{mesh, place, material, {*mesh, cover.get(), place}}, nullptr, &prop});
    }
}

// The bare page around the painting: rings, so that the middle of the screen costs nothing. The dry strokes
// stay in the outer one, and the inner one needs no paper.
void Scenery::MakeMargins() {
    // At depth 2 the slanted corner of the ring just reaches the corner of the screen: halfway
    // between {1.1, 0.82} and {0.9, 1.18} lies {1, 1}. A smaller value would leave it bare.
    constexpr float PALE_FROM = 0.16f, DRY_FROM = 0.56f, CORNER = 2;
    margins.push_back({MarginRing(DRY_FROM, CORNER), {}, NewMaterial("Margin", Margin)});
    margins.push_back({MarginRing(PALE_FROM, DRY_FROM), {}, NewMaterial("InnerMargin", Margin)});
    for (PlacedMesh& margin : margins) margin.material->Set("_Page", theme.Paint("page"));
}

std::shared_ptr<Material> Scenery::NewMaterial(const std::string& shader, Queue queue) const {
    auto material = std::make_shared<Material>("Shaders/" + shader);
    PutOnPaper(*material, queue);
    return material;
}

void Scenery::PutOnPaper(Material& material, Queue queue) const {
    material.queue = queue;
    material.Set("_Paper", paper);
    // One over the size, so that a product with a place on the map lies in 0..1.
    material.Set("_Map", Color{1 / map.Size().x, 1 / map.Size().y});
}

void Scenery::AddInPieces(const Mesh& mesh, const std::shared_ptr<Material>& material, const Pool* pool) {
    std::map<std::pair<int, int>, Mesh> parts;
    // Reads the vertices in threes and ignores the indices, so the mesh must come from AddCorner,
    // without shared vertices.
    for (size_t first = 0; first < mesh.vertices.size(); first += 3) {
        // Nothing to see at all three corners, as where a pen was lifted.
        if (mesh.colors[first].a + mesh.colors[first + 1].a + mesh.colors[first + 2].a == 0) continue;
        // The first corner decides, so a triangle may hang over the edge of its block; the bounds
        // allow for that.
        Mesh& part = parts[BlockAt(mesh.vertices[first])];
        for (size_t i = first; i < first + 3; i++)
            AddSharedCorner(part, {mesh.vertices[i], mesh.uvs[i], mesh.colors[i]});
    }
    for (auto& [where, part] : parts) {
        part.TakeSnapshot();  // now, and not when it first comes into sight
        Add({{std::make_shared<Mesh>(std::move(part)), {}, material}, pool});
    }
}

void Scenery::Add(Piece piece) {
    piece.bounds = Moved(piece.mesh->KnownBounds(), piece.place);
    // A new block starts with the bounds of its first piece, not with empty ones at the origin. It
    // grows with later pieces, because Offer skips all of them when the block is out of sight.
    Block& block = blocks.try_emplace(BlockAt(piece.bounds.center), Block{piece.bounds}).first->second;
    block.bounds.Encapsulate(piece.bounds);
    block.pieces.push_back(std::move(piece));
}
