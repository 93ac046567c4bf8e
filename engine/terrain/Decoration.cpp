/*
 * Fills a map with props: first one for each mark that has a drawing, then those of the theme's
 * scatter rules, in their order. A ground rule tries one place in each square of a grid and drops
 * those that fail its tests, while a sky rule hangs rows without tests. Chances are asked by
 * square, seed and question number, so one rule's choices do not depend on how many props came
 * before.
 */
#include "engine/terrain/Decoration.h"

#include "engine/render/Texture.h"
#include "engine/terrain/Noise.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"

namespace {
// What grows on the ground and lies on paths does so on ledges too.
std::string WithLedges(std::string cells) {
    if (cells.find('.') != cells.npos) cells += '+';
    if (cells.find(':') != cells.npos) cells += ';';
    return cells;
}

// Mixes spacing, prop and cells, so rules that differ only in other fields share their chances. A
// spacing of 2.5 starts at 25, and the letter "a" (97) makes it 872. The remainder after each
// letter keeps the next product well within an int.
int SeedOf(const ScatterRule& rule) {
    int seed = int(rule.every * 10);
    for (unsigned char letter : rule.prop + rule.on) seed = (seed * 31 + letter) % 100003;
    return seed;
}

// One rule at work: it has one try in each square of a grid.
class Scatter {
public:
    Scatter(const TerrainMap& map, const Theme& theme, const ScatterRule& rule)
        : map(map), theme(theme), rule(rule) {}

    // The spacing must be above zero, or the loops would not advance.
    void AddTo(std::vector<Prop>& props) const {
        for (int y = 0; y * rule.every < map.Size().y; y++)
            for (int x = 0; x * rule.every < map.Size().x; x++)
                if (auto prop = Try(x, y)) props.push_back(*prop);
    }

private:
    std::optional<Prop> Try(int x, int y) const {
        // Each question has its own number. Renumbering them would rearrange existing maps, so a
        // new question should take the next free one.
        auto chance = [&](int question) { return ChanceAt(x, y, seed + question); };
        // With a spacing of 4, square 2 covers 8 to 11.4. The unused 15 percent keeps neighbours
        // in a row or column from meeting.
        Vector2 place = Vector2{x + chance(0) * 0.85f, y + chance(1) * 0.85f} * rule.every;
        // Noise over wide distances forms the clumps, and the chance shifts it by up to 0.15
        // either way to fray their edges. A higher clumps value leaves fewer props.
        if (!Suits(place) || Noise(place / 14, seed) + 0.3f * (chance(2) - 0.5f) < rule.clumps) return {};

        Prop prop{.drawing = theme.Drawing(rule.prop),
                  .traits = &theme.TraitsOf(rule.prop),
                  .place = place,
                  .floor = map.HeightAt(place),
                  .size = rule.size * (0.75f + 0.5f * chance(3)),
                  .flipped = chance(4) < 0.5f};
        // These tests compare the floor with the terrain, so the rule's lift is added only
        // afterwards.
        if (CrowdsAMark(prop) || HidesThePlay(prop) || SticksInACliff(prop)) return {};
        prop.floor += rule.lift;
        prop.faded = prop.traits->floats ? 0 : chance(5);
        return prop;
    }

    bool Suits(Vector2 place) const {
        constexpr float FROM_CLIFFS = 1.2f, FROM_BRIDGES = 3;
        if (on.At(place) < rule.margin) return false;
        // The distance counts on both sides of the edge: with within at 2, a place 5 deep inside
        // those cells is refused too.
        if (near && std::abs(near->At(place)) > rule.within) return false;
        return std::abs(raised.At(place)) >= FROM_CLIFFS && std::abs(peak.At(place)) >= FROM_CLIFFS &&
               bridges.At(place) <= -FROM_BRIDGES;
    }

    static float HeightOf(const Prop& prop) {
        return prop.traits->lies ? 0 : prop.drawing->Size().y * prop.size;
    }

