/*
 * Lets a click on the button beside it choose one of the painter's patterns and show that pattern
 * in the colour picker.
 */
#include "game/drawing/TextureChangeButton.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/TexturePainter.h"

REFLECT(TextureChangeButton) {
    FIELD(textureId);
    OPERATION(ChangeTexture);
}

void TextureChangeButton::OnStart() {
    texturePainter = Find::First<TexturePainter>();
    button = GetComponent<Button>();
    // The id is read at the click, so a later change of textureId counts.
    if (button) button->clicked.AddListener(this, [this](auto&) { ChangeTexture(textureId); });
}

void TextureChangeButton::OnDestroy() {
    if (button) button->clicked.RemoveListeners();
}

void TextureChangeButton::ChangeTexture(int index) {
    if (!texturePainter) return;
    texturePainter->ChangeBrush(index);
    auto& patterns = texturePainter->brushTextures;
    auto picker = ColorPicker::instance;
    // The painter ignores an index outside its list, so the picker keeps what it shows as well.
    if (picker && index >= 0 && index < int(patterns.size()) && patterns[size_t(index)])
        picker->ShowPattern(*patterns[size_t(index)]);
}
