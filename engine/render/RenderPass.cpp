/*
 * Writes down what is to be drawn, and compares passes so that equal ones need not be painted
 * again. Small meshes, sprites and fixed props are turned into world vertices in shared lists,
 * where neighbours of the same look join into one call; a large mesh gets a call of its own with a
 * snapshot. Props with covers also raise the tier that later calls are given. CatchUpTextures has
 * to run before two passes are compared, for only the editions tell that a texture's contents have
 * changed. A pass that ends leaves its long lists for WithRoom to hand out again.
 */
#include "engine/render/RenderPass.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>

#include "engine/core/SameBytes.h"

// A mesh up to this size costs less when it is copied together with others than when it is drawn alone.
static constexpr size_t SMALL_MESH = 128;

namespace {
// The long lists of passes that are over, for the next ones to fill: growing them anew in each frame would
// copy them again and again, and ask the system for fresh memory.
struct EmptiedLists {
    std::vector<RenderPass::Vertex> vertices;
    std::vector<uint32_t> triangles, coverTriangles;
    std::vector<RenderPass::Call> calls;
};
std::vector<EmptiedLists>& SpareLists() {
    // Never deleted, so a pass that ends while the program shuts down still finds the list alive.
    static auto& spare = *new std::vector<EmptiedLists>;
    return spare;
}

// The roomiest lie last, and go first: cameras have their turn before the overlays.
void KeepSpare(EmptiedLists lists) {
    constexpr size_t MOST_SPARE = 4;
    auto& spare = SpareLists();
    spare.push_back(std::move(lists));
    std::ranges::sort(spare, {}, [](const EmptiedLists& one) { return one.vertices.capacity(); });
    // After sorting, the first has the least room and is the one to let go.
    if (spare.size() > MOST_SPARE) spare.erase(spare.begin());
}
}  // namespace

RenderPass::~RenderPass() {
    // A pass that was moved from has no room left, so only its last holder gives the lists back.
    if (vertices.capacity() == 0) return;
    vertices.clear();
    triangles.clear();
    coverTriangles.clear();
    calls.clear();
    KeepSpare({std::move(vertices), std::move(triangles), std::move(coverTriangles), std::move(calls)});
}

// Filled, for the system hands memory out only when it is touched. One pass is painted while the next is
// written.
void RenderPass::MakeRoom() {
    constexpr size_t VERTICES = 48'000, CALLS = 600;
    static bool made = false;
    if (made) return;
    made = true;
    // Both live until the function ends, so their destructors leave two separate sets of lists.
    // Made one after the other, the second could simply have reused the first.
    RenderPass passes[2];
    for (RenderPass& pass : passes) {
        pass.vertices.resize(VERTICES);
        pass.triangles.resize(2 * VERTICES);
        pass.coverTriangles.resize(VERTICES);
        pass.calls.resize(CALLS);
    }
}

RenderPass RenderPass::WithRoom() {
    RenderPass pass;
    if (SpareLists().empty()) return pass;
    EmptiedLists& lists = SpareLists().back();
    pass.vertices = std::move(lists.vertices);
    pass.triangles = std::move(lists.triangles);
    pass.coverTriangles = std::move(lists.coverTriangles);
    pass.calls = std::move(lists.calls);
    // Only now, for the reference above points into the list that gets shorter here.
    SpareLists().pop_back();
    return pass;
}

static bool SameMatrix(const Matrix& a, const Matrix& b) { return std::ranges::equal(a.m, b.m); }

static bool SameValues(const std::shared_ptr<const ShaderValues>& a,
                       const std::shared_ptr<const ShaderValues>& b) {
    // The same snapshot settles it at once; otherwise the contents are compared, and no values
    // equal only no values.
    return a == b || (a && b && *a == *b);
}

bool RenderPass::Look::operator==(const Look& other) const {
    return shader == other.shader && texture == other.texture && masking == other.masking &&
           ontoStencil == other.ontoStencil && tier == other.tier && textureOffset == other.textureOffset &&
           SameValues(values, other.values);
}

bool RenderPass::Call::operator==(const Call& other) const {
    return mesh == other.mesh && first == other.first && count == other.count && color == other.color &&
           look == other.look && SameMatrix(place, other.place);
}

bool RenderPass::operator==(const RenderPass& other) const {
    // Time passes in every frame, so it counts only where a shader reads it. Otherwise no two
    // frames would ever be equal.
    bool moves = std::ranges::any_of(calls, [](const Call& call) { return call.look.shader->UsesTime(); });
    if (moves && time != other.time) return false;
    return SameMatrix(toScreen, other.toScreen) && background == other.background &&
           editions == other.editions && SameValues(shared, other.shared) && calls == other.calls &&
           SameBytes(vertices, other.vertices) && SameBytes(triangles, other.triangles);
}

