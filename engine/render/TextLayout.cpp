#include "engine/render/TextLayout.h"

#include <utility>

#include "engine/core/Text.h"
#include "engine/core/Unicode.h"
#include "engine/render/Letters.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

namespace {
std::optional<Color32> FindColor(std::string_view text) {
    static const std::pair<std::string_view, Color> NAMED[] = {
        {"white", Color::White}, {"black", Color::Black},   {"red", Color::Red},  {"green", Color::Green},
        {"blue", Color::Blue},   {"yellow", Color::Yellow}, {"gray", Color::Gray}};
    for (auto& [name, color] : NAMED)
        if (EqualsIgnoringCase(text, name)) return Color32(color);
    return ParseColor(text);
}

// Characters of writings that put no spaces between words.
bool IsWide(char32_t c) {
    return (c >= 0x2e80 && c <= 0xa4cf) || (c >= 0xf900 && c <= 0xfaff) || (c >= 0xfe30 && c <= 0xfe4f) ||
           (c >= 0xff00 && c <= 0xffef) || (c >= 0x20000 && c <= 0x3ffff);
}
bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }
bool IsOneOf(char32_t c, std::u32string_view set) { return set.find(c) != set.npos; }

// Written where a long clause may end: it has no width.
constexpr char32_t SOFT_BREAK = 0x200b;

// Whether a line may end between two characters.
bool MayBreak(char32_t before, char32_t after) {
    if (after == '\n' || IsSpace(after)) return false;
    if (IsSpace(before) || before == SOFT_BREAK) return true;
    if (IsOneOf(before, U"“‘（《〈「『【〔([{")) return false;
    if (IsOneOf(after, U"，。、；：？！”’）》〉」』】〕…—·,.;:?!)]}%")) return false;
    if (before == '-' || before == '/' || before == 0x2013 || before == 0x2014) return true;
    return IsWide(before) || IsWide(after);
}
}  // namespace

// Goes once over the text: takes the tags out, shapes the letters, and fills line after line.
class TextBreaker {
public:
    TextBreaker(TextLayout& layout, float width) : layout(layout), style(layout.style), width(width) {}

    void Run(std::string_view utf8) {
        ReadTags(ToCharacters(utf8));
        layout.characters.resize(text.size());
        for (size_t i = 0; i < text.size(); i++) layout.characters[i].link = looks[i].link;
        Shape();
        BreakIntoLines();
        Place();
    }

private:
    struct Look {
        float size;
        bool bold;
        Color32 color;
        int link;
        int face = 0;
    };

    void ReadTags(const std::u32string& all) {
        struct Open {
            std::string name;
            Look before;
        };
        Look look{style.size, style.bold, style.color, -1};
        std::vector<Open> open;
        for (size_t i = 0; i < all.size(); i++) {
            if (all[i] == '\r') continue;
            size_t end = style.tags && all[i] == '<' ? all.find(U'>', i) : all.npos;
            if (end != all.npos && end - i < 300) {
                std::string tag = FromCharacters(std::u32string_view(all).substr(i + 1, end - i - 1));
                if (tag.starts_with('/')) {
                    if (!open.empty() && EqualsIgnoringCase(open.back().name, tag.substr(1))) {
                        look = open.back().before;
                        open.pop_back();
                        i = end;
                        continue;
                    }
                } else if (tag == "br") {
                    text.push_back('\n');
                    looks.push_back(look);
                    i = end;
                    continue;
                } else if (Look before = look; Apply(tag, look)) {
                    open.push_back({tag.substr(0, tag.find('=')), before});
                    i = end;
                    continue;
                }
            }
            text.push_back(all[i]);
            looks.push_back(look);
        }
    }

