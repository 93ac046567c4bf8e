#pragma once

#include <future>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/render/Texture.h"
#include "engine/terrain/Decoration.h"
#include "engine/terrain/Theme.h"

// The slow half of a terrain's picture: all that follows from its map and theme alone. It works on copies
// of the two, so that any thread may do it.
class Painting {
public:
    // Loads the drawings. The work itself is left to the first who calls Finish.
    Painting(const TerrainMap& map, const Theme& theme);
    Painting(const Painting&) = delete;

    // The one for these two files that somebody still holds; Share makes it where there is none.
    static std::shared_ptr<Painting> Find(const TerrainMap& map, const Theme& theme);
    static std::shared_ptr<Painting> Share(const TerrainMap& map, const Theme& theme);
    static std::vector<std::string> DrawingsFor(const TerrainMap& map, const Theme& theme);

    const std::shared_future<void>& Work() const { return work; }
    void Finish() const { work.get(); }  // raises the Error that stopped it

    // To be looked at only when it is finished.
    const std::shared_ptr<TerrainMap> map;  // knows its regions by then
    const Theme theme;
    std::vector<Prop> props;  // on an atlas, so that all of them are drawn in one go however they are sorted
    std::shared_ptr<Texture> paper, wash;
    std::map<std::string_view, std::shared_ptr<Texture>> shores;  // by liquid

private:
    void Paint();

    std::shared_future<void> work;
};
