/*
 * Turns the points of drawn lines into meshes and into sources of particles. Ribbons joins lines
 * that continue each other into one stroke, lays ribs along it, turns them across the view and
 * gives back one mesh for each line. MapFill adds texture coordinates to the fan of a filling.
 * ShapeAll spreads particle systems along the stroke or over its outline and stores the length
 * that EndAll needs for the last burst, so it has to run first.
 */
#include "game/pencils/StrokeLook.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "game/drawing/Line.h"

REFLECT(AlongStroke) {
    FIELD(rate);
    FIELD(atOnce);
    FIELD(atEnd);
    FIELD(inside);
}

namespace {
// A place on a stroke, with the way across its ribbon.
struct Rib {
    Vector3 point;
    float halfWidth;
    float along = 0;
    Vector3 ahead = {}, side = {};
};

// Across a ribbon the coordinate runs from -1 to 1, and with the mark from 3 to 5, so the two
// ranges never overlap.
constexpr float MARK = 4;  // added to the second texture coordinate of a round end or a fan's middle

// The direction is taken over a stretch as long as the ribbon is wide, or a trembling finger would fold it.
void TurnRibs(std::vector<Rib>& ribs, Quaternion view) {
    Vector3 forward = view * Vector3::Forward;
    // Both indices only move forward with i, so even a long stroke is walked once.
    size_t from = 0, to = 0;
    for (size_t i = 0; i < ribs.size(); i++) {
        Rib& rib = ribs[i];
        while (from + 1 < i && rib.along - ribs[from + 1].along > rib.halfWidth) from++;
        while (to + 1 < ribs.size() && (to <= i || ribs[to].along - rib.along < rib.halfWidth)) to++;
        rib.side = Cross(forward, ribs[to].point - ribs[from].point).Normalized();
        // The product is zero when the stroke has a single point or runs straight along the view;
        // without a substitute the ribbon would have no width there.
        if (rib.side == Vector3::Zero) rib.side = view * Vector3::Up;
        rib.ahead = Cross(rib.side, forward);
    }
}

// "beyond" is -1 or 1 for the outer edge of a round end.
void AddRib(Mesh& mesh, const Rib& rib, float beyond, float worldScale) {
    uint32_t next = uint32_t(mesh.vertices.size());
    for (float across : {-1.0f, 1.0f}) {
        mesh.vertices.push_back(rib.point + (rib.side * across + rib.ahead * beyond) * rib.halfWidth);
        mesh.uvs.push_back(
            {(rib.along + beyond * rib.halfWidth) * worldScale, across + MARK * std::abs(beyond)});
    }
    // Joins this pair of vertices to the one before; the first pair has none. For the second pair
    // next is 2, which gives the triangles 0, 1, 2 and 1, 3, 2.
    if (next > 0)
        mesh.triangles.insert(mesh.triangles.end(), {next - 2, next - 1, next, next - 1, next + 1, next});
}
}  // namespace

bool StrokeLook::Continues(const Line& before, const Line& line) {
    return !before.abstractPoints.empty() && !line.abstractPoints.empty() &&
           before.abstractPoints.back() == line.abstractPoints.front();
}

