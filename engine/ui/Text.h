#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/render/Material.h"
#include "engine/render/TextLayout.h"
#include "engine/ui/Graphic.h"

ENUM(VerticalAlignment, Top, Middle, Bottom)

// Words on a canvas. Tags colour a part of them, <color=#ff8000>so</color>, or make it a link that can be
// asked for, <link=rules>so</link>; what is no known tag shows as it is.
class Text : public Graphic, public Sizer {
public:
    Tracked<std::string> text{this};
    Tracked<std::string> term{this};  // its translation is the text, in every language, until another is set
    Tracked<float> size{this, 36};    // of the letters, in the canvas's units
    Tracked<TextAlignment> alignment{this, TextAlignment::Center};
    Tracked<VerticalAlignment> verticalAlignment{this, VerticalAlignment::Middle};
    Tracked<bool> bold{this, false};
    Tracked<float> lineSpacing{this, 1};
    Tracked<bool> wraps{this, true};        // at the rectangle's width
    Tracked<bool> shrinks{this, false};     // to fit into the rectangle
    Tracked<bool> ownsHeight{this, false};  // the rectangle is as high as the text
    Tracked<bool> tags{this, true};

    // The face of the current language, or else this one, or else the game's own.
    Tracked<std::shared_ptr<Font>> font{this};
    Tracked<std::map<std::string, std::shared_ptr<Font>>> fontsByLanguage{this};
    Tracked<std::shared_ptr<Material>> material{this};
    Tracked<std::map<std::string, std::shared_ptr<Material>>> materialsByLanguage{this};

    void SetText(Json words);  // for content's bindings: also numbers
    // For what is made of several terms: written now and in every other language, until another text is set.
    void SetWords(std::function<std::string()> write);

    float RenderedHeight() const;  // at the present width
    float RenderedWidth() const;
    std::optional<std::string> LinkAt(Vector2 screenPoint) const;  // the name of the link under it
    Vector2 Caret(int character) const;          // before that character, in its rectangle's space
    int CharacterAt(Vector2 screenPoint) const;  // the caret's place nearest to it

    void Draw(Sketch& sketch) override;
    Vector2 Measure(Vector2 offered) const override;
    void OnEnable() override;
    void OnDisable() override;
    void FieldChanged() override;

private:
    void FollowLanguage();
    void WriteAnew();
    const TextLayout& Laid(Vector2 room) const;
    Vector2 Corner(const TextLayout& laid) const;  // the upper left one of the lines
    std::shared_ptr<Font> CurrentFont() const;
    std::shared_ptr<Material> CurrentMaterial() const;

    mutable std::unique_ptr<TextLayout> laid;
    mutable Vector2 laidFor;
    mutable float sharpness = 1;
    std::function<std::string()> write;  // none: the text is as it was set
    std::string writtenTerm, written;
    bool followsLanguage = false;
};
