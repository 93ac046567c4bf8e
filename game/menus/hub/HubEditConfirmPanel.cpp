#include "game/menus/hub/HubEditConfirmPanel.h"

#include "engine/ui/Button.h"
#include "game/gameplay_ui/hud/HideableUI.h"
#include "game/menus/hub/HubEditController.h"

REFLECT(HubEditConfirmPanel) {
    FIELD(confirm);
    FIELD(cancel);
    FIELD(confirmButton);
    FIELD(cancelButton);
}

static HubEditConfirmPanel& SharedConfirmPanel() {
    return *HubEditController::Instance()->hubEditConfirmPanel;
}

HubEditConfirmPanel& IHubEditConfirmController::TakePanel() {
    SharedConfirmPanel().GiveControl({this, &dynamic_cast<Component&>(*this)});
    return SharedConfirmPanel();
}

void IHubEditConfirmController::ShowConfirmButton() { TakePanel().ShowConfirm(); }
void IHubEditConfirmController::ShowCancelButton() { TakePanel().ShowCancel(); }
void IHubEditConfirmController::HideConfirmButton() { SharedConfirmPanel().HideConfirm(); }
void IHubEditConfirmController::HideCancelButton() { SharedConfirmPanel().HideCancel(); }

void HubEditConfirmPanel::OnCreate() {
    confirmButton->clicked.Subscribe(this, [this] {
        if (showConfirm && controller) controller->OnConfirm();
    });
    cancelButton->clicked.Subscribe(this, [this] {
        if (showCancel && controller) controller->OnCancel();
    });
}

void HubEditConfirmPanel::GiveControl(Ref<IHubEditConfirmController> owner) {
    controller = owner;
    object.SetSiblingIndex(object.Parent()->ChildCount() - 1);  // above a drawer that was made after it
}

void HubEditConfirmPanel::Refresh() {
    for (auto [part, shown] : {std::pair{confirm, showConfirm}, {cancel, showCancel}})
        if (shown == part->Hiding()) part->Toggle();
}

void HubEditConfirmPanel::ShowConfirm() {
    showConfirm = true;
    Refresh();
}

void HubEditConfirmPanel::HideConfirm() {
    showConfirm = false;
    Refresh();
}

void HubEditConfirmPanel::ShowCancel() {
    showCancel = true;
    Refresh();
}

void HubEditConfirmPanel::HideCancel() {
    showCancel = false;
    Refresh();
}

void HubEditConfirmPanel::ShowAll() {
    showConfirm = showCancel = true;
    Refresh();
}

void HubEditConfirmPanel::HideAll() {
    showConfirm = showCancel = false;
    Refresh();
}
