/*
 * Tries to open the address in a browser; if that fails and a dialog controller exists, an alert
 * shows the address for the player to use elsewhere.
 */
#include "game/gameplay_ui/WebPage.h"

#include "engine/data/Localization.h"
#include "engine/services/Application.h"
#include "game/gameplay_ui/DialogController.h"

void ShowWebPage(const std::string& address) {
    if (Application::OpenLink(address)) return;
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowAlert(Localization::Get("Dialogs/NoBrowser_Title"),
                           Format(Localization::Get("Dialogs/NoBrowser_Message"), address));
}
