/*
 * Packs sprites onto square pages, in rows called shelves, and gives each copy a mesh that hugs
 * its paint. Add finds a place through ShelfFor, copies the pixels and then has OutlineOf cut the
 * clear margins away. OfOnePage first plays the packing through without pixels, to find a small
 * enough side.
 */
#include "engine/render/Atlas.h"

#include <algorithm>
#include <array>
#include <span>

#include "engine/render/Mesh.h"

static constexpr int ATLAS_GAP = 12;  // pixels between sprites, lest neighbours shine in from far away

// For each row, the clear pixels before the first paint, counted from the left or from the right. Paint has a
// fringe around it, into which it shines when the sprite is shown small.
static std::vector<int> ClearRuns(const Sprite& sprite, bool fromTheRight) {
    constexpr int FRINGE = 5;
    int left = int(sprite.part.x), bottom = int(sprite.part.y);
    int width = int(sprite.part.width), height = int(sprite.part.height);
    // A row keeps the full width only if there is no paint within FRINGE rows of it; OutlineOf
    // takes that as the sign of a clear row.
    std::vector<int> runs(height, width);
    for (int y = 0; y < height; y++) {
        const Color32* row = &sprite.texture->Pixels()[size_t(bottom + y) * sprite.texture->Width() + left];
        int run = 0;
        while (run < width && !row[fromTheRight ? width - 1 - run : run].a) run++;
        if (run == width) continue;
        // Paint that begins at pixel 20 of row 10 holds rows 5 to 15 down to 15 at most.
        for (int near = std::max(y - FRINGE, 0); near <= std::min(y + FRINGE, height - 1); near++)
            runs[near] = std::min(runs[near], std::max(run - FRINGE, 0));
    }
    return runs;
}

// The straight cut that takes most away from these rows and no paint: how far in it is at their two ends.
static std::array<float, 2> BestCut(std::span<const int> runs) {
    std::array<float, 2> best{};
    for (float slope = -3; slope <= 3; slope += 0.125f) {
        // The cut may start no further in than the first row allows; the loop then pulls it back
        // until it clears every row at its middle. There must be at least one row.
        float start = float(runs[0]);
        for (size_t y = 0; y < runs.size(); y++)
            start = std::min(start, float(runs[y]) - slope * (float(y) + 0.5f));
        float end = start + slope * float(runs.size());
        // The area cut off grows with start + end. For runs of 4, 6 and 8 a slope of 2 gives 3 and
        // 9, which beats the 4 and 4 of an upright cut.
        if (start >= 0 && end >= 0 && start + end > best[0] + best[1]) best = {start, end};
    }
    return best;
}

// Bands from the leftmost to the rightmost paint: without a graphics chip, clear pixels cost as much as
// others.
static std::shared_ptr<Mesh> OutlineOf(const Sprite& sprite) {
    constexpr int BAND = 150;
    const std::vector<int> fromLeft = ClearRuns(sprite, false), fromRight = ClearRuns(sprite, true);
    // A height of 400 makes three bands, with limits at 0, 133, 266 and 400.
    int width = int(sprite.part.width), height = int(sprite.part.height), bands = 1 + height / BAND;
    auto outline = std::make_shared<Mesh>();
    for (int band = 0; band < bands; band++) {
        int low = height * band / bands, high = height * (band + 1) / bands;
        while (low < high && fromLeft[low] == width) low++;
        while (low < high && fromLeft[high - 1] == width) high--;
        // Clear rows at a band's ends are trimmed, and a wholly clear band adds nothing. Looking
        // from the left is enough, as a clear row is clear from both sides.
        if (low == high) continue;
        auto left = BestCut(std::span(fromLeft).subspan(low, high - low));
        auto right = BestCut(std::span(fromRight).subspan(low, high - low));
        // The indices come before the vertices, while the size still is the number of the band's
        // first corner. Corners go left, right at the low end, then the same at the high end.
        for (uint32_t corner : {0, 1, 2, 2, 1, 3})
            outline->triangles.push_back(uint32_t(outline->vertices.size()) + corner);
        for (int end : {0, 1})
            for (float x : {left[end], float(width) - right[end]}) {
                Vector2 share{x / float(width), float(end ? high : low) / float(height)};
                outline->vertices.push_back(sprite.PlaceAt(share));
                outline->uvs.push_back(sprite.UvAt(share));
            }
    }
    return outline;
}

