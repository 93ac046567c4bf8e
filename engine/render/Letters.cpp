/*
 * Finds font files, shapes runs of text with HarfBuzz and paints single glyphs with FreeType onto
 * shared texture pages. FaceFor picks a face index for a character, Shape turns characters into
 * glyph numbers of that face, and Paint turns such a number into a spot on a page. They share one
 * Library, which opens fonts and paints glyphs on first request and keeps them. Faces and pages
 * are only appended, so indices stay good, while a reference to a face lasts only until another is
 * added. The shaping buffer and FreeType's state are shared without a lock, so calls must not
 * overlap.
 */
#include "engine/render/Letters.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb-ot.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <map>
#include <unordered_map>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace {
// Side of a page in pixels, and so the limit for a letter's picture together with its empty edge.
constexpr int PAGE_SIZE = 1024;
constexpr float LARGEST_LETTER = 200;  // in pixels; larger ones are stretched

// The bytes of a font file, or null where none was found. Whoever receives one owns a reference to
// the blob and has to release it.
struct File {
    hb_blob_t* bytes = nullptr;
    unsigned index = 0;  // of the font, in files that hold several
};

File Open(const std::string& path, unsigned index = 0) {
    // HarfBuzz answers an unreadable file with its empty blob, not with null, so the length tells
    // whether it worked.
    hb_blob_t* bytes = hb_blob_create_from_file(path.c_str());
    if (hb_blob_get_length(bytes)) return {bytes, index};
    hb_blob_destroy(bytes);
    return {};
}

// By fontconfig: whatever has the character.
File FindWith(const std::string& character) {
    auto characters = ToCharacters(character);
    if (characters.empty()) characters = U"a";
    FcCharSet* wanted = FcCharSetCreate();
    for (char32_t one : characters) FcCharSetAddChar(wanted, one);
    FcPattern* pattern = FcPatternCreate();
    FcPatternAddCharSet(pattern, FC_CHARSET, wanted);
    FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
    FcDefaultSubstitute(pattern);
    FcResult result;
    // This is the nearest font that fontconfig knows, which need not contain the character.
    FcPattern* match = FcFontMatch(nullptr, pattern, &result);
    FcChar8* path = nullptr;
    int index = 0;
    File found;
    if (match && FcPatternGetString(match, FC_FILE, 0, &path) == FcResultMatch) {
        FcPatternGetInteger(match, FC_INDEX, 0, &index);
        // The path belongs to the match, so the file is opened before the match is destroyed. Only
        // the low 16 bits count fonts within the file; the upper ones can select a named
        // variation.
        found = Open(reinterpret_cast<const char*>(path), unsigned(index) & 0xffff);
    }
    if (match) FcPatternDestroy(match);
    FcPatternDestroy(pattern);
    FcCharSetDestroy(wanted);
    return found;
}

// The content folder comes first, then two system folders for names without a slash, and at last
// fontconfig, so that an unknown name still gives some font. It throws only when that fails too.
File FindFile(const std::string& name, const std::string& character) {
    if (auto own = name.empty() ? nullptr : Resources::LoadFile("Fonts/" + name)) {
        // The blob copies the bytes, because the face reads them long after "own" has gone.
        hb_blob_t* bytes =
            hb_blob_create(own->data(), unsigned(own->size()), HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr);
        return {bytes, 0};
    }
    if (!name.empty() && name.find('/') == name.npos)
        for (const char* folder : {"/usr/share/fonts/opentype/comic-neue/", "/usr/share/fonts/truetype/wqy/"})
            if (auto file = Open(folder + name); file.bytes) return file;
    if (auto file = FindWith(character); file.bytes) return file;
    throw Error("there is no font like " + name + " on this device");
}

struct Face {
    FT_Face painter = nullptr;
    hb_font_t* shaper = nullptr;
    float unit = 1;  // the font's own measure for letters of size 1
    bool thickened = false;
};

