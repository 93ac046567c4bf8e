#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/render/Font.h"

class Material;
class Mesh;

ENUM(TextAlignment, Left, Center, Right)

struct TextStyle {
    std::shared_ptr<Font> font;  // none: Font::Hand()
    float size = 32;             // of the letters, in the units of the result
    bool bold = false;
    Color color = Color::White;
    TextAlignment alignment = TextAlignment::Left;
    float lineSpacing = 1;  // times the font's own
    bool tags = true;  // <color=#ff0000>, <b>, <size=20> or <size=150%>, <link=id>; each ends with </…>
    Color outline = Color::Clear;
    float outlineWidth = 0;  // in the units of the result
    Color shadow = Color::Clear;
    Vector2 shadowOffset{0, 0};
    float sharpness = 1;  // pixels to a unit where it is shown: the scale of a canvas
};

// A text broken into lines, with the place of every letter. Y goes up; the text hangs down from its upper
// left corner at 0, 0. Measuring paints nothing.
class TextLayout {
public:
    // Lines longer than the width are broken; 0 leaves them whole.
    TextLayout(std::string_view text, const TextStyle& style, float width = 0);

    Vector2 Size() const { return size; }  // of the lines; wide as asked for, when a width was given
    int LineCount() const { return int(lines.size()); }
    float LineHeight() const { return lineHeight; }

    // Characters count without tags. The caret stands before the character, or behind the last one.
    int CharacterCount() const { return int(characters.size()); }
    Vector2 Caret(int character) const;    // the lower end of its line there
    int CharacterAt(Vector2 point) const;  // the caret's place nearest to a point
    std::optional<std::string> LinkAt(Vector2 point) const;

    // A letter's picture, in the order of drawing: shadows, outlines, letters.
    struct Quad {
        Rect place;
        Rect uv;  // on the page, 0 to 1
        Color32 color;
        int page;  // see Font::Page
        int character;
    };
    std::vector<Quad> Quads() const;

    // The whole text, a mesh for each page that it needs (nearly always one).
    struct Part {
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<Material> material;
    };
    std::vector<Part> Build() const;

private:
    struct Glyph {
        Vector2 place;  // on the baseline
        int face = 0;
        uint32_t index = 0;
        float size = 0;
        Color32 color;
        int character = 0;
    };
    struct Character {
        float left = 0, right = 0;
        int line = 0;
        int link = -1;
    };
    struct Line {
        float top = 0, baseline = 0, bottom = 0;
        int first = 0, end = 0;  // characters
        float endX = 0;
    };
    friend class TextBreaker;

    TextStyle style;
    Vector2 size;
    float lineHeight = 0;
    std::vector<Glyph> glyphs;
    std::vector<Character> characters;
    std::vector<Line> lines;
    std::vector<std::string> links;
};
