#pragma once

#include "engine/core/Component.h"
#include "engine/core/Event.h"

class HideableUI;
class SketchbookButton;

// The display's upper right corner: the sketchbook's button, the offer of health, and the player's purse.
class SketchbookButtonController : public Component {
public:
    Event<bool> onClickOverride;             // true: the book is to be closed. Bind it to TogglePauseMenu.
    Ref<SketchbookButton> sketchbookButton;  // else the one below it, or the one tagged "SketchbookButton"
    Ref<HideableUI> rewardAdHealthButton;
    Ref<SceneObject> currencyPanel;
    bool sketchbookStartsOpen = true;

    void ResetButton();
    void Show();
    void Hide(bool animated);
    void ShowButton();
    void HideButton();
    void showCurrencyButton(bool isShow);
    void SketchbookButtonClicked(bool closed);
    void TogglePauseMenu(bool closed);

    void OnCreate() override { ResetButton(); }
    void OnStart() override;
};