struct GlyphKey {
    uint32_t face, glyph, size, outline;  // sizes in 64ths of a pixel
    bool operator==(const GlyphKey&) const = default;
};
struct HashGlyphKey {
    size_t operator()(const GlyphKey& key) const {
        // Paint keeps sizes at 12800 or below, so they stay clear of the glyph's bits from 24
        // upwards. Equal hashes cost only time, as the comparison looks at all four fields.
        uint64_t hash =
            (uint64_t(key.face) << 48 ^ uint64_t(key.glyph) << 24 ^ key.size) * 0x9e3779b97f4a7c15;
        return size_t((hash ^ hash >> 29 ^ key.outline) * 0xbf58476d1ce4e5b9);
    }
};

// Pictures of letters stand on shelves, as tall as the first one on each.
struct Shelf {
    // The next picture goes "used" pixels from the left; bottom counts pixel rows upwards from the
    // page's first.
    int page, bottom, height, used;
};

struct Library {
    FT_Library freetype = nullptr;
    FT_Stroker stroker = nullptr;
    hb_buffer_t* buffer = hb_buffer_create();
    std::vector<Face> faces;
    std::map<std::string, int> byFile;  // with "+" when thickened
    struct Family {
        int regular, bold;
        std::vector<std::shared_ptr<Font>> helpers;
    };
    // Adding entries never moves the others, so FaceFor can hold on to one family while it asks
    // for those of the helpers.
    std::unordered_map<std::string, Family> families;  // by their files: a font read again finds its faces
    std::unordered_map<GlyphKey, Letters::Painted, HashGlyphKey> painted;
    std::vector<std::shared_ptr<Texture>> pages;
    std::vector<Shelf> shelves;
    // Starts as though a page were full, so that the first letter opens one.
    int pageTop = PAGE_SIZE;  // of the last page's shelves

    Library() {
        if (FT_Init_FreeType(&freetype) || FT_Stroker_New(freetype, &stroker))
            throw Error("no letters can be painted");
    }
    int AddFace(const std::string& name, const std::string& character, bool thickened);
    const Family& FamilyOf(const Font& font);
    Vector2 Reserve(int width, int height, int& page);
};

// Lives as long as the program: pages outlast the loop, like all pictures.
Library& TheLibrary() {
    static Library& library = *new Library();
    return library;
}

// Gives the index of the face, opening it only once for each key. The character is part of the key
// because it decides which file fontconfig finds. A failure is not remembered, so the next call
// tries again.
int Library::AddFace(const std::string& name, const std::string& character, bool thickened) {
    std::string key = name + (thickened ? "+" : "") + "/" + character;
    if (auto known = byFile.find(key); known != byFile.end()) return known->second;
    File file = FindFile(name, character);
    Face face{.thickened = thickened};
    unsigned length = 0;
    auto* bytes = reinterpret_cast<const FT_Byte*>(hb_blob_get_data(file.bytes, &length));
    if (FT_New_Memory_Face(freetype, bytes, FT_Long(length), FT_Long(file.index), &face.painter)) {
        hb_blob_destroy(file.bytes);
        throw Error("the font " + name + " cannot be read");
    }
    // The shaper keeps its face alive, and that the blob. FreeType reads the same bytes without
    // copying them, so the painter depends on the shaper staying alive.
    hb_face_t* shapes = hb_face_create(file.bytes, file.index);
    face.shaper = hb_font_create(shapes);
    face.unit = float(hb_face_get_upem(shapes));
    hb_face_destroy(shapes);
    hb_blob_destroy(file.bytes);
    faces.push_back(face);
    return byFile[key] = int(faces.size()) - 1;
}