    // What is no tag of ours stays as it is written.
    bool Apply(const std::string& tag, Look& look) {
        size_t equals = tag.find('=');
        std::string name = ToLower(tag.substr(0, equals));
        std::string value = equals == tag.npos ? "" : Replace(tag.substr(equals + 1), "\"", "");
        if (name == "b" && value.empty()) return look.bold = true;
        if (name == "link" && !value.empty()) {
            look.link = int(layout.links.size());
            layout.links.push_back(value);
            return true;
        }
        if (name == "color") {
            auto color = FindColor(value);
            if (color) look.color = *color;
            return color.has_value();
        }
        if (name == "size") {
            bool isShare = value.ends_with('%');
            auto number = ParseNumber(isShare ? value.substr(0, value.size() - 1) : value);
            if (!number || !(*number > 0) || *number > 10000) return false;
            look.size = float(isShare ? style.size * *number / 100 : *number);
            return true;
        }
        return false;
    }

    void Shape() {
        for (size_t i = 0; i < text.size(); i++) {
            // A space belongs to the word before it, lest it cuts a run in two.
            bool goesOn =
                i > 0 && IsSpace(text[i]) && looks[i].bold == looks[i - 1].bold && text[i - 1] != '\n';
            looks[i].face =
                goesOn ? looks[i - 1].face : Letters::FaceFor(*style.font, looks[i].bold, text[i]);
        }
        std::vector<Letters::Shaped> shaped;
        for (size_t first = 0, end; first < text.size(); first = end) {
            end = first + 1;
            if (text[first] == '\n') continue;
            auto& look = looks[first];
            while (end < text.size() && text[end] != '\n' && looks[end].face == look.face &&
                   looks[end].size == look.size)
                end++;
            shaped.clear();
            Letters::Shape(look.face, text, int(first), int(end - first), shaped);
            Take(shaped, int(end));
        }
    }

    // Glyphs with their place from the start of their line, as if all text were one line; and the room of
    // each character, shared evenly where several make one glyph.
    void Take(const std::vector<Letters::Shaped>& shaped, int end) {
        for (size_t i = 0; i < shaped.size();) {
            int character = shaped[i].character;
            const Look& look = looks[size_t(character)];
            float start = pen;
            for (; i < shaped.size() && shaped[i].character == character; i++) {
                auto& one = shaped[i];
                if (text[size_t(character)] == '\t') {
                    pen += look.size;
                    continue;
                }
                layout.glyphs.push_back({Vector2{pen, 0} + one.offset * look.size, look.face, one.glyph,
                                         look.size, look.color, character});
                pen += one.advance * look.size;
            }
            int next = i < shaped.size() ? shaped[i].character : end;
            for (int c = character; c < next; c++) {
                float share = (pen - start) / float(next - character);
                layout.characters[size_t(c)].left = start + share * float(c - character);
                layout.characters[size_t(c)].right = start + share * float(c - character + 1);
            }
        }
    }

    enum class Breaks { BetweenWords, BetweenClauses };

    struct Lines {
        std::vector<int> ends;
        bool wrapped = false, cutsWord = false;

        bool AreAsGoodAs(const Lines& others) const { return !cutsWord && ends.size() <= others.ends.size(); }
    };

    void BreakIntoLines() {
        if (width > 0 && std::ranges::any_of(text, IsWide)) wordStarts = WordStarts(text);
        Lines lines = Fill(width, Breaks::BetweenWords);
        if (lines.wrapped && style.alignment == TextAlignment::Center) lines = Balanced(lines);
        int first = 0;
        for (int end : lines.ends) EndLine(std::exchange(first, end), end);
    }

    // As many lines, but about equally long, so that no word is left alone; a clause stays whole if it can.
    Lines Balanced(Lines best) const {
        constexpr float NARROWER = 0.96f;
        bool clausesFit = Fill(width, Breaks::BetweenClauses).AreAsGoodAs(best);
        for (float room = width;; room *= NARROWER) {
            Lines tried = Fill(room, clausesFit ? Breaks::BetweenClauses : Breaks::BetweenWords);
            if (!tried.AreAsGoodAs(best) || room < style.size) return best;
            best = std::move(tried);
        }
    }

