#pragma once

#include <string_view>
#include <vector>

#include "engine/render/Font.h"

// The letters of all fonts, for the files of this folder only: which face has a character, how much room its
// letters take, and their pictures on the pages. Measures are for letters of size 1, Y upwards.
namespace Letters {
// The face that shows a character: the family's own, or else one of its helpers'.
int FaceFor(const Font& font, bool bold, char32_t character);

struct LineMeasure {
    float ascent, descent, gap;  // all positive
};
LineMeasure MeasureLine(const Font& font, bool bold);

struct Shaped {
    uint32_t glyph;
    int character;  // the first of those that it stands for
    float advance;
    Vector2 offset;
};
// Appends what a run of characters in one face looks like, kerned.
void Shape(int face, std::u32string_view text, int first, int count, std::vector<Shaped>& result);

struct Painted {
    int page = -1;  // none: nothing to see, as with a space
    Rect uv;
    Rect place;  // in pixels, from the point on the baseline where the letter begins
};
// The letter in that many pixels, or a wider one to lie under it as its outline.
const Painted& Paint(int face, uint32_t glyph, float pixels, float outlinePixels);
}  // namespace Letters