// Without a bold file the regular one is opened a second time as a thickened face. Helpers are
// only loaded here; their own faces are opened when FaceFor first needs them.
const Library::Family& Library::FamilyOf(const Font& font) {
    std::string key = font.regular + "|" + font.bold + "|" + Join(font.helpers, "|");
    if (auto known = families.find(key); known != families.end()) return known->second;
    Family family;
    family.regular = AddFace(font.regular, font.character, false);
    bool hasBold = !font.bold.empty();
    family.bold = AddFace(hasBold ? font.bold : font.regular, font.character, !hasBold);
    for (auto& path : font.helpers) {
        if (auto helper = Resources::Load<Font>(path))
            family.helpers.push_back(helper);
        else
            LOG_WARNING("There is no font {0}", path);
    }
    return families[key] = std::move(family);
}

// Takes the lowest shelf that is tall enough but not wastefully tall: a height of 20 accepts
// shelves from 20 to 27. Otherwise it opens a shelf on the last page, or on a new page when that
// is full. The height must not exceed PAGE_SIZE.
Vector2 Library::Reserve(int width, int height, int& page) {
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves) {
        bool fits =
            shelf.height >= height && shelf.height <= height * 5 / 4 + 2 && shelf.used + width <= PAGE_SIZE;
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    if (!best) {
        if (pageTop + height > PAGE_SIZE) {
            pages.push_back(std::make_shared<Texture>(PAGE_SIZE, PAGE_SIZE, Color32(255, 255, 255, 0)));
            pages.back()->filtering = Filtering::Linear;
            pageTop = 0;
        }
        best = &shelves.emplace_back(Shelf{int(pages.size()) - 1, pageTop, height, 0});
        pageTop += height;
    }
    page = best->page;
    Vector2 place{float(best->used), float(best->bottom)};
    best->used += width;
    return place;
}

bool Has(const Face& face, char32_t character) {
    hb_codepoint_t glyph;
    return hb_font_get_nominal_glyph(face.shaper, character, &glyph);
}
}  // namespace

// Helpers are asked in their order, but not the helpers of helpers, so fonts that name each other
// cause no endless search. If nobody has the character, the font's own face shows its sign for
// missing ones.
int Letters::FaceFor(const Font& font, bool bold, char32_t character) {
    auto& library = TheLibrary();
    auto& family = library.FamilyOf(font);
    int own = bold ? family.bold : family.regular;
    if (Has(library.faces[size_t(own)], character)) return own;
    for (auto& helper : family.helpers) {
        auto& other = library.FamilyOf(*helper);
        int face = bold ? other.bold : other.regular;
        if (Has(library.faces[size_t(face)], character)) return face;
    }
    return own;
}

Letters::LineMeasure Letters::MeasureLine(const Font& font, bool bold) {
    auto& library = TheLibrary();
    auto& family = library.FamilyOf(font);
    auto& face = library.faces[size_t(bold ? family.bold : family.regular)];
    hb_font_extents_t extents{};
    hb_font_get_h_extents(face.shaper, &extents);
    // HarfBuzz measures in font units here, with the descender negative below the baseline; hence
    // the division and the changed sign.
    return {extents.ascender / face.unit, -extents.descender / face.unit, extents.line_gap / face.unit};
}

void Letters::Shape(int index, std::u32string_view text, int first, int count, std::vector<Shaped>& result) {
    auto& library = TheLibrary();
    auto& face = library.faces[size_t(index)];
    hb_buffer_t* buffer = library.buffer;
    hb_buffer_clear_contents(buffer);
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    // The whole text goes in, with the run marked inside it, so that clusters count from the start
    // of the text and the shaper sees the run's neighbours.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()),
                        unsigned(first), count);
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    // A ligature would hide where its second letter begins, for the caret and for colours.
    const hb_feature_t plain[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                  {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u}};
    hb_shape(face.shaper, buffer, plain, 2);
    unsigned length = 0;
    auto* glyphs = hb_buffer_get_glyph_infos(buffer, &length);
    auto* places = hb_buffer_get_glyph_positions(buffer, &length);
    for (unsigned i = 0; i < length; i++)
        result.push_back({glyphs[i].codepoint,
                          int(glyphs[i].cluster),
                          places[i].x_advance / face.unit,
                          {places[i].x_offset / face.unit, places[i].y_offset / face.unit}});
}

