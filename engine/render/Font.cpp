/*
 * Makes ".font" records loadable as Font resources, with the fields listed here, and hands out two
 * families by path, or an empty Font where one cannot be loaded.
 */
#include "engine/render/Font.h"

#include "engine/data/RecordResource.h"
#include "engine/render/Letters.h"

REFLECT(Font) {
    FIELD(regular);
    FIELD(bold);
    FIELD(character);
    FIELD(helpers);
}

static const ResourceLoader<Font> FONTS(".font", &ReadResource<Font>);

// A game without its content still has letters.
static std::shared_ptr<Font> Load(const char* path) {
    auto font = Resources::Load<Font>(path);
    return font ? font : std::make_shared<Font>();
}

std::shared_ptr<Font> Font::Hand() { return Load("Fonts/Hand"); }
std::shared_ptr<Font> Font::Chinese() { return Load("Fonts/Chinese"); }
