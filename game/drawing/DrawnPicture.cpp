#include "game/drawing/DrawnPicture.h"

#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

namespace DrawnPicture {

Vector2 PixelArea::Shape() const {
    return Vector2{float(width), float(height)} / float(std::max(width, height));
}

PixelArea PaintedArea(const Texture& picture, Paint paint) {
    int left = picture.Width(), right = -1, bottom = picture.Height(), top = -1;
    const Color32* pixel = picture.Pixels().data();
    for (int y = 0; y < picture.Height(); y++)
        for (int x = 0; x < picture.Width(); x++, pixel++) {
            if (paint == Paint::Visible ? pixel->a == 0 : *pixel == Color32(0, 0, 0, 0)) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            bottom = std::min(bottom, y);
            top = y;
        }
    if (top < 0) return {};
    return {left, bottom, right - left + 1, top - bottom + 1};
}

std::shared_ptr<Texture> Cropped(const Texture& picture, PixelArea area) {
    auto cropped = std::make_shared<Texture>(area.width, area.height);
    for (int y = 0; y < area.height; y++) {
        auto from = picture.Pixels().begin() + (area.bottom + y) * picture.Width() + area.left;
        std::copy(from, from + area.width, cropped->EditPixels().begin() + y * area.width);
    }
    cropped->Changed();
    return cropped;
}

std::shared_ptr<Mesh> BendingGrid(Vector2 shares) {
    constexpr uint32_t GRID = 5;
    auto mesh = std::make_shared<Mesh>();
    for (uint32_t row = 0; row < GRID; row++)
        for (uint32_t column = 0; column < GRID; column++) {
            Vector2 uv{float(column) / (GRID - 1), 1 - float(row) / (GRID - 1)};
            mesh->vertices.push_back((uv - Vector2{0.5f, 0.5f}) * shares * PAGE_SIZE);
            mesh->uvs.push_back(uv);
        }
    for (uint32_t row = 0; row + 1 < GRID; row++)
        for (uint32_t column = 0; column + 1 < GRID; column++) {
            uint32_t k = row * GRID + column;
            mesh->triangles.insert(mesh->triangles.end(),
                                   {k, k + 1, k + GRID, k + 1, k + GRID + 1, k + GRID});
        }
    return mesh;
}

}  // namespace DrawnPicture