    bool CrowdsAMark(const Prop& prop) const {
        // A prop 10 high keeps 7 away from a mark, and one that lies flat keeps 3.
        float room = 3 + HeightOf(prop) * 0.4f;
        auto isNear = [&](const TerrainMap::Mark& mark) { return Distance(mark.place, prop.place) < room; };
        return std::ranges::any_of(map.Marks(), isNear);
    }

    // A tall prop covers what is behind it, further along Y. One 10 high on floor 0 is checked 5,
    // 10 and 14 beyond its foot, and open ground more than 2 deep there rules it out.
    bool HidesThePlay(const Prop& prop) const {
        constexpr float TALLER_THAN_THE_HERO = 9;
        if (HeightOf(prop) <= TALLER_THAN_THE_HERO || prop.traits->floats) return false;
        for (float share : {0.5f, 1.0f, 1.4f})
            if (open.At(prop.place + Vector2{0, (HeightOf(prop) + prop.floor) * share}) > 2) return true;
        return false;
    }

    // It is wider than its foot, and the wall behind it may bend forward beside it. A tree's crown is above
    // that.
    bool SticksInACliff(const Prop& prop) const {
        Vector2 aside{prop.drawing->Size().x * prop.size * 0.45f, 0};
        // Ground beside the prop may rise to half its height: for one 6 high, a rise above 3 is
        // too much. A lying prop has no height, so any rise rules it out.
        auto isInside = [&](Vector2 end) { return (map.HeightAt(end) - prop.floor) * 2 > HeightOf(prop); };
        return isInside(prop.place - aside) || isInside(prop.place + aside);
    }

    const TerrainMap& map;
    const Theme& theme;
    const ScatterRule& rule;
    // Members are set in the order of declaration, so map and rule must stay above this and the
    // grids that read them.
    const int seed = SeedOf(rule);
    const NodeGrid& on = map.DepthsIn(WithLedges(rule.on));
    const NodeGrid* near = rule.near.empty() ? nullptr : &map.DepthsIn(WithLedges(rule.near));
    const NodeGrid &raised = map.DepthsIn(Cells::RAISED), &peak = map.DepthsIn(Cells::PEAK);
    const NodeGrid &open = map.DepthsIn(Cells::OPEN), &bridges = map.DepthsIn(Cells::BRIDGE);
};

// Rows of them, one above the other, that reach well beyond the map's sides.
void HangInSky(const TerrainMap& map, const Theme& theme, const ScatterRule& rule, std::vector<Prop>& props) {
    constexpr int ROWS = 3;
    // The floors start at 28, 41 and 54 and gain at most 7.8, so the rows stay apart.
    constexpr float LOWEST = 28, ROW = 13, BEYOND = 60;
    for (int row = 0; row < ROWS; row++)
        for (int x = 0; x * rule.every < map.Size().x + 2 * BEYOND; x++) {
            auto chance = [&](int question) { return ChanceAt(x, row, SeedOf(rule) + question); };
            // Odd rows are shifted by half a spacing, so that props do not line up in columns.
            float along = (x + 0.5f * (row % 2 + chance(0))) * rule.every - BEYOND;
            props.push_back({.drawing = theme.Drawing(rule.prop),
                             .traits = &theme.TraitsOf(rule.prop),
                             .place = {along, map.Size().y},
                             .floor = LOWEST + (row + 0.6f * chance(1)) * ROW,
                             .size = rule.size * (0.6f + 0.6f * chance(2)),
                             .flipped = chance(3) < 0.5f});
        }
}
}  // namespace

std::vector<Prop> Decorate(const TerrainMap& map, const Theme& theme) {
    std::vector<Prop> props;
    // A mark whose name has no drawing adds no prop, yet scattered props still keep clear of it.
    for (auto& [name, place] : map.Marks())
        if (theme.FindDrawing(name))
            props.push_back({theme.Drawing(name), &theme.TraitsOf(name), place, map.HeightAt(place)});
    for (const ScatterRule& rule : theme.scatter) {
        if (rule.inSky)
            HangInSky(map, theme, rule, props);
        else
            Scatter(map, theme, rule).AddTo(props);
    }
    return props;
}