// The letter's picture with an empty edge of one pixel, so that neighbours never shine in.
static Letters::Painted PaintAnew(Library& library, const GlyphKey& key, float stretch) {
    Face& face = library.faces[key.face];
    // At 72 dots per inch a point is a pixel, so the key's 64ths can be passed as they are.
    FT_Set_Char_Size(face.painter, 0, FT_F26Dot6(key.size), 72, 72);
    if (FT_Load_Glyph(face.painter, key.glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return {};
    if (face.thickened && face.painter->glyph->format == FT_GLYPH_FORMAT_OUTLINE)
        FT_Outline_Embolden(&face.painter->glyph->outline, FT_Pos(key.size / 24));
    FT_Glyph glyph;
    if (FT_Get_Glyph(face.painter->glyph, &glyph)) return {};
    // Only the outer border is kept, which gives a filled letter grown by the outline's width on
    // every side.
    if (key.outline) {
        FT_Stroker_Set(library.stroker, FT_Fixed(key.outline), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&glyph, library.stroker, false, true);
    }
    Letters::Painted result;
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        auto* picture = reinterpret_cast<FT_BitmapGlyph>(glyph);
        int width = int(picture->bitmap.width), height = int(picture->bitmap.rows);
        // A space has no pixels and keeps page -1, as does a picture too large for a page.
        if (width && height && width + 2 <= PAGE_SIZE && height + 2 <= PAGE_SIZE) {
            Vector2 corner = library.Reserve(width + 2, height + 2, result.page);
            auto& page = *library.pages[size_t(result.page)];
            int left = int(corner.x), bottom = int(corner.y);
            for (int y = 0; y < height; y++) {
                const uint8_t* from = picture->bitmap.buffer + y * picture->bitmap.pitch;
                // FreeType's rows run downwards and the page's upwards. With height 10 and bottom
                // 0, the top row lands in row 10 and the last in row 1, leaving rows 0 and 11
                // empty.
                Color32* to = &page.EditPixels()[size_t(bottom + height - y) * PAGE_SIZE + size_t(left) + 1];
                for (int x = 0; x < width; x++) to[x] = {255, 255, 255, from[x]};
            }
            page.Changed(left, bottom, width + 2, height + 2);
            constexpr float SHARE = 1.0f / PAGE_SIZE;
            result.uv = {corner.x * SHARE, corner.y * SHARE, float(width + 2) * SHARE,
                         float(height + 2) * SHARE};
            result.place = {float(picture->left - 1) * stretch, float(picture->top - height - 1) * stretch,
                            float(width + 2) * stretch, float(height + 2) * stretch};
        }
    }
    FT_Done_Glyph(glyph);
    return result;
}

const Letters::Painted& Letters::Paint(int face, uint32_t glyph, float pixels, float outlinePixels) {
    auto& library = TheLibrary();
    float stretch = std::max(pixels / LARGEST_LETTER, 1.0f);
    // Quarters of a pixel are fine enough, and let nearly equal sizes share their pictures.
    auto rounded = [stretch](float size) {
        // Quarters of a pixel times 16 are 64ths: 20.1 pixels become 80 quarters, then 1280, which
        // is 20 pixels.
        return uint32_t(std::lround(std::max(size, 0.0f) / stretch * 4) * 16);
    };
    GlyphKey key{uint32_t(face), glyph, std::max(rounded(pixels), 64u), rounded(outlinePixels)};
    // Blank results are kept too, so a space is tried only once. The returned reference survives
    // later insertions.
    auto [known, isNew] = library.painted.try_emplace(key);
    if (isNew) known->second = PaintAnew(library, key, stretch);
    return known->second;
}

// Throws for -1, so callers have to skip letters without a page first.
const std::shared_ptr<Texture>& Font::Page(int index) { return TheLibrary().pages.at(size_t(index)); }
