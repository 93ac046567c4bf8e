/*
 * Shows a marker while its page is the active one, and hands its page number to a callback when
 * pressed.
 */
#include "game/menus/panels/GeneralBreadCrumb.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"

REFLECT(GeneralBreadCrumb) {
    FIELD(activeDisplay);
    FIELD(button);
}

void GeneralBreadCrumb::OnStart() {
    if (activeDisplay) active.Subscribe(this, [this](bool current) { activeDisplay->SetActive(current); });
    if (button) button->clicked.Subscribe(this, [this] { OnClick(); });
}

void GeneralBreadCrumb::SetPage(int number, std::function<void(int)> onClick) {
    page = number;
    onButtonClick = std::move(onClick);
}

void GeneralBreadCrumb::OnClick() {
    // Until SetPage has given a callback, a press does nothing.
    if (onButtonClick) onButtonClick(page);
}