std::vector<std::shared_ptr<Mesh>> StrokeLook::Ribbons(const Lines& lines, Quaternion view, float width,
                                                       float worldScale) {
    std::vector<std::shared_ptr<Mesh>> meshes;
    while (meshes.size() < lines.size()) {
        std::vector<Rib> ribs;
        std::vector<size_t> ends;  // the last rib of each line of the stroke
        // One mesh is made for each line, so the number of meshes is also the index of the next
        // line.
        size_t index = meshes.size();
        do {
            for (Vector3 point : lines[index]->abstractPoints) {
                // A repeated point is left out, and so is the point that a line shares with the
                // one it continues.
                if (!ribs.empty() && ribs.back().point == point) continue;
                float along = ribs.empty() ? 0 : ribs.back().along + Distance(ribs.back().point, point);
                ribs.push_back({point, lines[index]->thickness * width / 2, along});
            }
            ends.push_back(ribs.empty() ? 0 : ribs.size() - 1);
            index++;
        } while (index < lines.size() && Continues(*lines[index - 1], *lines[index]));
        TurnRibs(ribs, view);

        for (size_t line = 0; line < ends.size(); line++) {
            Mesh& mesh = *meshes.emplace_back(std::make_shared<Mesh>());
            // A stroke without points still gets its empty meshes, which keeps meshes and lines in
            // step.
            if (ribs.empty()) continue;
            if (line == 0) AddRib(mesh, ribs.front(), -1, worldScale);
            // A later line begins at the last rib of the one before, so no gap opens. With ends at
            // 4 and 9 the meshes cover ribs 0 to 4 and 4 to 9.
            for (size_t i = line == 0 ? 0 : ends[line - 1]; i <= ends[line]; i++)
                AddRib(mesh, ribs[i], 0, worldScale);
            if (line + 1 == ends.size()) AddRib(mesh, ribs.back(), 1, worldScale);
        }
    }
    return meshes;
}

void StrokeLook::MapFill(Mesh& fan, const std::vector<Vector3>& points, Quaternion view) {
    Quaternion toView = view.Inverse();
    // The tiny starting size keeps the division below from being by zero when all points lie on
    // one line or spot.
    Bounds seen{toView * fan.vertices.front(), {0.001f, 0.001f, 0}};
    for (Vector3 point : points) seen.Encapsulate(toView * point);
    for (Vector3 vertex : fan.vertices) {
        Vector3 offset = toView * vertex - seen.center;
        fan.uvs.push_back({offset.x / seen.extents.x, offset.y / seen.extents.y});
    }
    // The fan's first vertex must be its middle, and its uvs must be empty on entry, or the mark
    // lands on another vertex.
    fan.uvs.front().y += MARK;
}

void AlongStroke::ShapeAll(SceneObject& effect, const StrokeLook::Lines& lines, std::shared_ptr<Mesh> outline,
                           float worldScale) {
    // A sliver for each segment: their areas are as their lengths, and nothing bridges two strokes.
    auto slivers = std::make_shared<Mesh>();
    float length = 0;
    for (auto& line : lines)
        for (size_t i = 1; i < line->abstractPoints.size(); i++) {
            Vector3 from = line->abstractPoints[i - 1], to = line->abstractPoints[i];
            // The width is the same 0.01 for each sliver, so a segment twice as long has twice the
            // area.
            Vector3 aside = Cross(to - from, {0.3f, 0.9f, -0.3f}).Normalized() * 0.01f;
            uint32_t first = uint32_t(slivers->vertices.size());
            slivers->vertices.insert(slivers->vertices.end(), {from, to, to + aside});
            slivers->triangles.insert(slivers->triangles.end(), {first, first + 1, first + 2});
            length += Distance(from, to) * worldScale;
        }
    length = std::clamp(length, 3.0f, 150.0f);  // a dot shows something, a scribble does not flood the screen

    for (auto& along : effect.GetComponentsInChildren<AlongStroke>()) {
        auto system = along->GetComponent<ParticleSystem>();
        if (!system) continue;
        system->shape.kind = EmissionShape::Kind::MeshSurface;
        system->shape.mesh = along->inside ? outline : slivers;
        system->shape.scale = Vector3::One * worldScale;
        // Rate and bursts are given per unit of length. At length 10 a rate of 2 becomes 20, and
        // an atOnce of 0.25 emits 2, as the fraction is cut off.
        system->rate = along->rate * length;
        system->Emit(int(along->atOnce * length));
        along->length = length;
    }
}

void AlongStroke::EndAll(SceneObject& effect) {
    for (auto& along : effect.GetComponentsInChildren<AlongStroke>())
        if (auto system = along->GetComponent<ParticleSystem>())
            system->Emit(int(along->atEnd * along->length));
}
