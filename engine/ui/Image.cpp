/*
 * Turns a sprite, or a plain area, into textured quads. Draw first settles the area that the
 * picture takes and the part of it that the fill leaves visible, then cuts both axes into up to
 * five stretches by the sprite's borders. Each crossing of a row and a column is a piece, which is
 * clipped to the visible part before it goes to the sketch.
 */
#include "engine/ui/Image.h"

#include <array>

#include "engine/core/Reflection.h"

// One stretch of the rectangle, and the shares of the picture between which it shows it.
namespace {
struct Stretch {
    float start, end, from, to;
};

// The borders keep their size, and the middle is drawn out to a long rectangle. In a short one each half goes
// on from its border as it is painted, so that its lines stay sharp; what doesn't fit is squeezed between
// them.
std::array<Stretch, 5> StretchesAlong(float length, float before, float after, float pixels, float from,
                                      float to, float unit) {
    // Without borders one stretch covers everything; the other four stay zero and are skipped when
    // drawn.
    if (before + after <= 0 || pixels <= 0) return {{{0, length, from, to}}};
    constexpr float SHORTEST = 60;
    float pixel = (to - from) / pixels, start = before * unit, end = length - after * unit;
    float first = from + before * pixel, last = to - after * pixel;
    // Say 200 pixels with borders of 20 on a length of 180, unit 1: the room is 140 and 160 pixels
    // want in, so 20 are too many. The squeezed middle gets 60, and each half keeps 40 as painted,
    // so the middle shows 80 pixels in 60. On a long rectangle nothing is too much, the middle
    // takes the whole room and the painted halves are empty.
    float room = end - start, tooMuch = (pixels - before - after) * unit - room;
    float squeezed = tooMuch > 0 ? std::min(room, std::max(tooMuch, SHORTEST)) : room;
    float painted = (room - squeezed) / 2, share = painted / unit * pixel;
    return {{{0, start, from, first},
             {start, start + painted, first, first + share},
             {start + painted, end - painted, first + share, last - share},
             {end - painted, end, last - share, last},
             {end, length, last, to}}};
}

Rect Common(const Rect& a, const Rect& b) {
    Vector2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
    return Rect::FromCorners(
        min, {std::min(a.x + a.width, b.x + b.width), std::min(a.y + a.height, b.y + b.height)});
}

Rect FilledPart(Rect area, FillFrom from, float share) {
    float width = area.width * share, height = area.height * share;
    switch (from) {
        case FillFrom::Left: return {area.x, area.y, width, area.height};
        case FillFrom::Right: return {area.x + area.width - width, area.y, width, area.height};
        case FillFrom::Bottom: return {area.x, area.y, area.width, height};
        case FillFrom::Top: return {area.x, area.y + area.height - height, area.width, height};
    }
    return area;
}
}  // namespace

std::shared_ptr<Sprite> Image::Shown() const {
    if (overrideSprite.Get()) return overrideSprite;
    return sprite.Get() ? sprite : Look::Get(look);
}

void Image::SetSpriteSize() {
    if (auto shown = Shown()) Area().SetSize(shown->part.Size());
}

void Image::Draw(Sketch& sketch) {
    Rect area = Area().Area();
    auto shown = Shown();
    Rect visible = FilledPart(area, fillFrom, Clamp01(fill));
    // Without a texture the fill still applies, to an area of plain colour.
    if (!shown || !shown->texture) return sketch.Quad(visible, {0, 0, 1, 1}, color.Get(), nullptr, material);

    const Rect& part = shown->part;
    if ((keepsAspect || covers) && part.height > 0 && area.height > 0) {
        float across = area.width / part.width, up = area.height / part.height;
        // A square picture in a rectangle of 200 by 100 becomes 200 by 200 when it covers and 100
        // by 100 when it merely fits.
        float scale = covers ? std::max(across, up) : std::min(across, up);
        Vector2 size = part.Size() * scale, corner = area.Center() - size / 2;
        area = {corner.x, corner.y, size.x, size.y};
        // A fitted picture is filled by its own smaller area. A covering one keeps the rectangle
        // as its visible part, which cuts off what sticks out.
        if (!covers) visible = FilledPart(area, fillFrom, Clamp01(fill));
    }
    float width = float(shown->texture->Width()), height = float(shown->texture->Height());
    const Vector4& border = shown->border;
    // Converts border pixels to canvas size: at 200 pixels per unit a border of 40 becomes 20.
    float unit = 100 / shown->pixelsPerUnit;
    // Borders that do not fit give way, both ways alike so that corners stay round.
    for (auto [length, ends] :
         {std::pair(area.width, border.x + border.z), {area.height, border.y + border.w}})
        if (ends * unit > length) unit = length / ends;
    auto columns = StretchesAlong(area.width, border.x, border.z, part.width, part.x / width,
                                  (part.x + part.width) / width, unit);
    auto rows = StretchesAlong(area.height, border.y, border.w, part.height, part.y / height,
                               (part.y + part.height) / height, unit);
    for (const Stretch& row : rows)
        for (const Stretch& column : columns) {
            Rect piece{area.x + column.start, area.y + row.start, column.end - column.start,
                       row.end - row.start};
            Rect uv{column.from, row.from, column.to - column.from, row.to - row.from};
            Rect shownPiece = Common(piece, visible);
            // Also drops empty stretches before their width or height is divided by below.
            if (shownPiece.width <= 0 || shownPiece.height <= 0) continue;
            Vector2 scale{uv.width / piece.width, uv.height / piece.height};
            // The picture is cut along with the piece, not squeezed: a piece cut to a quarter of
            // its width shows a quarter of its texture range.
            Vector2 corner = uv.Min() + (shownPiece.Min() - piece.Min()) * scale,
                    size = shownPiece.Size() * scale;
            sketch.Quad(shownPiece, {corner.x, corner.y, size.x, size.y}, color.Get(), shown->texture,
                        material);
        }
}

REFLECT(Image) {
    BASE(Graphic);
    FIELD(sprite);
    FIELD(overrideSprite);
    FIELD(look);
    FIELD(material);
    FIELD(fill);
    FIELD(fillFrom);
    FIELD(keepsAspect);
    FIELD(covers);
    OPERATION(SetSpriteSize);
}