    // Each line takes as much as it has room for.
    Lines Fill(float room, Breaks breaks) const {
        auto& characters = layout.characters;
        Lines lines;
        size_t first = 0, lastChance = 0;
        for (size_t i = 0; i < text.size(); i++) {
            if (text[i] == '\n') {
                first = lastChance = i + 1;
                lines.ends.push_back(int(first));
                continue;
            }
            if (room > 0 && i > first && MayBreakBefore(i, breaks)) lastChance = i;
            bool tooLong = room > 0 && characters[i].right - characters[first].left > room * 1.0001f;
            if (!tooLong || i == first || IsSpace(text[i])) continue;
            lines.wrapped = true;
            lines.cutsWord |= lastChance == first;  // it is longer than a line
            if (lastChance == first) lastChance = i;
            first = lastChance;
            lines.ends.push_back(int(first));
            i = first - 1;
        }
        lines.ends.push_back(int(text.size()));
        return lines;
    }

    bool MayBreakBefore(size_t i, Breaks breaks) const {
        if (!MayBreak(text[i - 1], text[i]) || IsInsideWord(i)) return false;
        char32_t last = IsSpace(text[i - 1]) && i > 1 ? text[i - 2] : text[i - 1];
        return breaks == Breaks::BetweenWords || last == SOFT_BREAK || IsOneOf(last, U"，。、；：？！….;:?!");
    }

    // Of wide characters; a particle belongs to the word before it.
    bool IsInsideWord(size_t i) const {
        if (!IsWide(text[i - 1]) || !IsWide(text[i])) return false;
        return !wordStarts[i] || IsOneOf(text[i], U"的地得了着们吗呢吧啊呀啦");
    }

    void EndLine(int first, int end) {
        auto measure = Letters::MeasureLine(*style.font, style.bold);
        float tallest = first == end ? style.size : 0;
        for (int i = first; i < end; i++) {
            tallest = std::max(tallest, looks[size_t(i)].size);
            auto& character = layout.characters[size_t(i)];
            character.line = int(layout.lines.size());
            if (text[size_t(i)] == '\n' && i > first)
                character.left = character.right = layout.characters[size_t(i) - 1].right;
        }
        float room = (measure.ascent + measure.descent + measure.gap) * tallest;
        float top = layout.lines.empty() ? 0 : layout.lines.back().top - pitch;
        layout.lines.push_back({top, top - room, first, end, 0, 0});
        baselines.push_back(top - (measure.ascent + measure.gap / 2) * tallest);
        pitch = room * style.lineSpacing;
    }

    // Spaces at a line's end take no part in its width.
    void Place() {
        auto& characters = layout.characters;
        std::vector<float> starts;
        for (auto& line : layout.lines) {
            starts.push_back(line.first < line.end ? characters[size_t(line.first)].left : 0);
            for (int i = line.end; i-- > line.first && line.right == 0;)
                if (!IsSpace(text[size_t(i)]) && text[size_t(i)] != '\n')
                    line.right = characters[size_t(i)].right - starts.back();
            layout.size.x = std::max(layout.size.x, line.right);
        }
        layout.size.y = -layout.lines.back().bottom;

        float box = width > 0 ? width : layout.size.x;
        std::vector<float> moves;
        for (size_t i = 0; i < layout.lines.size(); i++) {
            auto& line = layout.lines[i];
            float share = style.alignment == TextAlignment::Left     ? 0
                          : style.alignment == TextAlignment::Center ? 0.5f
                                                                     : 1;
            line.left = (box - line.right) * share;
            line.right += line.left;
            moves.push_back(line.left - starts[i]);
        }
        for (auto& glyph : layout.glyphs) {
            size_t line = size_t(characters[size_t(glyph.character)].line);
            glyph.place += Vector2{moves[line], baselines[line]};
        }
        for (size_t i = 0; i < characters.size(); i++) {
            float move = moves[size_t(characters[i].line)];
            characters[i].left += move;
            characters[i].right += move;
        }
    }

    TextLayout& layout;
    const TextStyle& style;
    float width;
    std::u32string text;
    std::vector<Look> looks;
    std::vector<bool> wordStarts;  // only where wide characters have to be broken
    std::vector<float> baselines;
    float pen = 0, pitch = 0;
};

