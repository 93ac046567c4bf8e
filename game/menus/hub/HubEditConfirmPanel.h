#pragma once

#include "engine/core/Component.h"
#include "engine/core/Stream.h"

class Button;
class HideableUI;
class HubEditConfirmPanel;

// Whoever may ask the player "yes or no" while the village is edited. Showing a button takes the panel from
// the one who had it, so a click reaches only who asked last.
class IHubEditConfirmController {
public:
    virtual ~IHubEditConfirmController() = default;

    void ShowConfirmButton();
    void ShowCancelButton();
    void HideConfirmButton();
    void HideCancelButton();
    void RevokeControl();  // it hears the buttons no more; they stay as they are

    virtual void OnConfirm() {}
    virtual void OnCancel() = 0;

private:
    Subscription confirmDispose, cancelDispose;
};

// The one pair of buttons, confirm and cancel, that the editor and its drawers hand to one another.
class HubEditConfirmPanel : public Component {
public:
    Ref<HideableUI> confirm, cancel;
    Ref<Button> confirmButton, cancelButton;

    void GiveControl(Ref<IHubEditConfirmController> owner);
    void ShowConfirm();
    void HideConfirm();
    void ShowCancel();
    void HideCancel();
    void ShowAll();
    void HideAll();

    void OnEnable() override { Refresh(); }

private:
    void Refresh();

    bool showConfirm = false, showCancel = false;
    Ref<IHubEditConfirmController> controller;
};
