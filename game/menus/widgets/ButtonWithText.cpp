/*
 * Sets the words, icon and colour of a button, and passes the clicks of one button on to another.
 * Setters do nothing when their part is absent, so callers need not check.
 */
#include "game/menus/widgets/ButtonWithText.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REFLECT(ButtonWithText) {
    FIELD(title);
    FIELD(icon);
    FIELD(background);
    FIELD(button);
}

REFLECT(ButtonDuplicate) {
    FIELD(thisButton);
    FIELD(buttonParent);
}

void ButtonWithText::OnCreate() {
    if (!title) title = object.GetComponentInChildren<Text>();
}

void ButtonWithText::SetTitle(const std::string& words) {
    if (title) title->text = words;
}

void ButtonWithText::SetIcon(std::shared_ptr<Sprite> sprite) {
    if (icon) icon->sprite = std::move(sprite);
}

void ButtonWithText::SetBgColor(Color color) {
    if (background) background->color = color;
}

void ButtonDuplicate::OnCreate() {
    // The other button's click is raised directly, without asking whether it can be pressed.
    if (thisButton && buttonParent)
        thisButton->clicked.Subscribe(buttonParent, [other = buttonParent] { other->clicked.Raise(); });
}
