/*
 * Holds back the splash until the listed permissions are granted. ShowNotification checks them and
 * either activates the splash or shows a dialog; the dialog's button starts a routine that asks
 * the system, or opens the app's settings after a denial, and then checks again. The round repeats
 * until nothing is lacking. The wait for the player's return depends on Hardware's inFront flag,
 * which DeviceInit keeps up to date.
 */
#include "game/appflow/start/PermissionControl.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/ui/Dialogs.h"

REFLECT(PermissionControl) {
    FIELD(splashScreen);
    FIELD(permissionList);
}

PermissionState PermissionControl::NeedPermissions() const {
    auto worst = PermissionState::Granted;
    // Relies on the order of the enum's values: Granted must be the lowest, and a worse state must
    // compare greater. An empty list leaves Granted, so the splash follows without a dialog.
    for (auto& name : permissionList) worst = std::max(worst, Hardware::Get().Permission(name));
    return worst;
}

void PermissionControl::ShowNotification(bool firstTime) {
    PermissionState state = NeedPermissions();
    // Kept for the button's routine, which runs long after this check and chooses between the
    // request and the settings page by it.
    hasDeniedPermission = state == PermissionState::Denied;
    if (state == PermissionState::Granted)
        After(0.5f).Subscribe(this, [this] { ShowSplashScreen(); });
    else
        CreateDialog(firstTime);
}

void PermissionControl::CreateDialog(bool firstTime) {
    DialogRequest request;
    request.templateName = "Interface/Start/PermissionAppleAdsDialog";
    request.title = Localization::Get("Dialogs/PermissionTitle");
    request.message = Localization::Get(firstTime ? "Dialogs/PermissionMessage" : "Dialogs/PermissionAsk");
    request.buttons = {
        {"1", Localization::Get("Dialogs/PermissionButton"), [self = Ref<PermissionControl>(this)] {
             // The dialog may outlast this component, so the reference is tested before the
             // routine is started on it.
             if (self) self->StartRoutine(self->OnPermissionSetting());
         }}};
    LOG_INFO("* noticeMessage: {0}", *request.message);
    Dialogs::Show(std::move(request));
}

Routine PermissionControl::OnPermissionSetting() {
    co_await Seconds(0.5f);
    Routine asking = hasDeniedPermission ? OpenAppSettings() : AddPermissions();
    co_await asking;
    while (!Hardware::Get().inFront) co_await NextFrame();
    // Checks afresh rather than trusting the answer. If something is still refused, the dialog
    // returns with the other message.
    ShowNotification(false);
}

Routine PermissionControl::OpenAppSettings() {
    Hardware::Get().OpenAppSettings();
    // Gives the settings page time to take the focus. Without the pause, the wait for inFront
    // could end at once, with the game still in front.
    co_await RealSeconds(0.5f);
}

Routine PermissionControl::AddPermissions() {
    LOG_INFO("*** AddPermissions()");
    for (auto& name : permissionList) Hardware::Get().RequestPermission(name);
    co_await Seconds(0.2f);
}
