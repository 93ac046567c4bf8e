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
    bool tags = true;  // <color=#ff0000>, <b>, <size=20> or <size=150%>, <link=id>; each ends with </…>; <br>
    Color outline = Color::Clear;
    float outlineWidth = 0;  // in the units of the result
    Color shadow = Color::Clear;
    Vector2 shadowOffset{0, 0};
    float sharpness = 1;  // pixels to a unit where it is shown: the scale of a canvas
};

// A text broken into lines, with the place of every letter. Y goes up; the text hangs down from 0, 0, its
// upper left corner. Measuring paints nothing.
class TextLayout {
public:
    // Lines longer than the width are broken, and aligned in it; 0 leaves them whole. Centred lines are
    // made about equally long.
    TextLayout(std::string_view text, const TextStyle& style, float width = 0);

    Vector2 Size() const { return size; }  // the longest line, and all of them in height
    int LineCount() const { return int(lines.size()); }

    // Characters count without tags. The caret stands before the character, or behind the last one.
    int CharacterCount() const { return int(characters.size()); }
    Vector2 Caret(int character) const;    // the lower end of its line there
    int CharacterAt(Vector2 point) const;  // the caret's place nearest to a point
    std::optional<std::string> LinkAt(Vector2 point) const;

    // A letter's picture. They come in the order of drawing: shadows, outlines, letters.
    struct Quad {
        Rect place;
        Rect uv;  // on the page, 0 to 1
        Color32 color;
        int page;  // see Font::Page
        int character;
    };
    std::vector<Quad> Quads() const;

    // The whole text as meshes: a new one begins where the letters lie on another page, which is rare.
    struct Part {
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<Material> material;
    };
    std::vector<Part> Build() const;

private:
    friend class TextBreaker;

    struct Glyph {
        Vector2 place;  // on the baseline
        int face;
        uint32_t index;
        float size;
        Color32 color;
        int character;
    };
    struct Character {
        float left = 0, right = 0;
        int line = 0;
        int link = -1;
    };
    struct Line {
        float top, bottom;
        int first, end;  // characters
        float left, right;
    };
    TextStyle style;
    Vector2 size;
    std::vector<Glyph> glyphs;
    std::vector<Character> characters;
    std::vector<Line> lines;
    std::vector<std::string> links;
};
