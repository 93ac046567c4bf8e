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
    }

    // With room around it, because a sprite's clear pixels shine farther in the smaller it is shown.
    bool Holds(Vector2 place) const {
        constexpr int ROOM = 2;
        int column = int(place.x), row = int(place.y);
        if (column < ROOM || row < ROOM || column + ROOM >= width || row + ROOM >= height) return false;
        for (int y = row - ROOM; y <= row + ROOM; y++)
            for (int x = column - ROOM; x <= column + ROOM; x++)
                if (!opaque[y * width + x]) return false;
        return true;
    }

    bool Holds(Vector2 from, Vector2 to) const {
        int steps = 1 + int(Distance(from, to));
        for (int step = 0; step <= steps; step++)
            if (!Holds(from + (to - from) * (float(step) / float(steps)))) return false;
        return true;
    }

    Vector2 Middle() const {
        Vector2 sum;
        float count = 0;
        for (int cell = 0; cell < width * height; cell++) {
            if (!opaque[cell]) continue;
            sum += Vector2{float(cell % width), float(cell / width)};
            count++;
        }
        return sum / std::max(count, 1.0f);
    }

private:
    int width, height;
    std::vector<bool> opaque;
};

constexpr uint32_t COVER_CORNERS = 8;
using CoverRim = std::array<Vector2, COVER_CORNERS>;

// The corners move outwards in turn, each until one of its two sides would leave the paint.
CoverRim Inflate(const OpaqueCells& cells, Vector2 middle) {
    CoverRim rim;
    rim.fill(middle);
    for (bool grows = true; grows;) {
        grows = false;
        for (uint32_t i = 0; i < COVER_CORNERS; i++) {
            float angle = (float(i) + 0.5f) * 360 / COVER_CORNERS * DEGREES_TO_RADIANS;
            Vector2 farther = rim[i] + Vector2{std::cos(angle), std::sin(angle)};
            Vector2 before = rim[(i + COVER_CORNERS - 1) % COVER_CORNERS],
                    after = rim[(i + 1) % COVER_CORNERS];
            if (!cells.Holds(farther, before) || !cells.Holds(farther, after)) continue;
            rim[i] = farther;
            grows = true;
        }
    }
    return rim;
}

}  // namespace

std::shared_ptr<Mesh> CoverOf(const Sprite& sprite) {
    constexpr float LEAST_MEAN_RADIUS = 7;  // cells
    if (!sprite.texture || sprite.texture->Pixels().empty()) return nullptr;
    OpaqueCells cells(sprite);
    Vector2 middle = cells.Middle();
    CoverRim rim = Inflate(cells, middle);

    auto cover = std::make_shared<Mesh>();
    auto addVertex = [&](Vector2 place) {
        Vector2 pixel = place * OpaqueCells::CELL;
        Vector2 share{pixel.x / sprite.part.width, pixel.y / sprite.part.height};
        cover->vertices.push_back(sprite.PlaceAt(share));
        cover->uvs.push_back(sprite.UvAt(share));
    };
    float radii = 0;
    for (uint32_t i = 0; i < COVER_CORNERS; i++) {
        addVertex(rim[i]);
        cover->triangles.insert(cover->triangles.end(), {COVER_CORNERS, i, (i + 1) % COVER_CORNERS});
        radii += Distance(middle, rim[i]);
    }
    addVertex(middle);
    return radii / COVER_CORNERS < LEAST_MEAN_RADIUS ? nullptr : cover;
}
