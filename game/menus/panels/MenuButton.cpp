/*
 * Opens a panel's dialog when a menu button is clicked and keeps that button's badge up to date.
 * OnClick shows the template, finds the MenuPanel on the window and links both ways: the panel
 * learns its window and its button, the button remembers the panel. MissionButton opens nothing
 * here and asks the missions menu about its badge on each frame.
 */
#include "game/menus/panels/MenuButton.h"

#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "game/foundation/ChannelLogger.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/menus/panels/MenuPanel.h"
#include "game/playerdata/PlayerData.h"

REFLECT(MenuButton) {
    FIELD(button);
    FIELD(image);
    FIELD(background);
    FIELD(menuPrefab);
    FIELD(messageAlert);
    OPERATION(OnClick);
}
REFLECT(MessageButton) { BASE(MenuButton); }
REFLECT(MissionButton) { BASE(MenuButton); }

bool MenuButton::ValidateComponents(bool valid) {
    if (!button) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning, "  button is not set, will try to set: {0}",
                                  object.name);
        button = GetComponent<Button>();
    }
    if (!image) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "  image is not set: {0}", object.name);
        image = GetComponent<Image>();
    }
    // Only a button that opens a panel needs a template; MissionButton answers false to OpensPanel
    // and passes without one.
    if (menuPrefab.empty() && OpensPanel()) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "  menuPrefab is not set: {0}", object.name);
        return false;
    }
    return valid && button && image;
}

void MenuButton::RefreshAlert() {
    if (messageAlert) messageAlert->SetActive(PlayerData::Instance().HasNewTitleNews());
}

void MenuButton::OnClick() {
    if (!button || menuPrefab.empty() || menuPanel) return;
    // The button may be gone by the time the window hides, so the action holds a reference and
    // tests it first.
    auto refresh = [self = Ref<MenuButton>(this)] {
        if (self) self->RefreshAlert();
    };
    auto window = Dialogs::Show({.templateName = menuPrefab, .hideAction = refresh});
    menuPanel = window->GetComponent<MenuPanel>();
    if (!menuPanel) return;
    menuPanel->RegisterNotification(window);
    menuPanel->menuButton = this;
    SetEnabled(false);
}

// Without a badge or a missions menu there is nothing to update.
void MissionButton::OnFrame() {
    auto missions = HubMissionMenu::Instance();
    if (!messageAlert || !missions) return;
    messageAlert->SetActive(missions->RefreshAlerts());
}
