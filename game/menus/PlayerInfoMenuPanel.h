#pragma once

#include "engine/core/SceneObject.h"
#include "game/foundation/Singleton.h"

// The panel with the player's account.
class PlayerInfoMenuPanel : public Singleton<PlayerInfoMenuPanel> {
public:
    Ref<SceneObject> linkUnlinkDialog;  // asks whether this device moves to the present account

    void ShowLinkUnlinkDialog() {
        if (linkUnlinkDialog) linkUnlinkDialog->SetActive(true);
    }
};
