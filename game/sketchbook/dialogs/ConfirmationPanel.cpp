/*
 * Asks a yes or no question on a panel in the scene and keeps one pair of callbacks for the
 * answer. ShowPanel replaces the words and both callbacks, and either button closes the panel and
 * runs its own.
 */
#include "game/sketchbook/dialogs/ConfirmationPanel.h"

#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Text.h"

REFLECT(ConfirmationPanel) {
    FIELD(uiElement);
    FIELD(panelNameTM);
    FIELD(panelContentTM);
    OPERATION(OnClick_Yes);
    OPERATION(OnClick_No);
}

void ConfirmationPanel::ShowPanel(const std::string& panelName, Action clickYes, Action clickNo) {
    ShowPanel(panelName, "", std::move(clickYes), std::move(clickNo));
}

void ConfirmationPanel::ShowPanel(const std::string& panelName, const std::string& panelContent,
                                  Action clickYes, Action clickNo) {
    callbackOnClickYes = std::move(clickYes);
    callbackOnClickNo = std::move(clickNo);
    panelNameTM->text = panelName;
    panelContentTM->text = panelContent.empty() ? Localization::Get("Dialogs/AreYouSure") : panelContent;
    ToggleActive(true);
}

void ConfirmationPanel::ToggleActive(bool active) {
    confirmPanelClosing = active;
    if (active)
        uiElement->Show();
    else
        uiElement->Hide();
}

// The action is taken as a copy and run after closing, so it may call ShowPanel itself: the new
// question stays open and the running function is not overwritten.
void ConfirmationPanel::Answer(Action action) {
    ToggleActive(false);
    if (action) action();
}

bool ConfirmationPanel::isConfirmPanelActive() const { return uiElement && uiElement->IsVisible(); }