// Takes sizes with the gap included, neither above side. It does not claim the width: the caller
// must add it to used.
Atlas::Shelf& Atlas::ShelfFor(int width, int height) {
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves) {
        bool fits = shelf.height >= height && shelf.used + width <= side;
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    // Without any shelf the page counts as full, so the first call opens one.
    int top = shelves.empty() ? side : shelves.back().bottom + shelves.back().height;
    bool hasRoom = top + height <= side;
    // For a height of 90 a shelf of 200 is too wasteful, and a new one is begun, unless the last
    // page has no room for it.
    if (best && (best->height <= 2 * height || !hasRoom)) return *best;
    if (!hasRoom) pageCount++;
    return shelves.emplace_back(Shelf{pageCount - 1, hasRoom ? top : 0, height, 0});
}

Atlas Atlas::OfOnePage(std::vector<std::shared_ptr<Sprite>> sprites) {
    constexpr int STEP = 256, LARGEST = 4096;
    // With the tallest first, later sprites fit the shelves already there. No entry may be null
    // here, though Add takes that.
    std::ranges::stable_sort(sprites, std::greater(), [](auto& sprite) { return sprite->part.height; });
    auto suffices = [&](int side) {
        Atlas trial(side);
        for (auto& sprite : sprites) {
            int width = int(sprite->part.width) + ATLAS_GAP, height = int(sprite->part.height) + ATLAS_GAP;
            if (std::max(width, height) > side) return false;
            trial.ShelfFor(width, height).used += width;
        }
        return trial.pageCount <= 1;
    };
    // The largest side is taken untested, so there may still be several pages, or sprites that Add
    // hands back unpacked.
    int side = STEP;
    while (side < LARGEST && !suffices(side)) side += STEP;
    Atlas atlas(side);
    for (auto& sprite : sprites) atlas.Add(sprite);
    return atlas;
}

std::shared_ptr<Sprite> Atlas::Add(const std::shared_ptr<Sprite>& sprite) {
    if (!sprite || !sprite->texture || sprite->texture->Pixels().empty()) return sprite;
    int width = int(sprite->part.width), height = int(sprite->part.height);
    if (std::min(width, height) < 1 || std::max(width, height) + ATLAS_GAP > side) return sprite;
    // This makes an empty entry, filled at the end; a sprite added again gets the same copy.
    auto& copy = packed[sprite];
    if (copy) return copy;

    Shelf& shelf = ShelfFor(width + ATLAS_GAP, height + ATLAS_GAP);
    // Half the gap lies on each side: a sprite 100 wide covers 6 to 106, and the next starts at
    // 118.
    int left = shelf.used + ATLAS_GAP / 2, bottom = shelf.bottom + ATLAS_GAP / 2;
    shelf.used += width + ATLAS_GAP;
    if (pages.size() < pageCount) pages.push_back(std::make_shared<Texture>(side, side));
    Texture& page = *pages[shelf.page];
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            page.EditPixels()[size_t(bottom + y) * side + left + x] =
                sprite->texture->GetPixel(int(sprite->part.x) + x, int(sprite->part.y) + y);
    page.Changed(left, bottom, width, height);

    copy = std::make_shared<Sprite>(*sprite);
    copy->texture = pages[shelf.page];
    copy->part = {float(left), float(bottom), float(width), float(height)};
    // The outline reads the copy's texture and part, so both must be set and the pixels be in the
    // page by now.
    copy->outline = OutlineOf(*copy);
    return copy;
}
