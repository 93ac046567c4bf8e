#include "engine/render/Cover.h"

#include <array>

#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

namespace {

// A coarse map of where a sprite is opaque. Places on it are in cells.
class OpaqueCells {
public:
    static constexpr int CELL = 4;  // pixels

    explicit OpaqueCells(const Sprite& sprite)
        : width(int(sprite.part.width) / CELL),
          height(int(sprite.part.height) / CELL),
          opaque(size_t(width) * height, true) {
        const Texture& picture = *sprite.texture;
        for (int y = 0; y < height * CELL; y++) {
            const Color32* row =
                &picture.Pixels()[size_t(int(sprite.part.y) + y) * picture.Width() + int(sprite.part.x)];
            bool isBelowPivot = float(y) < sprite.pivot.y * sprite.part.height;
            for (int x = 0; x < width * CELL; x++)
                if (isBelowPivot || row[x].a < 255) opaque[y / CELL * width + x / CELL] = false;
        }
        // A sprite's clear pixels shine farther in the smaller it is shown.
        TakeOffOneCell();
        TakeOffOneCell();
    }

    bool Holds(Vector2 place) const {
        int column = int(place.x), row = int(place.y);
        return column >= 0 && row >= 0 && column < width && row < height && opaque[row * width + column];
    }

    bool Holds(Vector2 from, Vector2 to) const {
        int steps = 1 + int(Distance(from, to));
        for (int step = 0; step <= steps; step++)
            if (!Holds(from + (to - from) * (float(step) / float(steps)))) return false;
        return true;
    }

    // A few places in the paint, spread over the sprite.
    std::vector<Vector2> Starts() const {
        std::vector<Vector2> starts;
        for (float up : {0.2f, 0.35f, 0.5f, 0.65f, 0.8f})
            for (float across : {0.3f, 0.5f, 0.7f}) {
                Vector2 place{across * float(width), up * float(height)};
                if (Holds(place - Vector2{1, 1}, place + Vector2{1, 1})) starts.push_back(place);
            }
        return starts;
    }

private:
    void TakeOffOneCell() {
        const std::vector<bool> before = opaque;
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                bool stays = x > 0 && y > 0 && x + 1 < width && y + 1 < height;
                for (int near = 0; near < 9 && stays; near++)
                    stays = before[(y - 1 + near / 3) * width + x - 1 + near % 3];
                opaque[y * width + x] = stays;
            }
    }

    int width, height;
    std::vector<bool> opaque;
};

constexpr uint32_t COVER_CORNERS = 8;
using CoverRim = std::array<Vector2, COVER_CORNERS>;  // anticlockwise
constexpr uint32_t COVER_TRIANGLES[][3] = {{0, 1, 2}, {2, 3, 4}, {4, 5, 6}, {6, 7, 0}, {0, 2, 4}, {4, 6, 0}};

// None when a triangle has folded over, as it may then lie outside the rim.
float AreaWithin(const CoverRim& rim) {
    float area = 0;
    for (auto [a, b, c] : COVER_TRIANGLES) {
        float part = Cross(rim[b] - rim[a], rim[c] - rim[a]) / 2;
        if (part < 0) return 0;
        area += part;
    }
    return area;
}

Vector2 TowardsCorner(uint32_t corner) {
    float angle = (float(corner) + 0.5f) * 360 / COVER_CORNERS * DEGREES_TO_RADIANS;
    return {std::cos(angle), std::sin(angle)};
}

// Moves a corner by one cell if its two sides stay in the paint. So small a step cannot jump over a hole.
bool TryStep(const OpaqueCells& cells, CoverRim& rim, uint32_t corner, Vector2 step) {
    CoverRim moved = rim;
    moved[corner] += step;
    if (AreaWithin(moved) < AreaWithin(rim) + 0.01f) return false;
    for (uint32_t neighbour : {corner + COVER_CORNERS - 1, corner + 1})
        if (!cells.Holds(moved[corner], rim[neighbour % COVER_CORNERS])) return false;
    rim = moved;
    return true;
}

// The corners move outwards in turn; when none can, they may also slide along the paint's edge.
CoverRim Inflate(const OpaqueCells& cells, Vector2 middle) {
    CoverRim rim;
    for (uint32_t i = 0; i < COVER_CORNERS; i++) rim[i] = middle + TowardsCorner(i);
    for (uint32_t ways : {1u, COVER_CORNERS})
        for (bool grows = true; grows;) {
            grows = false;
            for (uint32_t i = 0; i < COVER_CORNERS; i++)
                for (uint32_t way = 0; way < ways; way++)
                    grows |= TryStep(cells, rim, i, TowardsCorner(i + way));
        }
    return rim;
}

CoverRim LargestRim(const OpaqueCells& cells) {
    CoverRim largest{};
    for (Vector2 start : cells.Starts())
        if (CoverRim rim = Inflate(cells, start); AreaWithin(rim) > AreaWithin(largest)) largest = rim;
    return largest;
}
}  // namespace

std::shared_ptr<Mesh> CoverOf(const Sprite& sprite) {
    constexpr float LEAST_AREA = 170;  // cells
    if (!sprite.texture || sprite.texture->Pixels().empty()) return nullptr;
    CoverRim rim = LargestRim(OpaqueCells(sprite));
    if (AreaWithin(rim) < LEAST_AREA) return nullptr;

    auto cover = std::make_shared<Mesh>();
    for (Vector2 place : rim) {
        Vector2 pixel = place * OpaqueCells::CELL;
        Vector2 share{pixel.x / sprite.part.width, pixel.y / sprite.part.height};
        cover->vertices.push_back(sprite.PlaceAt(share));
        cover->uvs.push_back(sprite.UvAt(share));
    }
    for (auto [a, b, c] : COVER_TRIANGLES) cover->triangles.insert(cover->triangles.end(), {a, b, c});
    return cover;
}