size_t RenderPass::CallsAsIn(const RenderPass& other) const {
    // Covers hide calls across the whole pass, so a pass with any can't be split.
    if (!covers.empty() || !SameMatrix(toScreen, other.toScreen) || background != other.background ||
        editions != other.editions || !SameValues(shared, other.shared))
        return 0;
    size_t same = 0, corner = 0;
    for (; same < std::min(calls.size(), other.calls.size()); same++) {
        // The rest is painted later with depth and stencil cleared, so a call that writes or reads
        // either has to stay with it.
        const Call& call = calls[same];
        bool leavesMoreThanColor =
            call.look.shader->IsSolid() || call.look.ontoStencil || call.look.masking != Masking::None;
        if (!(call == other.calls[same]) || call.look.shader->UsesTime() || leavesMoreThanColor) break;
        if (call.mesh) continue;
        auto corners = std::span(triangles).subspan(call.first, call.count);
        // The vertices before "corner" have been compared already. A first quad with corners 0, 1,
        // 2, 0, 2, 3 has 3 as its largest, so vertices 0 to 3 are compared and the next run starts
        // at 4.
        size_t end = corners.empty() ? corner : std::max(corner, size_t(std::ranges::max(corners)) + 1);
        if (!std::ranges::equal(corners, std::span(other.triangles).subspan(call.first, call.count)) ||
            other.vertices.size() < end ||
            std::memcmp(&vertices[corner], &other.vertices[corner], (end - corner) * sizeof(Vertex)))
            break;
        corner = end;
    }
    return same;
}

int RenderPass::TierOf(const Material& material, Masking masking) const {
    // Masked calls and shapes for masks use the stencil for themselves, and early queues may hide
    // a cover, so none of these takes part in tiers.
    bool isCovered = material.queue >= FIRST_COVERED_QUEUE && masking == Masking::None && !ontoStencil;
    return isCovered ? tier : NEVER_COVERED;
}

RenderPass::Look RenderPass::LookOf(const Material& material, const std::shared_ptr<Texture>& texture,
                                    Masking masking) const {
    return {material.shader, texture,     material.Snapshot(),      material.textureOffset,
            masking,         ontoStencil, TierOf(material, masking)};
}

// The corners from "first" to "end" are new. Most go on with the last run, and for those no look is made.
void RenderPass::JoinRun(std::vector<Call>& runs, const Material& material,
                         const std::shared_ptr<Texture>& texture, Masking masking, size_t first,
                         size_t end) const {
    // A large mesh has no run of corners to lengthen, so whatever follows it starts a new one.
    const Look* last = runs.empty() || runs.back().mesh ? nullptr : &runs.back().look;
    bool goesOn = last && last->texture == texture && last->shader == material.shader &&
                  last->masking == masking && last->ontoStencil == ontoStencil &&
                  last->tier == TierOf(material, masking) && last->textureOffset == material.textureOffset &&
                  SameValues(last->values, material.Snapshot());
    if (!goesOn) runs.push_back({.look = LookOf(material, texture, masking), .first = first});
    // Runs lie end to end in the list: one that began at corner 6 and now ends at 18 has a count
    // of 12.
    runs.back().count = end - runs.back().first;
}

void RenderPass::Add(const Mesh& mesh, const Matrix& place, const Material& material) {
    if (mesh.triangles.size() < 3 || !material.shader) return;
    // A mesh of 128 vertices is still gathered; one of 129 is drawn alone, with its place left to
    // the shader.
    if (mesh.vertices.size() > SMALL_MESH) {
        calls.push_back({LookOf(material, material.texture, material.masking), mesh.TakeSnapshot(), place,
                         material.color});
        return;
    }
    size_t first = triangles.size();
    Gather(mesh, place, material.color);
    JoinRun(calls, material, material.texture, material.masking, first, triangles.size());
}

void RenderPass::Add(const Sprite& sprite, const Matrix& place, const Material& material, Color color,
                     Masking masking) {
    // Nothing is added before this check, so a sprite without a texture or a material without a
    // shader leaves the pass as it was.
    if (!sprite.texture || !material.shader) return;
    size_t first = triangles.size();
    if (sprite.outline) {
        Gather(*sprite.outline, place, material.color * color);
    } else {
        auto corner = uint32_t(vertices.size());
        Color32 tint = material.color * color;
        for (Vector2 share : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 1}, Vector2{1, 0}})
            vertices.push_back({place.Point(sprite.PlaceAt(share)), sprite.UvAt(share), tint});
        // With 8 vertices there before, the quad's triangles are 8, 9, 10 and 8, 10, 11.
        triangles.insert(triangles.end(), {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
    }
    JoinRun(calls, material, sprite.texture, masking, first, triangles.size());
}

