/*
 * Paints a level's pictures by asking a colour for each pixel. The Paint functions hand a lambda
 * to PaintEachPixel, which spreads the rows over threads, so what a lambda reads has to be
 * complete beforehand and stay unchanged. For the ground, PropShadows is filled first,
 * GroundPainter takes its darkness as input, and the glows are mixed in last, on one thread.
 * Depths are positive inside an area and negative outside.
 */
#include "engine/terrain/Wash.h"

#include <atomic>
#include <thread>

#include "engine/render/Texture.h"
#include "engine/terrain/Liquid.h"
#include "engine/terrain/Noise.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"

namespace {
constexpr float TEXELS = 3;  // of the wash, to a unit

// On all cores: `colorAt` may only read.
template <class F>
std::shared_ptr<Texture> PaintEachPixel(Vector2 size, const F& colorAt) {
    auto picture = std::make_shared<Texture>(int(size.x), int(size.y));
    Color32* pixels = picture->EditPixels().data();
    std::atomic<int> nextRow = 0;
    auto paintRows = [&] {
        for (int y = nextRow++; y < picture->Height(); y = nextRow++)
            for (int x = 0; x < picture->Width(); x++) pixels[y * picture->Width() + x] = colorAt(x, y);
    };
    std::vector<std::jthread> helpers;
    // Starts at 1 because the calling thread paints too. hardware_concurrency may return 0, and
    // then that thread does everything.
    for (unsigned core = 1; core < std::thread::hardware_concurrency(); core++)
        helpers.emplace_back(paintRows);
    paintRows();
    // Joins the threads. They use `picture` by reference, so it must not be returned before they
    // are done.
    helpers.clear();
    return picture;
}

// Moves each channel towards its own square: 0.5 with a pigment of 0.6 becomes 0.5 - 0.25 * 0.6 =
// 0.35. 0 and 1 stay as they are.
Color SecondCoat(Color paint, float pigment) {
    auto darker = [pigment](float value) { return value - (value - value * value) * pigment; };
    return {darker(paint.r), darker(paint.g), darker(paint.b)};
}

// Each prop's own outline, laid on the ground towards the lower right.
class PropShadows {
public:
    // Cut to whole texels just as the wash is, so that both share the same x and y.
    PropShadows(Vector2 mapSize, const std::vector<Prop>& props)
        : width(int(mapSize.x * TEXELS)), height(int(mapSize.y * TEXELS)), darkness(size_t(width) * height) {
        for (const Prop& prop : props)
            if (!prop.traits->lies && !prop.traits->floats) Cast(prop);
    }
    float At(int x, int y) const { return darkness[y * width + x] / 255.0f; }

private:
    // Works backwards, from each texel the shadow may touch to the drawing's pixel that falls
    // there, which leaves no gaps. With FALL, a point 2 above the prop's place lands 0.8 to the
    // right and 1.1 down.
    void Cast(const Prop& prop) {
        constexpr Vector2 FALL{0.4f, -0.55f};
        const Sprite& drawing = *prop.drawing;
        Vector2 size = drawing.Size() * prop.size;
        int lowest = std::max(int((prop.place.y + size.y * FALL.y) * TEXELS), 0);
        for (int y = lowest; y < std::min((prop.place.y + 1) * TEXELS, float(height)); y++) {
            // Farther up the map than the prop's place this is 0, so those rows repeat the drawing
            // at its pivot's height.
            float up = std::max((y / TEXELS - prop.place.y) / FALL.y, 0.0f);
            float middle = prop.place.x + up * FALL.x;
            int left = std::max(int((middle - size.x * 0.6f) * TEXELS), 0);
            for (int x = left; x < std::min((middle + size.x * 0.6f) * TEXELS, float(width)); x++) {
                float aside = (x / TEXELS - middle) * (prop.flipped ? -1 : 1);
                Vector2 pixel = (drawing.pivot + Vector2{aside / size.x, up / size.y}) * drawing.part.Size();
                uint8_t& darkest = darkness[y * width + x];
                darkest = std::max(darkest, drawing.texture->GetPixel(int(pixel.x), int(pixel.y)).a);
            }
        }
    }

