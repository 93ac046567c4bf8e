/*
 * Prepares the slow parts of a terrain's picture once for a pair of map and theme, and shares them
 * for as long as somebody holds the result. Construction loads the drawings and wraps Paint in a
 * deferred future; the first Finish runs it on the caller's own thread, and later calls get the
 * same outcome or error. Paint works out the regions first and the props before the wash, which
 * takes them, and packs their drawings into an atlas afterwards.
 */
#include "engine/terrain/Painting.h"

#include "engine/render/Atlas.h"
#include "engine/render/Cover.h"
#include "engine/terrain/Liquid.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Wash.h"

// Holds paintings weakly, so that an entry keeps none alive; once the last holder lets go, Share
// makes a new one under the same key.
static std::weak_ptr<Painting>& SharedPainting(const TerrainMap& map, const Theme& theme) {
    static std::map<std::pair<std::string, std::string>, std::weak_ptr<Painting>> byFiles;
    return byFiles[{map.path, theme.path}];
}

Painting::Painting(const TerrainMap& map, const Theme& theme)
    : map(std::make_shared<TerrainMap>(map)),
      theme(theme),
      work(std::async(std::launch::deferred, [this] { Paint(); })) {
    // this->theme is the copy that Paint works with; the plain name means the caller's.
    for (auto& name : DrawingsFor(map, theme)) this->theme.FindDrawing(name);
}

std::shared_ptr<Painting> Painting::Find(const TerrainMap& map, const Theme& theme) {
    return SharedPainting(map, theme).lock();
}

std::shared_ptr<Painting> Painting::Share(const TerrainMap& map, const Theme& theme) {
    auto painting = Find(map, theme);
    if (!painting) painting = std::make_shared<Painting>(map, theme);
    SharedPainting(map, theme) = painting;
    return painting;
}

std::vector<std::string> Painting::DrawingsFor(const TerrainMap& map, const Theme& theme) {
    std::vector<std::string> names{"Cliff"};
    for (auto& mark : map.Marks()) names.push_back(mark.name);
    for (auto& rule : theme.scatter) names.push_back(rule.prop);
    return names;
}

// Those that the terrain's colliders and ink will ask for, on the frame's thread.
static void WorkOutRegions(const TerrainMap& map) {
    using namespace Cells;
    for (auto cells : {LAND, RAISED, PEAK, LEDGE, LOWLAND, DRY, SAND, PATH.substr(0, 1), PATH.substr(1)})
        map.RegionOf(cells);
    for (const Liquid& liquid : LIQUIDS) map.RegionOf(liquid.cells);
}

// With one page for all: props of two pages would stand in turns, and each turn is a call to the driver.
static Atlas AtlasFor(const std::vector<Prop>& props) {
    std::vector<std::shared_ptr<Sprite>> drawings;
    for (const Prop& prop : props)
        if (std::ranges::count(drawings, prop.drawing) == 0) drawings.push_back(prop.drawing);
    return Atlas::OfOnePage(drawings);
}

void Painting::Paint() {
    WorkOutRegions(*map);
    paper = PaintPaper();
    props = Decorate(*map, theme);
    wash = PaintWash(*map, theme, props);
    // A liquid that is shown nowhere gets no entry, and Scenery's at() would throw for it.
    for (const Liquid& liquid : LIQUIDS)
        if (!map->RegionOf(liquid.shown).IsEmpty()) shores[liquid.name] = PaintShores(*map, liquid);
    Atlas atlas = AtlasFor(props);
    std::map<const Sprite*, std::shared_ptr<Mesh>> covers;
    for (Prop& prop : props) {
        prop.drawing = atlas.Add(prop.drawing);
        if (prop.traits->lies || prop.traits->floats || prop.floor < 0)
            continue;  // the ground may hide these
        // Keyed by the drawing in the atlas, so that props with the same one share a cover that is
        // worked out once.
        auto [known, isNew] = covers.try_emplace(prop.drawing.get());
        if (isNew) known->second = CoverOf(*prop.drawing);
        prop.cover = known->second;
    }
    wash->isOnlyShown = true;
    for (auto& page : atlas.Pages()) page->isOnlyShown = true;
    map->ForgetDepthsBut(Cells::LAVA);  // large, and only that of the lava is asked for again
}