RenderPass::Fixed::Fixed(const Mesh& mesh, const Mesh* cover, const Matrix& place) {
    // Borrowed only as a workbench. The results are copied out below, so the prop keeps no more
    // memory than it needs and the roomy lists go back.
    RenderPass pass = WithRoom();
    pass.Gather(mesh, place, Color::White);
    shownCorners = pass.triangles.size();
    if (cover) pass.Gather(*cover, place, Color::White);
    vertices = pass.vertices;
    // Narrowed to 16 bits to halve the list. This holds while mesh and cover together have at most
    // 65,536 vertices.
    corners.assign(pass.triangles.begin(), pass.triangles.end());
}

// Gives where they begin in the list.
static size_t AppendCorners(std::vector<uint32_t>& list, std::span<const uint16_t> corners, uint32_t base) {
    size_t first = list.size();
    list.insert(list.end(), corners.begin(), corners.end());
    // Added after the corners have been widened to 32 bits, so a large base doesn't wrap around.
    for (uint32_t& corner : std::span(list).subspan(first)) corner += base;
    return first;
}

void RenderPass::Add(const Fixed& fixed, const Material& material) {
    constexpr int COVERS_IN_A_TIER = 12;  // each tier costs two calls
    if (!material.shader) return;
    auto base = uint32_t(vertices.size());
    vertices.insert(vertices.end(), fixed.vertices.begin(), fixed.vertices.end());
    std::span corners = fixed.corners;
    if (corners.size() > fixed.shownCorners) {
        // The first twelve covers get tier 1 and the thirteenth tier 2; from the 1,513th on, all
        // share tier 127. It has to be set before the prop's own run is joined below, or its cover
        // would hide the prop itself.
        tier = std::min(1 + coverCount++ / COVERS_IN_A_TIER, LAST_TIER);
        size_t first = AppendCorners(coverTriangles, corners.subspan(fixed.shownCorners), base);
        // Without a texture in the look, covers of props that differ only in their texture still
        // join into one run.
        JoinRun(covers, material, nullptr, Masking::None, first, coverTriangles.size());
    }
    size_t first = AppendCorners(triangles, corners.first(fixed.shownCorners), base);
    JoinRun(calls, material, material.texture, material.masking, first, triangles.size());
}

// The lists grow once, and the loops call nothing.
void RenderPass::Gather(const Mesh& mesh, const Matrix& place, Color color) {
    uint32_t base = uint32_t(vertices.size()), count = uint32_t(mesh.vertices.size());
    // New vertices start out with the colour given, and keep it if the mesh has no colours of its
    // own.
    vertices.resize(base + count, {.color = color});
    std::span added = std::span(vertices).subspan(base);

    const float* m = place.m;
    // The matrix lies column by column, so these are its axes, with any scale still in them.
    const Vector3 right{m[0], m[1], m[2]}, up{m[4], m[5], m[6]}, forward{m[8], m[9], m[10]};
    const Vector3 origin = place.Position();
    for (uint32_t i = 0; i < count; i++) {
        Vector3 own = mesh.vertices[i];
        added[i].position = right * own.x + up * own.y + forward * own.z + origin;
    }
    // A list that doesn't match the vertices one to one is left out, rather than read past its
    // end.
    if (mesh.uvs.size() == count)
        for (uint32_t i = 0; i < count; i++) added[i].uv = mesh.uvs[i];
    if (mesh.colors.size() == count) {
        bool isWhite = color == Color::White;
        for (uint32_t i = 0; i < count; i++)
            added[i].color = isWhite ? mesh.colors[i] : Color32(mesh.colors[i] * color);
    }

    size_t first = triangles.size();
    triangles.resize(first + mesh.triangles.size());
    uint32_t* next = triangles.data() + first;
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        uint32_t a = mesh.triangles[i], b = mesh.triangles[i + 1], c = mesh.triangles[i + 2];
        // A corner beyond the mesh's vertices would point at those of another mesh or past the
        // end, so the whole triangle is dropped.
        if (std::max({a, b, c}) >= count) continue;
        *next++ = base + a;
        *next++ = base + b;
        *next++ = base + c;
    }
    // Cuts off the places that dropped triangles and leftover corners didn't fill.
    triangles.resize(size_t(next - triangles.data()));
}

void RenderPass::CatchUpTextures() {
    auto catchUp = [this](const std::shared_ptr<Texture>& texture) {
        // Catching up may paint the texture first, if it is itself a target. Editions are kept in
        // the order met, duplicates too, so equal passes list them alike.
        if (texture) editions.push_back(texture->CatchUp());
    };
    auto catchUpAll = [&](const std::shared_ptr<const ShaderValues>& values) {
        if (!values) return;
        for (auto& [name, texture] : values->textures) catchUp(texture);
    };
    catchUpAll(shared);
    for (Call& call : calls) {
        catchUp(call.look.texture);
        catchUpAll(call.look.values);
    }
}
