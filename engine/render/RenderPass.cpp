#include "engine/render/RenderPass.h"

#include <cstring>
#include <span>

// A mesh up to this size costs less when it is copied together with others than when it is drawn alone.
static constexpr size_t SMALL_MESH = 128;

namespace {
// The long lists of passes that are over, for the next ones to fill: growing them anew in each frame would
// copy them again and again, and ask the system for fresh memory.
struct EmptiedLists {
    std::vector<RenderPass::Vertex> vertices;
    std::vector<uint32_t> triangles, coverTriangles;
};
std::vector<EmptiedLists>& SpareLists() {
    static auto& spare = *new std::vector<EmptiedLists>;
    return spare;
}
}  // namespace

RenderPass::~RenderPass() {
    constexpr size_t MOST_SPARE = 4;
    if (vertices.capacity() == 0 || SpareLists().size() == MOST_SPARE) return;
    vertices.clear();
    triangles.clear();
    coverTriangles.clear();
    SpareLists().push_back({std::move(vertices), std::move(triangles), std::move(coverTriangles)});
}

RenderPass RenderPass::WithRoom() {
    RenderPass pass;
    if (SpareLists().empty()) return pass;
    EmptiedLists& lists = SpareLists().back();
    pass.vertices = std::move(lists.vertices);
    pass.triangles = std::move(lists.triangles);
    pass.coverTriangles = std::move(lists.coverTriangles);
    SpareLists().pop_back();
    return pass;
}

template <class T>
static bool SameBytes(const std::vector<T>& a, const std::vector<T>& b) {
    return a.size() == b.size() && (a.empty() || std::memcmp(a.data(), b.data(), a.size() * sizeof(T)) == 0);
}

static bool SameMatrix(const Matrix& a, const Matrix& b) { return std::ranges::equal(a.m, b.m); }

static bool SameValues(const std::shared_ptr<const ShaderValues>& a,
                       const std::shared_ptr<const ShaderValues>& b) {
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
    if (!SameMatrix(toScreen, other.toScreen) || background != other.background) return false;
    if (editions != other.editions || !SameValues(shared, other.shared) || calls != other.calls) return false;
    bool moves = std::ranges::any_of(calls, [](const Call& call) { return call.look.shader->UsesTime(); });
    if (moves && time != other.time) return false;
    return SameBytes(vertices, other.vertices) && SameBytes(triangles, other.triangles);
}

RenderPass::Look RenderPass::LookOf(const Material& material, const std::shared_ptr<Texture>& texture,
                                    Masking masking) const {
    bool isCovered = material.queue >= FIRST_COVERED_QUEUE && masking == Masking::None && !ontoStencil;
    return {material.shader,
            texture,
            material.Snapshot(),
            material.textureOffset,
            masking,
            ontoStencil,
            isCovered ? tier : NEVER_COVERED};
}

// The corners from "first" to "end" are new.
static void JoinRun(std::vector<RenderPass::Call>& calls, RenderPass::Look look, size_t first, size_t end) {
    bool goesOn = !calls.empty() && !calls.back().mesh && calls.back().look == look;
    if (!goesOn) calls.push_back({.look = std::move(look), .first = first});
    calls.back().count = end - calls.back().first;
}

void RenderPass::Add(const Mesh& mesh, const Matrix& place, const Material& material) {
    if (mesh.triangles.size() < 3 || !material.shader) return;
    Look look = LookOf(material, material.texture, material.masking);
    if (mesh.vertices.size() <= SMALL_MESH) return Gather(mesh, place, material.color, std::move(look));
    calls.push_back({std::move(look), mesh.TakeSnapshot(), place, material.color});
}

void RenderPass::Add(const Sprite& sprite, const Matrix& place, const Material& material, Color color,
                     Masking masking) {
    if (!sprite.texture || !material.shader) return;
    Look look = LookOf(material, sprite.texture, masking);
    if (sprite.outline) return Gather(*sprite.outline, place, material.color * color, std::move(look));

    auto corner = uint32_t(vertices.size());
    Color32 tint = material.color * color;
    for (Vector2 share : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 1}, Vector2{1, 0}})
        vertices.push_back({place.Point(sprite.PlaceAt(share)), sprite.UvAt(share), tint});
    size_t first = triangles.size();
    triangles.insert(triangles.end(), {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
    JoinRun(calls, std::move(look), first, triangles.size());
}

void RenderPass::AddCover(const Mesh& cover, const Matrix& place, const Material& material) {
    constexpr int COVERS_IN_A_TIER = 12;  // each tier costs two calls
    if (!material.shader) return;
    tier = std::min(1 + coverCount++ / COVERS_IN_A_TIER, LAST_TIER);
    size_t first = coverTriangles.size();
    GatherInto(coverTriangles, cover, place, Color::White);
    JoinRun(covers, LookOf(material, nullptr, Masking::None), first, coverTriangles.size());
}

void RenderPass::Gather(const Mesh& mesh, const Matrix& place, Color color, Look look) {
    size_t first = triangles.size();
    GatherInto(triangles, mesh, place, color);
    JoinRun(calls, std::move(look), first, triangles.size());
}

// A third of a frame's work passes through here: the lists grow once, and the loops call nothing.
void RenderPass::GatherInto(std::vector<uint32_t>& corners, const Mesh& mesh, const Matrix& place,
                            Color color) {
    uint32_t base = uint32_t(vertices.size()), count = uint32_t(mesh.vertices.size());
    vertices.resize(base + count, {.color = color});
    std::span added = std::span(vertices).subspan(base);

    const float* m = place.m;
    const Vector3 right{m[0], m[1], m[2]}, up{m[4], m[5], m[6]}, forward{m[8], m[9], m[10]};
    const Vector3 origin = place.Position();
    for (uint32_t i = 0; i < count; i++) {
        Vector3 own = mesh.vertices[i];
        added[i].position = right * own.x + up * own.y + forward * own.z + origin;
    }
    if (mesh.uvs.size() == count)
        for (uint32_t i = 0; i < count; i++) added[i].uv = mesh.uvs[i];
    if (mesh.colors.size() == count) {
        bool isWhite = color == Color::White;
        for (uint32_t i = 0; i < count; i++)
            added[i].color = isWhite ? mesh.colors[i] : Color32(mesh.colors[i] * color);
    }

    size_t first = corners.size();
    corners.resize(first + mesh.triangles.size());
    uint32_t* next = corners.data() + first;
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        uint32_t a = mesh.triangles[i], b = mesh.triangles[i + 1], c = mesh.triangles[i + 2];
        if (std::max({a, b, c}) >= count) continue;
        *next++ = base + a;
        *next++ = base + b;
        *next++ = base + c;
    }
    corners.resize(size_t(next - corners.data()));
}

void RenderPass::CatchUpTextures() {
    auto catchUp = [this](const std::shared_ptr<Texture>& texture) {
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
