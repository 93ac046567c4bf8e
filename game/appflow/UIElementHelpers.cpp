/*
 * Ties a key to a button, and other objects to a panel. The hotkey looks for a press each frame
 * and clicks only if the button and the panels above it would take a click. The activator follows
 * the signals of its panel and switches objects and controls to match.
 */
#include "game/appflow/UIElementHelpers.h"

#include "engine/core/Loop.h"
#include "engine/input/Input.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Overlays.h"

REFLECT(UIElementButtonHotkey) {
    FIELD(virtualButtonName);
    FIELD(keyCode);
    FIELD(hotKeyRepeatDelay);
}

REFLECT(UIElementObjectActivator) {
    FIELD(activatedObjects);
    FIELD(selectables);
}

void UIElementButtonHotkey::OnFrame() {
    if (latch || !(Input::WentDown(virtualButtonName) || Input::WentDown(keyCode))) return;
    auto button = GetComponent<Button>();
    if (!button || !button->IsEnabled() || !button->interactable || !VerifyParentElementIsInteractable())
        return;
    button->Click();
    // The handler is empty because the subscription itself marks the delay: while it holds,
    // OnFrame returns early. Real time is used, so a stopped world doesn't lengthen it.
    if (hotKeyRepeatDelay > 0) latch = After(hotKeyRepeatDelay, ClockKind::Real).Subscribe(this, [] {});
}

bool UIElementButtonHotkey::VerifyParentElementIsInteractable() const {
    if (Overlays::Cover(object)) return false;
    // Starts at the object itself, so a panel beside the button counts as well.
    for (Ref<SceneObject> above = &object; above; above = above->Parent())
        if (auto panel = above->GetComponent<AnimatedElement>(); panel && !panel->IsVisible()) return false;
    return GraphicGroup::IsInteractable(object);
}

void UIElementObjectActivator::OnStart() {
    auto panel = GetComponent<AnimatedElement>();
    panel->showStarted.Subscribe(this, [this] { Set(true, false); });
    panel->showFinished.Subscribe(this, [this] { Set(true, true); });
    panel->hideStarted.Subscribe(this, [this, panel] {
        for (auto& control : selectables) control->interactable = false;
        EveryFrameEnd().Once(this, [this, panel] {  // one that hides at once doesn't say that it has finished
            // A panel that was shown again within the frame is visible or moving, and keeps its
            // objects.
            if (panel && !panel->IsVisible() && !panel->IsMoving()) Set(false, false);
        });
    });
    panel->hideFinished.Subscribe(this, [this] { Set(false, false); });
    // Takes over the state the panel is in already, without waiting for its next signal.
    Set(panel->IsVisible(), panel->IsVisible());
}

void UIElementObjectActivator::Set(bool active, bool interactable) {
    for (auto& activated : activatedObjects) activated->SetActive(active);
    for (auto& control : selectables) control->interactable = interactable;
}
