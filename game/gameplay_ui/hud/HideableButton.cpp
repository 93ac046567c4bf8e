/*
 * Switches icon, press and the whole object together, so a hidden button can neither be seen nor
 * pressed.
 */
#include "game/gameplay_ui/hud/HideableButton.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

REFLECT(HideableButton) {
    FIELD(button);
    FIELD(icon);
    OPERATION(Show);
    OPERATION(Hide);
}

void HideableButton::SetShown(bool shown) {
    if (icon) icon->SetEnabled(shown);
    if (button) button->interactable = shown;
    object.SetActive(shown);
}
