/*
 * Keeps the look of the sketchbook button in step with sketchbookOpen and reports clicks to its
 * controller. SetParent takes the first state from the controller, Toggle flips it and updates the
 * look, and OnClick does both the flip and the report. Hide and Show also have the controller
 * switch its currency button.
 */
#include "game/sketchbook/SketchbookButton.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/audio/FMODController.h"
#include "game/sketchbook/SketchbookButtonController.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(SketchbookButton) {
    BASE(HideableUI);
    FIELD(sketchbookOpenBackgroundColor);
    FIELD(sketchbookClosedBackgroundColor);
    FIELD(buttonImage);
    FIELD(buttonImageOpen);
    FIELD(buttonColorImage);
    OPERATION(OnClick);
}

void SketchbookButton::OnCreate() {
    HideableUI::OnCreate();
    button = GetComponent<Button>();
}

void SketchbookButton::OnStart() {
    if (button) button->clicked.Subscribe(this, [this] { OnClick(); });
    SetImageBasedOnState();
    HideInstant();
    SetupPointerEnterVisual(false);
    MarkInitialized();  // last: who waits for it may show it at once
}

// The controller is read at once, so it must not be null.
void SketchbookButton::SetParent(Ref<SketchbookButtonController> controller) {
    parentController = controller;
    sketchbookOpen = controller->sketchbookStartsOpen;
    SetImageBasedOnState();
}

bool SketchbookButton::Available() const { return !Hiding() && button && button->IsActiveAndEnabled(); }

void SketchbookButton::OnClick() {
    if (Hiding()) return;
    Toggle();
    // Reports the state after the flip: a click at true sends false.
    if (parentController) parentController->SketchbookButtonClicked(sketchbookOpen);
}

void SketchbookButton::Toggle() {
    sketchbookOpen = !sketchbookOpen;
    // The sound belongs to the change to true, whether a click or another caller toggles.
    if (sketchbookOpen) PlaySound(AudioReference::OpenSketchbook);
    SetImageBasedOnState();
}

void SketchbookButton::Hide() {
    if (parentController) parentController->showCurrencyButton(false);
    HideableUI::Hide();
}

void SketchbookButton::Show() {
    // The currency button comes back only while the sketchbook is not active.
    if (auto book = SketchbookMenu::Instance(); book && parentController)
        parentController->showCurrencyButton(!book->isSketchbookActive());
    HideableUI::Show();
}

// With a picture for each state, the colour stays the same.
void SketchbookButton::SetImageBasedOnState() {
    if (buttonColorImage)
        buttonColorImage->color =
            sketchbookOpen && !buttonImage ? sketchbookOpenBackgroundColor : sketchbookClosedBackgroundColor;
    if (buttonImage) SetShown(buttonImageOpen, sketchbookOpen);
}
