#include "game/gameplay_ui/dialogs/DialogButton.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REFLECT(DialogButton) {
    FIELD(text);
    FIELD(icon);
    FIELD(backing);
}

static bool IsTooDarkForInk(Color color) {
    return 0.3f * color.r + 0.59f * color.g + 0.11f * color.b < 0.55f;
}

void DialogButton::SetBackingColor(std::optional<Color> color) {
    if (!color || !backing) return;
    backing->color = *color;
    if (text) text->color = IsTooDarkForInk(*color) ? Look::PAPER : Look::INK;
}

void DialogButton::SetButtonSprite(std::shared_ptr<Sprite> sprite) {
    if (!icon) return;
    icon->sprite = sprite;
    icon->object.SetActive(sprite != nullptr);
}

void DialogButton::SetButtonText(const std::string& label) {
    if (!text) return;
    text->text = label;
    text->object.SetActive(!label.empty());
}