    int width, height;
    std::vector<uint8_t> darkness;
};

// The ground's colour at a place, coat over coat. `fray` roughens every edge alike.
struct GroundPainter {
    // These two stay first, because the members below are initialised from them.
    const TerrainMap& map;
    const Theme& theme;

    const NodeGrid &land = map.DepthsIn(Cells::LAND), &thicket = map.DepthsIn(Cells::THICKET);
    const NodeGrid &raised = map.DepthsIn(Cells::RAISED), &peak = map.DepthsIn(Cells::PEAK);
    const NodeGrid &sands = map.DepthsIn(Cells::SAND), &paths = map.DepthsIn(Cells::PATH);
    const NodeGrid& lava = map.DepthsIn(Cells::LAVA);
    const Color plain = theme.Paint("ground"), sunny = theme.Paint("ground-light");
    const Color lush = theme.Paint("ground-dark"), sand = theme.Paint("sand"), path = theme.Paint("path");
    const Color shade = theme.Paint("shadow"), heat = theme.Paint("lava-glow");
    const Color heights = theme.Paint("heights");  // tints the ground once for each tier

    // The order matters: a path covers sand, shadows fall on both, and the glow of lava comes last
    // so that no shadow dims it.
    Color At(Vector2 place, float propShadow) const {
        if (land.At(place) < -2) return plain;
        float fray = Noise(place / 1.3f, 9) - 0.5f;
        Color color = Grass(place, fray);
        color = Trodden(color, sand, sands.At(place) + 0.9f * fray);
        color = Trodden(color, path, paths.At(place) + 0.9f * fray);
        color = Shaded(color, place, fray, propShadow);
        for (const NodeGrid* tier : {&raised, &peak})
            if (tier->At(place) > 0) color = color * heights;
        float hot = raised.At(place) < 0 ? Ramp(-13, 0, lava.At(place) + 1.5f * fray) : 0;
        return Lerp(color, heat, 0.85f * hot * hot);
    }

    Color Grass(Vector2 place, float fray) const {
        float tone = 0.65f * Noise(place / 26, 10) + 0.35f * Noise(place / 9, 11) + 0.04f * fray;
        // The narrow ramp gives the sunny patches an edge, the wide one a soft change around it:
        // at a tone of 0.45 only the soft one has begun.
        Color color = Lerp(plain, sunny, 0.6f * Ramp(0.5f, 0.52f, tone) + 0.4f * Ramp(0.4f, 0.75f, tone));
        float wooded = Ramp(-10, 5, thicket.At(place) + 3 * fray);
        return Lerp(color, lush, 0.5f * Ramp(0.42f, 0.2f, tone) + 0.8f * wooded);
    }

    // Grass pales towards it, and its paint gathers at the rim.
    Color Trodden(Color grass, Color paint, float depth) const {
        // The paling below begins at the same -6, so leaving early makes no step.
        if (depth < -6) return grass;
        Color pale = Lerp(grass, sunny, 0.55f * Ramp(-6, 0, depth));
        return Lerp(pale, SecondCoat(paint, 0.7f * Ramp(1.8f, 0, depth)), Ramp(-0.15f, 0.15f, depth));
    }

    // Only the next tier up throws a shadow here. A place lies in it when the point 3 to the left
    // and 4.5 up is within that tier: (10, 10) asks about (7, 14.5). On a peak just the props'
    // shadows count.
    Color Shaded(Color color, Vector2 place, float fray, float shadow) const {
        constexpr Vector2 TOWARDS_THE_SUN{-3, 4.5f};
        if (peak.At(place) < 0) {
            const NodeGrid& cliff = raised.At(place) < 0 ? raised : peak;
            shadow = std::max(shadow, Ramp(-0.3f, 0.3f, cliff.At(place + TOWARDS_THE_SUN) + fray));
            color = SecondCoat(color, 0.6f * Ramp(-5, 0, cliff.At(place)));
        }
        return Lerp(color, color * shade, shadow);
    }
};

void AddGlow(Texture& wash, const Prop& prop, Color glow) {
    int radius = int(prop.traits->reach * prop.size * TEXELS);
    for (int up = -radius; up <= radius; up++)
        for (int right = -radius; right <= radius; right++) {
            int x = int(prop.place.x * TEXELS) + right, y = int(prop.place.y * TEXELS) + up;
            // The extra 0.01 keeps the ramp's two ends apart when the radius is 0.
            float nearness = Ramp(radius + 0.01f, 0, Vector2{float(right), float(up)}.Length());
            wash.SetPixel(x, y, Lerp(wash.GetPixel(x, y), glow, 0.85f * nearness * nearness));
        }
}
}  // namespace

