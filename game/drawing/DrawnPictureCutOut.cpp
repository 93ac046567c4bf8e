#include <vector>

#include "engine/render/Texture.h"
#include "game/drawing/DrawnPicture.h"

namespace DrawnPicture {
namespace {

// In pixels of the cut-out.
constexpr int LONGER_SIDE = 192, MARGIN = int(LONGER_SIDE * (1 / CUT_OUT_PAINT - 1) / 2 + 0.5f);
constexpr float RIM = 6.5f, EDGE = 8.3f;
constexpr Color PAPER{1, 0.98f, 0.94f, 1}, EDGE_INK{0.24f, 0.17f, 0.21f, 0.5f};

struct Spot {
    Color paint;           // the nearest
    float distance = 1e6;  // to it
    bool outside = false;  // can be reached from the margin without crossing paint
};

struct Sheet {
    int width, height;
    std::vector<Spot> spots = std::vector<Spot>(size_t(width * height));

    bool Has(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    Spot& At(int x, int y) { return spots[size_t(y * width + x)]; }
};

// The colour of the paint in an area; its alpha says how much of the area is covered.
Color PaintIn(const Texture& picture, int left, int bottom, int right, int top) {
    int r = 0, g = 0, b = 0, a = 0;
    for (int y = bottom; y < top; y++) {
        const Color32* row = picture.Pixels().data() + y * picture.Width();
        for (int x = left; x < right; x++) {
            r += row[x].r * row[x].a;
            g += row[x].g * row[x].a;
            b += row[x].b * row[x].a;
            a += row[x].a;
        }
    }
    if (a == 0) return Color::Clear;
    float full = 255 * float(a);
    return {float(r) / full, float(g) / full, float(b) / full,
            float(a) / float(255 * (right - left) * (top - bottom))};
}

// A small picture is enlarged along smooth contours: its pixels, and the steps between them, would be seen.
Color EnlargedPaint(const Texture& picture, Vector2 uv) {
    auto within = [](float share, int pixels) {  // beyond its edge there is no paint, but Sample repeats it
        return Clamp01(0.5f + std::min(share, 1 - share) * float(pixels));
    };
    Color around = Color::Clear;
    int count = 0;
    for (int x : {-1, 0, 1})
        for (int y : {-1, 0, 1}) {
            Vector2 at = uv + Vector2{float(x) / picture.Width(), float(y) / picture.Height()};
            float share = within(at.x, picture.Width()) * within(at.y, picture.Height());
            Color paint = Lerp(Color::Clear, picture.Sample(at), share);
            around = Lerp(around, paint, 1.0f / float(++count));
        }
    constexpr float FADE = 3;  // in pixels of the picture; in the cut-out it is one
    float sharpness = FADE * LONGER_SIDE / float(std::max(picture.Width(), picture.Height()));
    float covered = Clamp01(0.5f + (around.a - 0.5f) * sharpness);
    if (covered == 0) return Color::Clear;
    return {around.r / around.a, around.g / around.a, around.b / around.a, covered};
}

Sheet Trace(const Texture& picture) {
    int from = picture.Width(), fromHeight = picture.Height(), longer = std::max(from, fromHeight);
    int width = std::max(from * LONGER_SIDE / longer, 1),
        height = std::max(fromHeight * LONGER_SIDE / longer, 1);
    Sheet sheet{width + 2 * MARGIN, height + 2 * MARGIN};
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            Color paint = longer < LONGER_SIDE
                              ? EnlargedPaint(picture, {(x + 0.5f) / width, (y + 0.5f) / height})
                              : PaintIn(picture, x * from / width, y * fromHeight / height,
                                        (x + 1) * from / width, (y + 1) * fromHeight / height);
            if (paint.a > 0) sheet.At(x + MARGIN, y + MARGIN) = {WithAlpha(paint, 1), 1 - paint.a};
        }
    return sheet;
}

// One sweep from the first pixel to the last, or back: each learns from the neighbours before it.
void SpreadDistances(Sheet& sheet, int direction) {
    struct Step {
        int x, y;
        float length;
    };
    constexpr Step STEPS[] = {{-1, 0, 1},      {0, -1, 1},     {-1, -1, 1.41f}, {1, -1, 1.41f},
                              {-2, -1, 2.24f}, {2, -1, 2.24f}, {-1, -2, 2.24f}, {1, -2, 2.24f}};
    int count = int(sheet.spots.size());
    for (int i = direction > 0 ? 0 : count - 1; i >= 0 && i < count; i += direction) {
        Spot& spot = sheet.spots[size_t(i)];
        if (spot.distance < 1) continue;
        for (const Step& step : STEPS) {
            int x = i % sheet.width + step.x * direction, y = i / sheet.width + step.y * direction;
            if (!sheet.Has(x, y)) continue;
            const Spot& other = sheet.At(x, y);
            if (other.distance + step.length < spot.distance)
                spot = {other.paint, other.distance + step.length};
        }
    }
}

// Gaps narrower than the rim count as closed: a head is seldom drawn quite shut.
void MarkOutside(Sheet& sheet) {
    std::vector<std::pair<int, int>> next{{0, 0}};
    while (!next.empty()) {
        auto [x, y] = next.back();
        next.pop_back();
        if (!sheet.Has(x, y) || sheet.At(x, y).outside || sheet.At(x, y).distance < RIM - 1) continue;
        sheet.At(x, y).outside = true;
        next.insert(next.end(), {{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}});
    }
}

Color ColorOf(const Spot& spot, float bolder) {
    if (!spot.outside) return Lerp(spot.paint, PAPER, spot.distance - bolder);
    Color color = Lerp(PAPER, EDGE_INK, spot.distance - RIM + 0.5f);
    return WithAlpha(color, color.a * Clamp01(EDGE - spot.distance + 0.5f));
}

}  // namespace

std::shared_ptr<Texture> CutOut(const Texture& cropped, float bolder) {
    Sheet sheet = Trace(cropped);
    SpreadDistances(sheet, 1);
    SpreadDistances(sheet, -1);
    MarkOutside(sheet);
    auto cut = std::make_shared<Texture>(sheet.width, sheet.height);
    std::ranges::transform(sheet.spots, cut->EditPixels().begin(),
                           [=](const Spot& spot) { return ColorOf(spot, bolder); });
    cut->Changed();
    return cut;
}

std::shared_ptr<Texture> CutOutOfPage(const Texture& page, float bolder) {
    auto painted = PaintedArea(page, Paint::Visible);
    return painted.IsEmpty() ? nullptr : CutOut(*Cropped(page, painted), bolder);
}

}  // namespace DrawnPicture
