/*
 * Shows and hides the widgets of the corner together and passes presses of the sketchbook's button
 * on to whoever listens to the event. ResetButton finds the button and makes this component its
 * parent; the show and hide methods then work on whatever was found and skip what is null. The
 * currency panel goes through showCurrencyButton, which keeps it hidden in the bookshelf scene
 * whatever the caller asks for.
 */
#include "game/sketchbook/SketchbookButtonController.h"

#include "game/appflow/GameScreen.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(SketchbookButtonController) {
    FIELD(onClickOverride);
    FIELD(sketchbookButton);
    FIELD(rewardAdHealthButton);
    FIELD(currencyPanel);
    FIELD(sketchbookStartsOpen);
    OPERATION(TogglePauseMenu);
    OPERATION(ShowButton);
    OPERATION(HideButton);
}

void SketchbookButtonController::OnStart() {
    if (auto level = GamePlayController::Instance()) level->RefreshGameUI(true);
}

void SketchbookButtonController::ResetButton() {
    if (!sketchbookButton) sketchbookButton = object.GetComponentInChildren<SketchbookButton>();
    // The tag is searched only when neither the field nor the children gave a button.
    if (auto tagged = sketchbookButton ? nullptr : Find::ByTag("SketchbookButton"))
        sketchbookButton = tagged->GetComponentInChildren<SketchbookButton>();
    if (sketchbookButton) sketchbookButton->SetParent(this);
}

void SketchbookButtonController::Show() {
    if (sketchbookButton) sketchbookButton->Show();
    if (rewardAdHealthButton) rewardAdHealthButton->Show();
    showCurrencyButton(true);
}

void SketchbookButtonController::Hide(bool animated) {
    for (Ref<HideableUI> panel : {Ref<HideableUI>(sketchbookButton), rewardAdHealthButton}) {
        if (!panel) continue;
        if (animated)
            panel->Hide();
        else
            panel->HideInstant();
    }
    showCurrencyButton(false);
}

void SketchbookButtonController::ShowButton() {
    if (sketchbookButton) sketchbookButton->Show();
    // With the book open the panel is hidden; without a book it stays as it was.
    if (auto book = SketchbookMenu::Instance()) showCurrencyButton(!book->isSketchbookActive());
}

void SketchbookButtonController::HideButton() {
    if (sketchbookButton && sketchbookButton->IsActiveAndEnabled()) sketchbookButton->Hide();
    showCurrencyButton(false);
}

void SketchbookButtonController::showCurrencyButton(bool isShow) {
    SetShown(currencyPanel, isShow && Constants::GetActiveSceneName() != Constants::Scene_Bookshelf_Menu);
}

void SketchbookButtonController::SketchbookButtonClicked(bool closed) {
    onClickOverride.Raise(closed);
    showCurrencyButton(closed);
}

void SketchbookButtonController::TogglePauseMenu(bool closed) {
    auto screen = GameScreen::Instance();
    if (!screen) return;
    // A menu that is already open is closed even when closed is false, so the same call works as a
    // toggle.
    if (closed || GameScreen::IsSketchBookMenuOpen())
        screen->HidePauseMenu();
    else
        screen->ShowPauseMenu(true, false);
}
