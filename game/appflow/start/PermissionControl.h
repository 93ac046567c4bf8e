#pragma once

#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/services/Hardware.h"

// Asks for the permissions that the game needs until it has them all; only then the splash begins.
class PermissionControl : public Component {
public:
    Ref<SceneObject> splashScreen;
    std::vector<std::string> permissionList;

    PermissionState NeedPermissions() const;  // the worst of them
    void ShowNotification(bool firstTime);
    void ShowSplashScreen() { splashScreen->SetActive(true); }

    void OnStart() override { ShowNotification(true); }

private:
    void CreateDialog(bool firstTime);
    Routine OnPermissionSetting();
    Routine OpenAppSettings();
    Routine AddPermissions();

    bool hasDeniedPermission = false;
};
