#include "engine/render/Font.h"

struct Font::Faces {};

Font::Font() = default;
Font::~Font() = default;

std::shared_ptr<Font> Font::Hand() { return Resources::Load<Font>("Fonts/Hand"); }
std::shared_ptr<Font> Font::Chinese() { return Resources::Load<Font>("Fonts/Chinese"); }
const std::shared_ptr<Texture>& Font::Page(int) {
    static const std::shared_ptr<Texture> none;
    return none;
}
