#pragma once

#include "game/foundation/ValidatedBehaviour.h"
#include "game/gameplay_ui/DialogController.h"

class Button;
class Image;
class MenuButton;

// Base of the panels that the village's menu buttons open. It lies on the root of its dialog.
class MenuPanel : public ValidatedBehaviour {
public:
    Ref<MenuButton> menuButton;  // that opened it
    Ref<Button> backButton;      // else the one on this object, and so the image
    Ref<Image> backgroundImage;

    void RegisterNotification(Ref<Dialog> window);  // from now on it counts as an open dialog
    void Close();

    void OnStart() override;
    void OnDestroy() override;

protected:
    bool ValidateComponents(bool valid) override;
    virtual void SetTitle() {}

    Ref<Dialog> notification;
    DialogController::DialogType dialogType = DialogController::DialogType::LevelDialog;

private:
    bool registered = false;
};
