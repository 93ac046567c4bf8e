/*
 * Sets the colour, icon and label of a button, passing over parts it does not have and hiding an
 * icon or label that is given nothing to show.
 */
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

// As pale as the other buttons' watercolours. The grey of one that is switched off stays.
static Color Watered(Color color) {
    constexpr float MOST_SATURATION = 0.45f, LEAST_VALUE = 0.88f;
    Hsv hsv = ToHsv(color);
    if (hsv.saturation <= MOST_SATURATION) return color;
    // Saturation comes down to 0.45 and the value up to at least 0.88: 0.8 and 0.6 become 0.45 and
    // 0.88, while a value of 0.95 stays. Hue and alpha are kept.
    return FromHsv({hsv.hue, MOST_SATURATION, std::max(hsv.value, LEAST_VALUE)}, color.a);
}

void DialogButton::SetBackingColor(std::optional<Color> color) {
    if (color && backing) backing->color = Watered(*color);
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