TextLayout::TextLayout(std::string_view text, const TextStyle& wanted, float width) : style(wanted) {
    if (!style.font) style.font = Font::Hand();
    TextBreaker(*this, width).Run(text);
}

Vector2 TextLayout::Caret(int character) const {
    character = std::clamp(character, 0, CharacterCount());
    if (character == CharacterCount()) {
        auto& last = lines.back();
        return {last.first < last.end ? characters.back().right : last.left, last.bottom};
    }
    auto& one = characters[size_t(character)];
    auto& line = lines[size_t(one.line)];
    return {line.end - line.first == 1 && one.left == one.right ? line.left : one.left, line.bottom};
}

int TextLayout::CharacterAt(Vector2 point) const {
    size_t at = 0;
    while (at + 1 < lines.size() && point.y < lines[at].bottom) at++;
    auto& line = lines[at];
    for (int i = line.first; i < line.end; i++) {
        auto& one = characters[size_t(i)];
        if (point.x < (one.left + one.right) / 2) return i;
    }
    // Behind the last one, but not on the next line.
    return at + 1 < lines.size() ? std::max(line.end - 1, line.first) : line.end;
}

std::optional<std::string> TextLayout::LinkAt(Vector2 point) const {
    for (auto& one : characters) {
        auto& line = lines[size_t(one.line)];
        if (one.link >= 0 && point.x >= one.left && point.x < one.right && point.y <= line.top &&
            point.y >= line.bottom)
            return links[size_t(one.link)];
    }
    return {};
}

std::vector<TextLayout::Quad> TextLayout::Quads() const {
    std::vector<Quad> quads;
    quads.reserve(glyphs.size());
    float sharpness = std::max(style.sharpness, 1e-3f);
    auto paint = [&](float outline, Vector2 move, const Color* color) {
        for (auto& glyph : glyphs) {
            auto& painted =
                Letters::Paint(glyph.face, glyph.index, glyph.size * sharpness, outline * sharpness);
            if (painted.page < 0) continue;
            // On whole pixels, where the letters are crisp.
            Vector2 pixel = (glyph.place + move) * sharpness;
            Vector2 corner = Vector2{std::round(pixel.x), std::round(pixel.y)} + painted.place.Min();
            Rect place{corner.x / sharpness, corner.y / sharpness, painted.place.width / sharpness,
                       painted.place.height / sharpness};
            quads.push_back(
                {place, painted.uv, color ? Color32(*color) : glyph.color, painted.page, glyph.character});
        }
    };
    bool hasOutline = style.outlineWidth > 0 && style.outline.a > 0;
    if (style.shadow.a > 0) paint(hasOutline ? style.outlineWidth : 0, style.shadowOffset, &style.shadow);
    if (hasOutline) paint(style.outlineWidth, {}, &style.outline);
    paint(0, {}, nullptr);
    return quads;
}

std::vector<TextLayout::Part> TextLayout::Build() const {
    std::vector<Part> parts;
    int page = -1;
    for (auto& quad : Quads()) {
        if (quad.page != page) {
            page = quad.page;
            parts.push_back({std::make_shared<Mesh>(), std::make_shared<Material>("Shaders/Sprite")});
            parts.back().material->texture = Font::Page(page);
        }
        Mesh& mesh = *parts.back().mesh;
        uint32_t first = uint32_t(mesh.vertices.size());
        for (int corner = 0; corner < 4; corner++) {
            Vector2 share{corner == 1 || corner == 2 ? 1.0f : 0.0f, corner >= 2 ? 1.0f : 0.0f};
            mesh.vertices.push_back(quad.place.Min() + share * quad.place.Size());
            mesh.uvs.push_back(quad.uv.Min() + share * quad.uv.Size());
            mesh.colors.push_back(quad.color);
        }
        mesh.triangles.insert(mesh.triangles.end(),
                              {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    return parts;
}
