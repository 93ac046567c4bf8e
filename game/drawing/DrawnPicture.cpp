/*
 * Measures where a picture is painted, cuts that part out as a texture or a sprite, and builds the
 * grid it can be shown on. PaintedArea does the measuring and CloseUp frames a square around its
 * result, while Cropped copies whatever area it is given. Areas are in pixels, counted from the
 * left and the bottom.
 */
#include "game/drawing/DrawnPicture.h"

#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

namespace DrawnPicture {

Vector2 PixelArea::Shape() const {
    // An area of 200 by 100 gives (1, 0.5). An empty one would divide by zero, so ask IsEmpty
    // first.
    return Vector2{float(width), float(height)} / float(std::max(width, height));
}

// From the edges inwards, so that a picture that is cropped already costs next to nothing.
PixelArea PaintedArea(const Texture& picture, Paint paint) {
    const int width = picture.Width();
    auto isPaint = [&](int x, int y) {
        Color32 pixel = picture.Pixels()[size_t(y * width + x)];
        return paint == Paint::Visible ? pixel.a != 0 : pixel != Color32(0, 0, 0, 0);
    };
    auto hasPaint = [&](int left, int bottom, int right, int top) {
        for (int y = bottom; y <= top; y++)
            for (int x = left; x <= right; x++)
                if (isPaint(x, y)) return true;
        return false;
    };
    int left = 0, bottom = 0, right = width - 1, top = picture.Height() - 1;
    while (bottom <= top && !hasPaint(left, bottom, right, bottom)) bottom++;
    // Only the first scan can run out of rows. After it some row is known to have paint, which is
    // what stops the other three loops.
    if (bottom > top) return {};
    while (!hasPaint(left, top, right, top)) top--;
    while (!hasPaint(left, bottom, left, top)) left++;
    while (!hasPaint(right, bottom, right, top)) right--;
    return {left, bottom, right - left + 1, top - bottom + 1};
}

std::shared_ptr<Sprite> CloseUp(std::shared_ptr<Sprite> page) {
    constexpr float WITH_MARGIN = 1.6f, NEAREST = 0.2f, FARTHEST = 0.75f;  // the last two of the page
    const Texture& picture = *page->texture;
    if (picture.Pixels().empty()) return page;
    PixelArea paint = PaintedArea(picture, Paint::Visible);
    float shorter = float(std::min(picture.Width(), picture.Height()));
    // On a page of 1000 by 800, paint of 200 by 100 gets a square of 320; tiny paint still gets
    // 160, and from more than 600 on the whole page is shown.
    float side = std::max(WITH_MARGIN * float(std::max(paint.width, paint.height)), NEAREST * shorter);
    if (paint.IsEmpty() || side > FARTHEST * shorter) return page;
    // Centres the square on the paint, then pushes it back onto the page: paint from 50 to 250
    // would begin at -10 and begins at 0.
    auto begin = [side](int start, int length, int end) {
        return std::clamp(float(start) + (float(length) - side) / 2, 0.0f, float(end) - side);
    };
    Rect part{begin(paint.left, paint.width, picture.Width()),
              begin(paint.bottom, paint.height, picture.Height()), side, side};
    return Sprite::Create(page->texture, part, page->pivot, page->pixelsPerUnit);
}

std::shared_ptr<Texture> Cropped(const Texture& picture, PixelArea area) {
    auto cropped = std::make_shared<Texture>(area.width, area.height);
    for (int y = 0; y < area.height; y++) {
        // The area has to lie within the picture, as nothing is clipped here.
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
            // The top left corner of a cell; the one below it is a whole row further on. The first
            // cell becomes (0, 1, 5) and (1, 6, 5).
            uint32_t k = row * GRID + column;
            mesh->triangles.insert(mesh->triangles.end(),
                                   {k, k + 1, k + GRID, k + 1, k + GRID + 1, k + GRID});
        }
    return mesh;
}

}  // namespace DrawnPicture