std::shared_ptr<Texture> PaintWash(const TerrainMap& map, const Theme& theme,
                                   const std::vector<Prop>& props) {
    const GroundPainter ground{map, theme};
    const PropShadows shadows(map.Size(), props);
    auto wash = PaintEachPixel(map.Size() * TEXELS, [&](int x, int y) {
        return ground.At(Vector2{x + 0.5f, y + 0.5f} / TEXELS, shadows.At(x, y));
    });
    for (const Prop& prop : props)
        if (!prop.traits->glow.empty()) AddGlow(*wash, prop, theme.Paint(prop.traits->glow));
    wash->filtering = Filtering::Linear;
    return wash;
}

// The bank is only painted: it is where the place a little farther up the map is dry.
std::shared_ptr<Texture> PaintShores(const TerrainMap& map, const Liquid& liquid) {
    const NodeGrid& depths = map.DepthsIn(liquid.shown);
    auto shores = PaintEachPixel(map.Size(), [&](int x, int y) {
        Vector2 place{x + 0.5f, y + 0.5f};
        Vector2 bank{0, liquid.bank * (0.7f + 0.5f * Noise(place / 2.5f, 16))};
        // Whoever reads these channels needs the same -2 and REACH to get a distance back.
        return Color{Ramp(-2, Region::REACH, depths.At(place)),
                     Ramp(-2, Region::REACH, depths.At(place + bank)), Noise(place / 4, 13)};
    });
    shores->filtering = Filtering::Linear;
    return shores;
}

std::shared_ptr<Texture> PaintStain(const Region& pool, const Rect& area) {
    const NodeGrid depths = pool.Depths();
    auto stain = PaintEachPixel(area.Size() * TEXELS, [&](int x, int y) {
        Vector2 place = area.Min() + Vector2{x + 0.5f, y + 0.5f} / TEXELS;
        float fray = Noise(place / 1.3f, 9) - 0.5f;
        // While Noise stays between 0 and 1, the fray moves the edge by 2 at most: the stain ends
        // 9 units out, within STAIN_REACH.
        return WithAlpha(Color::White, 0.8f * Ramp(-7, -1, depths.At(place) + 4 * fray));
    });
    stain->filtering = Filtering::Linear;
    return stain;
}

std::shared_ptr<Texture> PaintPaper() {
    constexpr float SIDE = 512;
    auto paper = PaintEachPixel({SIDE, SIDE}, [](int x, int y) {
        Vector2 place = Vector2{float(x), float(y)} / SIDE;
        // `hills` is both scale and period, so the noise comes round at the tile's edge. The other
        // scales below are whole multiples of their period, 8 of 4 and 128 of 16; anything else
        // would show seams.
        auto noise = [&](int hills, int seed) { return Noise(place * float(hills), seed, hills); };
        float tooth = 0.6f * noise(256, 1) + 0.4f * noise(128, 2);
        float puddles = 0.36f;
        for (int coat : {10, 20}) {
            // The weights add up to 1, so a puddle lies where the mix exceeds 0.52. It adds 0.13
            // inside and more at the rim, where `wet` is still small.
            float wet = 0.5f * Noise(place * Vector2{4, 8}, coat, 4) + 0.3f * noise(16, coat) +
                        0.13f * noise(32, coat) + 0.07f * tooth - 0.52f;
            puddles += Ramp(0, 0.012f, wet) * (0.13f + 0.12f * Ramp(0.06f, 0, wet));
        }
        // Along a diagonal x - y stays the same, so the noise changes slowly there and quickly
        // across it: slanting strokes.
        float strokes = Noise({(place.x - place.y) * 128, place.y * 16}, 3, 16) * (0.4f + 0.6f * noise(8, 4));
        return Color{tooth, puddles, strokes};
    });
    paper->filtering = Filtering::Linear;
    paper->repeats = true;
    return paper;
}
