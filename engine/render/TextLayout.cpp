#include "engine/render/TextLayout.h"

TextLayout::TextLayout(std::string_view, const TextStyle& style, float) : style(style) {}
Vector2 TextLayout::Caret(int) const { return {}; }
int TextLayout::CharacterAt(Vector2) const { return 0; }
std::optional<std::string> TextLayout::LinkAt(Vector2) const { return {}; }
std::vector<TextLayout::Quad> TextLayout::Quads() const { return {}; }
std::vector<TextLayout::Part> TextLayout::Build() const { return {}; }
