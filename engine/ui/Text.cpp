/*
 * Lays out words in a rectangle, draws them and finds links and characters under a screen point.
 * The words are either set directly or come from the write function, which a term or SetWords
 * provides and which runs again when the language changes. Changing a tracked field ends in
 * FieldChanged, which decides whether the writer still applies, drops the cached layout and has
 * the rectangle laid out again. Drawing, measuring and hit tests share that cache through Laid.
 */
#include "engine/ui/Text.h"

#include <cmath>
#include <limits>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"
#include "engine/data/Localization.h"
#include "engine/ui/Canvas.h"

template <class T>
static const T& ForLanguage(const std::map<std::string, T>& byLanguage, const T& otherwise) {
    if (byLanguage.empty()) return otherwise;
    auto found = byLanguage.find(Localization::Current().code);
    return found == byLanguage.end() ? otherwise : found->second;
}

std::shared_ptr<Font> Text::CurrentFont() const { return ForLanguage(fontsByLanguage.Get(), font.Get()); }
std::shared_ptr<Material> Text::CurrentMaterial() const {
    return ForLanguage(materialsByLanguage.Get(), material.Get());
}

void Text::FollowLanguage() {
    // Subscribes once at most, and only when the words, the font or the material depend on the
    // language.
    if (followsLanguage || (!write && fontsByLanguage->empty() && materialsByLanguage->empty())) return;
    followsLanguage = true;
    Localization::LanguageChanged().Subscribe(this, [this] {
        WriteAnew();
        FieldChanged();
    });
}

void Text::SetWords(std::function<std::string()> words) {
    // The term goes first: emptying it runs FieldChanged, which would throw away a writer that was
    // already in place.
    term = "";
    write = std::move(words);
    WriteAnew();
    FollowLanguage();
}

void Text::WriteAnew() {
    if (!write) return;
    // Remembered before text is set, because that runs FieldChanged, which takes a text unlike the
    // written one for a new text from outside.
    written = write();
    text = written;
}

void Text::FieldChanged() {
    Graphic::FieldChanged();
    if (term.Get() != writtenTerm) {
        // Noted before WriteAnew, whose change of text comes back into this method and would
        // otherwise find the term new again.
        writtenTerm = term;
        write = nullptr;
        if (!term->empty()) write = [term = term.Get()] { return Localization::Get(term); };
        WriteAnew();
    }
    // Somebody set another text: if a term gave "Rules" and text becomes "Hi", writer and term are
    // dropped, so a new language leaves "Hi" alone.
    if (write && text.Get() != written) {
        write = nullptr;
        writtenTerm.clear();
        term = "";
    }
    FollowLanguage();
    laid.reset();
    if (auto rectangle = object.GetComponent<Rectangle>()) rectangle->Relayout();
}

void Text::OnEnable() {
    Graphic::OnEnable();
    if (ownsHeight) Area().Relayout();
}

void Text::OnDisable() {
    Graphic::OnDisable();
    if (ownsHeight) Area().Relayout();
}

const TextLayout& Text::Laid(Vector2 room) const {
    auto canvas = Area().GetCanvas();
    float nowSharp = canvas ? canvas->ScaleFactor() : 1;
    // Only room and sharpness are compared, since a changed field resets the layout. The returned
    // reference lasts until the next reset or a call with another room.
    if (laid && laidFor == room && sharpness == nowSharp) return *laid;
    laidFor = room;
    sharpness = nowSharp;
    TextStyle style;
    style.font = CurrentFont();
    style.size = size;
    style.bold = bold;
    style.color = color;
    style.alignment = alignment;
    style.lineSpacing = lineSpacing;
    style.tags = tags;
    style.sharpness = sharpness;
    // 0 means no wrapping, so a wrapping text without any width gets 1.
    float width = wraps ? std::max(room.x, 1.0f) : 0;
    laid = std::make_unique<TextLayout>(text.Get(), style, width);
    if (!shrinks) return *laid;
    constexpr float STEP = 0.9f, SMALLEST = 8;
    // Stops before the size would fall under 8, even if the text still doesn't fit: from 36 it
    // goes 32.4, 29.16 and so on to about 8.24.
    while (style.size * STEP >= SMALLEST && (laid->Size().x > room.x || laid->Size().y > room.y)) {
        style.size *= STEP;
        laid = std::make_unique<TextLayout>(text.Get(), style, width);
    }
    return *laid;
}

Vector2 Text::Corner(const TextLayout& lines) const {
    Rect area = Area().Area();
    Vector2 free = area.Size() - lines.Size();
    if (wraps) free.x = 0;  // aligned inside the width already
    float across = alignment == TextAlignment::Left ? 0 : alignment == TextAlignment::Center ? 0.5f : 1;
    float down = verticalAlignment == VerticalAlignment::Top      ? 0
                 : verticalAlignment == VerticalAlignment::Middle ? 0.5f
                                                                  : 1;
    // Heights count upwards: 40 of lines in the middle of an area from 0 to 100 leave 60 free, so
    // their top is at 70.
    return {area.x + free.x * across, area.y + area.height - free.y * down};
}

void Text::Draw(Sketch& sketch) {
    const TextLayout& lines = Laid(Area().Size());
    Vector2 corner = Corner(lines);
    auto look = CurrentMaterial();
    sketch.sharpFrom = corner;
    for (auto& quad : lines.Quads()) {
        Rect place = quad.place;
        place.x += corner.x;
        place.y += corner.y;
        sketch.Quad(place, quad.uv, quad.color, Font::Page(quad.page), look);
    }
}

Vector2 Text::Measure(Vector2 offered) const {
    // The huge height leaves the width as the only limit, also for a text that shrinks.
    return ownsHeight ? Vector2{offered.x, Laid({offered.x, 1e6f}).Size().y} : offered;
}

void Text::SetText(Json words) { text = words.IsNumber() ? ToText(words.AsNumber()) : words.AsText(); }

float Text::RenderedHeight() const { return Laid(Area().Size()).Size().y; }

float Text::RenderedWidth() const {
    const TextLayout& lines = Laid(Area().Size());
    float left = std::numeric_limits<float>::infinity(), right = 0;
    for (auto& quad : lines.Quads()) {
        left = std::min(left, quad.place.x);
        right = std::max(right, quad.place.x + quad.place.width);
    }
    // Without quads, left is still infinite and the difference negative, which gives 0.
    return std::max(0.0f, right - left);
}

std::optional<std::string> Text::LinkAt(Vector2 screenPoint) const {
    auto point = Area().FromScreen(screenPoint);
    if (!point) return {};
    const TextLayout& lines = Laid(Area().Size());
    return lines.LinkAt(*point - Corner(lines));
}

Vector2 Text::Caret(int character) const {
    const TextLayout& lines = Laid(Area().Size());
    return Corner(lines) + lines.Caret(character);
}

int Text::CharacterAt(Vector2 screenPoint) const {
    auto point = Area().FromScreen(screenPoint);
    const TextLayout& lines = Laid(Area().Size());
    return point ? lines.CharacterAt(*point - Corner(lines)) : 0;
}

REFLECT(Text) {
    BASE(Graphic);
    FIELD(text);
    FIELD(term);
    FIELD(size);
    FIELD(alignment);
    FIELD(verticalAlignment);
    FIELD(bold);
    FIELD(lineSpacing);
    FIELD(wraps);
    FIELD(shrinks);
    FIELD(ownsHeight);
    FIELD(tags);
    FIELD(font);
    FIELD(fontsByLanguage);
    FIELD(material);
    FIELD(materialsByLanguage);
    OPERATION(SetText);
}
