#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/ui/Graphic.h"

class Font;
class Material;

ENUM(TextAlignment, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

// Words on a canvas. Tags colour a part of them, <color=#ff8000>so</color>, or make it a link that can be
// asked for, <link=rules>so</link>; what is no known tag shows as it is.
class Text : public Graphic, public Sizer {
public:
    Text();
    ~Text() override;

    Tracked<std::string> text{this};
    Tracked<float> size{this, 36};  // of the letters, in the canvas's units
    Tracked<TextAlignment> alignment{this, TextAlignment::Center};
    Tracked<bool> wraps{this, true};        // at the rectangle's width
    Tracked<bool> shrinks{this, false};     // to fit into the rectangle
    Tracked<bool> ownsHeight{this, false};  // the rectangle is as high as the text
    Tracked<bool> tags{this, true};

    // The face of the current language, or else this one, or else the game's own.
    Tracked<std::shared_ptr<Font>> font{this};
    Tracked<std::map<std::string, std::shared_ptr<Font>>> fontsByLanguage{this};
    Tracked<std::shared_ptr<Material>> material{this};
    Tracked<std::map<std::string, std::shared_ptr<Material>>> materialsByLanguage{this};

    float RenderedHeight() const;  // at the present width
    float RenderedWidth() const;
    std::string PlainText() const;                           // without tags
    std::optional<std::string> LinkAt(Vector2 screenPoint) const;  // the name of the link under it
    float CaretAt(size_t character) const;                   // its place in the rectangle's space, from the left

    void Draw(Sketch& sketch) override;
    Vector2 Measure(Vector2 offered) const override;
    void FieldChanged() override;

private:
    struct Content;
    const Content& Laid(float width) const;
    mutable std::unique_ptr<Content> content;
};
