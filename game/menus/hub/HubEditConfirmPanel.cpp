/*
 * Lets several controllers share one pair of buttons. A controller that shows a button first takes
 * the panel through GiveControl, which cuts off the former owner's subscriptions, and then
 * subscribes its own OnConfirm or OnCancel. The wanted state lives in showConfirm and showCancel,
 * and Refresh brings the two parts into line with it.
 */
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

void IHubEditConfirmController::ShowConfirmButton() {
    auto& panel = SharedConfirmPanel();
    auto& self = dynamic_cast<Component&>(*this);
    panel.GiveControl({this, &self});
    // Repeated calls, such as SetColor's for each colour tried, keep the one subscription, so a
    // click confirms once.
    if (!confirmDispose)
        confirmDispose = panel.confirmButton->clicked.Subscribe(&self, [this] { OnConfirm(); });
    panel.ShowConfirm();
}

void IHubEditConfirmController::ShowCancelButton() {
    auto& panel = SharedConfirmPanel();
    auto& self = dynamic_cast<Component&>(*this);
    panel.GiveControl({this, &self});
    if (!cancelDispose) cancelDispose = panel.cancelButton->clicked.Subscribe(&self, [this] { OnCancel(); });
    panel.ShowCancel();
}

void IHubEditConfirmController::HideConfirmButton() {
    confirmDispose.Dispose();
    SharedConfirmPanel().HideConfirm();
}

// Hides the shared button whoever holds the panel now, so call it before another controller shows
// its own.
void IHubEditConfirmController::HideCancelButton() {
    cancelDispose.Dispose();
    SharedConfirmPanel().HideCancel();
}

void IHubEditConfirmController::RevokeControl() {
    confirmDispose.Dispose();
    cancelDispose.Dispose();
}

void HubEditConfirmPanel::GiveControl(Ref<IHubEditConfirmController> owner) {
    if (controller && controller != owner) controller->RevokeControl();
    controller = owner;
    object.SetSiblingIndex(object.Parent()->ChildCount() - 1);  // above a drawer that was made after it
}

void HubEditConfirmPanel::Refresh() {
    // Toggle only flips, so it is called just where wish and state differ: wanted and hiding, or
    // unwanted and not hiding.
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
