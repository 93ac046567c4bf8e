/*
 * Appends textured quads to runs of triangles, starting a new run when texture or material
 * changes.
 */
#include "engine/ui/Sketch.h"

void Sketch::Quad(Rect place, Rect uv, Color32 color, const std::shared_ptr<Texture>& texture,
                  const std::shared_ptr<Material>& material) {
    if (place.width <= 0 || place.height <= 0) return;
    // Only the last run is compared, so the quads keep the order in which they were added.
    if (runs.empty() || runs.back().texture != texture || runs.back().material != material)
        runs.push_back({texture, material, {}, {}});
    Run& run = runs.back();
    uint32_t first = uint32_t(run.corners.size());
    Vector2 a = place.Min(), b = place.Max(), s = uv.Min(), t = uv.Max();
    run.corners.insert(
        run.corners.end(),
        {{a, s, color}, {{a.x, b.y}, {s.x, t.y}, color}, {b, t, color}, {{b.x, a.y}, {t.x, s.y}, color}});
    // Indices count within the run: its second quad starts at 4 and adds 4, 5, 6 and 4, 6, 7.
    for (uint32_t corner : {0, 1, 2, 0, 2, 3}) run.triangles.push_back(first + corner);
}
