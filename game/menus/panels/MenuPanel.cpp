/*
 * Ties a menu panel to its entry in DialogController. RegisterNotification stores the window and
 * enters it under dialogType; Close or OnDestroy later takes it out, and the registered flag keeps
 * the two from both doing so.
 */
#include "game/menus/panels/MenuPanel.h"

#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(MenuPanel) {
    FIELD(backButton);
    FIELD(backgroundImage);
    OPERATION(Close);
}

bool MenuPanel::ValidateComponents(bool valid) {
    if (!backButton) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "  backButton is not set, will try to set: {0}", object.name);
        backButton = GetComponent<Button>();
    }
    if (!backgroundImage) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning, "  image is not set, will try to set: {0}",
                                  object.name);
        backgroundImage = GetComponent<Image>();
    }
    return valid && backButton && backgroundImage;
}

void MenuPanel::OnStart() {
    SetTitle();
    if (backButton) backButton->clicked.Subscribe(this, [this] { Close(); });
    SetupPointerEnterVisual(false);
}

void MenuPanel::RegisterNotification(Ref<Dialog> window) {
    // A derived panel must set dialogType before this call, since the same type is used to leave
    // the register.
    notification = window;
    registered = true;
    DialogController::Register(dialogType, window);
}

void MenuPanel::Close() {
    if (!notification || !registered) return;
    // Cleared first, so a second Close, or the OnDestroy that follows, finds nothing left to do.
    registered = false;
    if (!DialogController::Deregister(dialogType)) notification->Hide();
}

// The back key hides the window without asking the panel.
void MenuPanel::OnDestroy() {
    auto dialogs = DialogController::GetInstance();
    if (!registered || !dialogs) return;
    auto open = dialogs->GetOpenDialog(dialogType);
    // If another window now holds this type, its entry is left alone.
    if (!open || open == notification) dialogs->DialogClosed(dialogType);
}
