/*
 * Joins the meshes of many lines into one, with the line colours kept per vertex under a white
 * material. Get is the way in: a drawing with a modification time is looked up by type and time,
 * and on a hit its geometry is copied from the cache instead of being joined from the lines again.
 * Without such a time nothing is cached.
 */
#include "game/drawing/CombinedMesh.h"

#include "engine/core/SceneObject.h"
#include "game/drawing/Distortion.h"
#include "game/drawing/Drawing.h"
#include "game/foundation/PalloColors.h"

// Private copies, never shown or bent; they outlive scenes.
static std::map<CombinedMesh::DrawingKey, std::shared_ptr<const CombinedMesh>> cache;

std::shared_ptr<CombinedMesh> CombinedMesh::Get(const Drawing& drawing, std::shared_ptr<Shader> lineShader,
                                                const Lines& lines) {
    auto modified = drawing.LastModified();
    if (!modified) return std::make_shared<CombinedMesh>(lineShader, lines, drawing.transform);
    // A new key gets an empty entry here; the reference into the std::map stays valid, so the
    // entry can be filled below.
    auto& cached = cache[{drawing.drawingType, *modified}];
    if (cached) return std::make_shared<CombinedMesh>(lineShader, *cached, drawing);
    auto made = std::make_shared<CombinedMesh>(lineShader, lines, drawing.transform);
    // The cache needs its own copy, because MakeEvil recolours a mesh in place.
    cached = std::make_shared<CombinedMesh>(lineShader, *made, drawing);
    return made;
}

CombinedMesh::CombinedMesh(std::shared_ptr<Shader> lineShader, const Lines& lines,
                           const Transform& transform) {
    material = std::make_shared<Material>(std::move(lineShader), Color::White);
    originalColor = Color::White;
    BelongTo(transform);
    if (!lines.empty()) distortion = lines[0]->distortion;
    mesh = std::make_shared<Mesh>();
    for (auto& line : lines) {
        uint32_t first = uint32_t(mesh->vertices.size());
        mesh->vertices.insert(mesh->vertices.end(), line->mesh->vertices.begin(), line->mesh->vertices.end());
        mesh->colors.resize(mesh->vertices.size(), line->material->color);
        // Indices count from the start of their own line: after a first line of 8 vertices, index
        // 2 of the second becomes 10.
        for (uint32_t index : line->mesh->triangles) mesh->triangles.push_back(first + index);
    }
    originalVertices = mesh->vertices;
    complete = true;
}

CombinedMesh::CombinedMesh(std::shared_ptr<Shader> lineShader, const CombinedMesh& original,
                           const Drawing& drawing) {
    material = std::make_shared<Material>(std::move(lineShader), Color::White);
    originalColor = Color::White;
    BelongTo(drawing.transform);
    if (!drawing.lines.empty()) distortion = drawing.lines[0]->distortion;
    mesh = original.mesh->Copy();
    originalVertices = mesh->vertices;
    complete = true;
}

void CombinedMesh::MakeEvil() {
    // The colours lie in the vertices, so each of them is mixed halfway to purple rather than the
    // material.
    for (Color32& color : mesh->colors) color = Lerp(Color(color), PalloColors::Purple, 0.5f);
    mesh->Changed();
    evil = true;
}
