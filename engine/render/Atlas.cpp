#include "engine/render/Atlas.h"

#include "engine/render/Mesh.h"

static constexpr int ATLAS_GAP = 12;  // pixels between sprites, lest neighbours shine in from far away

// Bands from the leftmost to the rightmost paint: without a graphics chip, clear pixels cost as much as
// others.
static std::shared_ptr<Mesh> OutlineOf(const Sprite& sprite) {
    constexpr int BAND = 90, FRINGE = 3;
    int left = int(sprite.part.x), bottom = int(sprite.part.y);
    int width = int(sprite.part.width), height = int(sprite.part.height), bands = 1 + height / BAND;
    auto outline = std::make_shared<Mesh>();
    for (int band = 0; band < bands; band++) {
        int low = height * band / bands, high = height * (band + 1) / bands, from = width, to = 0;
        for (int y = std::max(low - FRINGE, 0); y < std::min(high + FRINGE, height); y++) {
            const Color32* row =
                &sprite.texture->Pixels()[size_t(bottom + y) * sprite.texture->Width() + left];
            for (int x = 0; x < width; x++) {
                if (!row[x].a) continue;
                from = std::min(from, x);
                to = std::max(to, x + 1);
            }
        }
        if (from >= to) continue;
        for (uint32_t corner : {0, 1, 2, 2, 1, 3})
            outline->triangles.push_back(uint32_t(outline->vertices.size()) + corner);
        for (int y : {low, high})
            for (int x : {std::max(from - FRINGE, 0), std::min(to + FRINGE, width)}) {
                Vector2 share{float(x) / float(width), float(y) / float(height)};
                outline->vertices.push_back(sprite.PlaceAt(share));
                outline->uvs.push_back(sprite.UvAt(share));
            }
    }
    return outline;
}

Atlas::Shelf& Atlas::ShelfFor(int width, int height) {
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves) {
        bool fits = shelf.height >= height && shelf.used + width <= side;
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    int top = shelves.empty() ? side : shelves.back().bottom + shelves.back().height;
    bool hasRoom = top + height <= side;
    if (best && (best->height <= 2 * height || !hasRoom)) return *best;
    if (!hasRoom) pages.push_back(std::make_shared<Texture>(side, side));
    return shelves.emplace_back(Shelf{pages.size() - 1, hasRoom ? top : 0, height, 0});
}

std::shared_ptr<Sprite> Atlas::Add(const std::shared_ptr<Sprite>& sprite) {
    if (!sprite || !sprite->texture || sprite->texture->Pixels().empty()) return sprite;
    int width = int(sprite->part.width), height = int(sprite->part.height);
    if (std::min(width, height) < 1 || std::max(width, height) + ATLAS_GAP > side) return sprite;
    auto& copy = packed[sprite];
    if (copy) return copy;

    Shelf& shelf = ShelfFor(width + ATLAS_GAP, height + ATLAS_GAP);
    int left = shelf.used + ATLAS_GAP / 2, bottom = shelf.bottom + ATLAS_GAP / 2;
    shelf.used += width + ATLAS_GAP;
    Texture& page = *pages[shelf.page];
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            page.EditPixels()[size_t(bottom + y) * side + left + x] =
                sprite->texture->GetPixel(int(sprite->part.x) + x, int(sprite->part.y) + y);
    page.Changed(left, bottom, width, height);

    copy = std::make_shared<Sprite>(*sprite);
    copy->texture = pages[shelf.page];
    copy->part = {float(left), float(bottom), float(width), float(height)};
    copy->outline = OutlineOf(*copy);
    return copy;
}
