/*
 * Loads a theme from its rules, the traits that all themes share and two style sheets, then
 * answers for colours, traits and drawings by name. What is missing is treated differently: a
 * colour raises an Error, traits fall back to plain ones, and a drawing is null or an Error,
 * depending on which method is asked.
 */
#include "engine/terrain/Theme.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"

REFLECT(PropTraits) {
    FIELD(sway);
    FIELD(lies);
    FIELD(floats);
    FIELD(glow);
    FIELD(reach);
    FIELD(blocks);
    FIELD(sheds);
    FIELD(says);
}
REFLECT(ScatterRule) {
    FIELD(prop);
    FIELD(on);
    FIELD(margin);
    FIELD(every);
    FIELD(near);
    FIELD(within);
    FIELD(clumps);
    FIELD(size);
    FIELD(lift);
    FIELD(inSky);
}

Color Theme::Paint(const std::string& name) const {
    auto paint = palette.find(name);
    if (paint == palette.end()) throw Error(Format("{0} has no colour {1}", path, name));
    return paint->second;
}

const PropTraits& Theme::TraitsOf(const std::string& prop) const {
    // Static, because a reference to it is returned.
    static const PropTraits PLAIN;
    auto found = traits.find(prop);
    return found == traits.end() ? PLAIN : found->second;
}

std::shared_ptr<Sprite> Theme::FindDrawing(const std::string& prop) const {
    // A null found here counts as well: a prop without a drawing is looked for once and then
    // remembered as missing.
    if (auto known = drawings.find(prop); known != drawings.end()) return known->second;
    auto drawing = Resources::Load<Sprite>(path + "/Props/" + prop);  // in this theme's colours
    return drawings[prop] = drawing ? drawing : Resources::Load<Sprite>("Props/" + prop);
}

std::shared_ptr<Sprite> Theme::Drawing(const std::string& prop) const {
    if (auto drawing = FindDrawing(prop)) return drawing;
    throw Error("there is no prop " + prop);
}

// Of a style sheet only this is read: ".name{color:#rrggbb".
static void ReadPalette(const std::string& path, std::map<std::string, Color>& palette) {
    constexpr std::string_view OPENING = "{color:";
    auto sheet = Resources::LoadFile(path);
    if (!sheet) return;
    for (size_t at = sheet->find(OPENING); at != sheet->npos; at = sheet->find(OPENING, at + 1)) {
        // For ".haze{color:#aabbcc" the brace is at 5 and the name begins at 1, which gives
        // "haze". Blanks around the brace or the colon would not match.
        size_t name = sheet->rfind('.', at) + 1;
        if (auto color = ParseColor(sheet->substr(at + OPENING.size(), 7)))
            palette[sheet->substr(name, at - name)] = *color;
    }
}

static std::shared_ptr<Resource> ReadTheme(const std::string& bytes, const std::string& path) {
    auto theme = std::make_shared<Theme>();
    if (!ReadRecord(bytes, theme->scatter)) return nullptr;
    // Only the rules that break this are dropped; the rest of the theme still loads.
    if (std::erase_if(theme->scatter, [](const ScatterRule& rule) { return rule.every < 1; }))
        LOG_ERROR("{0}: \"every\" must be 1 or more", path);
    if (auto traits = Resources::LoadFile("Props/Traits.json")) ReadRecord(*traits, theme->traits);
    // The base comes first, so that the theme's own sheet overwrites the colours it names and
    // inherits the others.
    ReadPalette("Themes/Base.css", theme->palette);
    ReadPalette(path + ".css", theme->palette);
    return theme;
}

static const ResourceLoader<Theme> THEMES(".json", &ReadTheme);
