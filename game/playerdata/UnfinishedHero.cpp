/*
 * Keeps one unfinished hero in a single file, which Save replaces, Load reads back and Forget
 * removes.
 */
#include "game/playerdata/UnfinishedHero.h"

#include "engine/data/Files.h"
#include "engine/render/Texture.h"

// A line with his name, then a PNG.
static constexpr const char* FILE_NAME = "SketchbookDrawings/UnfinishedHero";

std::optional<UnfinishedHero> UnfinishedHero::Load() {
    UnfinishedHero hero;
    bool found = Files::Load(FILE_NAME, [&](std::string_view content) {
        // Only the first line break separates; the PNG after it may hold more of them.
        size_t end = content.find('\n');
        if (end == content.npos) return false;
        hero.name = content.substr(0, end);
        hero.page = Texture::DecodePng(content.substr(end + 1));
        return hero.page != nullptr;
    });
    return found ? std::optional(hero) : std::nullopt;
}

// Needs a page. The PNG is encoded before SaveInBackground is called, so later changes to the page
// do not reach this file.
void UnfinishedHero::Save() const { Files::SaveInBackground(FILE_NAME, name + '\n' + page->EncodePng()); }

void UnfinishedHero::Forget() {
    if (Files::Exists(FILE_NAME)) Files::Delete(FILE_NAME);
}
