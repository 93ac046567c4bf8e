/*
 * Paints the shapes of the controls in code, as if drawn by hand, and adds images and texts in
 * that style to a scene object. Paint gives the colour of one pixel from its distance to the
 * shape's edge or lines. The constructor of Pictures runs it over a single texture and cuts that
 * into sprites, which Look::Get hands out from the loop's one Pictures.
 */
#include "engine/ui/Look.h"

#include <cmath>

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace {
constexpr int CELL = 128, CELLS = 3;  // pixels, and cells a side of the one picture
constexpr float PI2 = 2 * PI;

// How far a point lies from the edge of a rounded box, negative inside.
float FromBox(Vector2 p, Vector2 half, float round) {
    // With half 50 and round 10, the point (60, 0) has corner (20, -40), so it lies 20 + 0 - 10 =
    // 10 outside; the centre gives 0 - 40 - 10 = -50.
    Vector2 corner{std::abs(p.x) - half.x + round, std::abs(p.y) - half.y + round};
    Vector2 outside{std::max(corner.x, 0.0f), std::max(corner.y, 0.0f)};
    return outside.Length() + std::min(std::max(corner.x, corner.y), 0.0f) - round;
}

float FromLine(Vector2 p, Vector2 a, Vector2 b) {
    Vector2 way = b - a;
    // The clamp keeps the nearest point between a and b, which makes the ends of a stroke round; a
    // and b must differ.
    return Distance(p, a + way * Clamp01(Dot(p - a, way) / way.SquaredLength()));
}

// The unsteady hand: the same every time, and without a seam where a sprite stretches.
float Shake(Vector2 p, float phase) {
    return 0.9f * std::sin(p.x * PI2 / 41 + phase) + 0.9f * std::sin(p.y * PI2 / 37 + 2 * phase);
}

Color Over(Color below, Color above, float cover) {
    float a = above.a * Clamp01(cover), sum = a + below.a * (1 - a);
    // Nothing is visible on either side, and the mix below would divide by zero.
    if (sum <= 0) return {1, 1, 1, 0};
    auto mix = [&](float one, float other) { return (other * a + one * below.a * (1 - a)) / sum; };
    return {mix(below.r, above.r), mix(below.g, above.g), mix(below.b, above.b), sum};
}

struct RoundedBox {
    Vector2 half;
    float round, line;
    Color paper;
    float shadow;
};

Color PaintBox(Vector2 p, const RoundedBox& box, float phase) {
    constexpr Vector2 SHADOW_OFFSET{3, -7};
    float edge = FromBox(p, box.half, box.round) + Shake(p, phase);
    float shadow = FromBox(p - SHADOW_OFFSET, box.half, box.round);
    // The shadow fades over 5 pixels, from 2.5 inside its edge to 2.5 outside, while the paper's
    // edge below takes one pixel.
    Color color = Over({1, 1, 1, 0}, WithAlpha(Look::INK, box.shadow), 0.5f - shadow / 5);
    color = Over(color, box.paper, 0.5f - edge);
    // The pen presses harder here and there.
    float width = box.line * (1 + 0.25f * std::sin((p.x + p.y) * PI2 / 63 + phase));
    return Over(color, Look::INK, 0.5f + width / 2 - std::abs(edge));
}

Color PaintStroke(float distance, float width) {
    return Over({1, 1, 1, 0}, Color::White, 0.5f + width / 2 - distance);
}

Color Paint(Look::Shape shape, Vector2 p) {
    switch (shape) {
        case Look::Shape::Sheet: return PaintBox(p, {{53, 53}, 24, 5, Look::PAPER, 0.35f}, 0.7f);
        case Look::Shape::Button: return PaintBox(p, {{53, 53}, 34, 6, {1, 1, 1}, 0.35f}, 1.9f);
        case Look::Shape::Field: return PaintBox(p, {{56, 56}, 20, 4.5f, {1, 1, 1}, 0}, 3.1f);
        case Look::Shape::Knob: return PaintBox(p, {{54, 54}, 54, 6, {1, 1, 1}, 0.3f}, 4.2f);
        case Look::Shape::Bar: return PaintBox(p, {{60, 60}, 60, 0, {1, 1, 1}, 0}, 0);
        case Look::Shape::Check: {
            Vector2 q = p + Vector2{Shake({p.y, p.x}, 1) * 1.5f, 0};
            // The smaller distance joins the two lines into one stroke, so the bend is not painted
            // twice.
            return PaintStroke(std::min(FromLine(q, {-38, 4}, {-12, -30}), FromLine(q, {-12, -30}, {40, 38})),
                               17);
        }
        case Look::Shape::Arrow:
            return PaintStroke(std::min(FromLine(p, {-36, 18}, {0, -20}), FromLine(p, {0, -20}, {36, 18})),
                               16);
        default: return {};
    }
}

struct Pictures {
    // Arrow has to stay the last shape. The picture has room for 9 cells, and cell 0 stays
    // unpainted, as the loop starts at 1.
    static constexpr int COUNT = int(Look::Shape::Arrow) + 1;
    std::shared_ptr<Sprite> sprites[COUNT];

    Pictures() {
        auto texture = std::make_shared<Texture>(CELL * CELLS, CELL * CELLS);
        for (int i = 1; i < COUNT; i++) {
            // Shape 5 lands in column 5 % 3 = 2 and row 5 / 3 = 1, so left is 256 and bottom 128.
            int left = i % CELLS * CELL, bottom = i / CELLS * CELL;
            for (int y = 0; y < CELL; y++)
                for (int x = 0; x < CELL; x++) {
                    // Measured from the cell's middle to the pixel's centre, so from -63.5 to
                    // 63.5.
                    Vector2 p{float(x) + 0.5f - CELL / 2, float(y) + 0.5f - CELL / 2};
                    texture->EditPixels()[size_t((bottom + y) * CELLS * CELL + left + x)] =
                        Paint(Look::Shape(i), p);
                }
            Rect part{float(left), float(bottom), CELL, CELL};
            sprites[i] = Sprite::Create(texture, part, {0.5f, 0.5f}, 150);
        }
        texture->Changed();
        // Borders of 60 on both sides leave 128 - 120 = 8 pixels between them.
        for (auto shape : {Look::Shape::Sheet, Look::Shape::Button, Look::Shape::Field, Look::Shape::Bar})
            sprites[int(shape)]->border = {60, 60, 60, 60};
    }
};
}  // namespace

// A shape of value 0 gives an empty pointer, since no sprite is made for it.
std::shared_ptr<Sprite> Look::Get(Shape shape) { return Loop::Get().Part<Pictures>().sprites[int(shape)]; }

Ref<Image> Look::AddImage(SceneObject& parent, const char* name, Shape shape, Color color) {
    auto image = SceneObject::Create(name, &parent)->AddComponent<Image>();
    image->look = shape;
    image->color = color;
    image->Area().FillParent();
    return image;
}

Ref<Text> Look::AddText(SceneObject& parent, const char* name, const std::string& words, float margin) {
    auto text = SceneObject::Create(name, &parent)->AddComponent<Text>();
    text->text = words;
    text->size = TEXT_SIZE;
    text->color = INK;
    text->catchesPointer = false;
    text->Area().FillParent(margin);
    return text;
}
