#pragma once

#include "engine/core/SceneObject.h"
#include "game/foundation/Singleton.h"

class LoginButton;

// The panel with the player's account.
class PlayerInfoMenuPanel : public Singleton<PlayerInfoMenuPanel> {
public:
    Ref<SceneObject> linkUnlinkDialog;  // asks whether this device moves to the present account

    Ref<LoginButton> currentButtonSelection;  // the way to log in that the player has chosen

    void LoginTypeButtonPressed(Ref<LoginButton> button) { currentButtonSelection = button; }
    void ShowLinkUnlinkDialog() {
        if (linkUnlinkDialog) linkUnlinkDialog->SetActive(true);
    }
};
