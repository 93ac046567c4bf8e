/*
 * Shows the tool in hand on the button of the drawer and flashes it while an alert is set. The
 * owner pushes the icon and the alert in through SetIcon and SetAlert, and a 0.5 interval drives
 * Blink.
 */
#include "game/gameplay_ui/hud/ToolPanelButton.h"

#include "engine/core/Loop.h"
#include "engine/ui/Image.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ToolPanelButton) {
    BASE(HideableUI);
    FIELD(toolIconImage);
}

void ToolPanelButton::OnCreate() {
    BindUIElement();
    // Must be read before the first blink, since both Blink and SetAlert return to this colour.
    if (toolIconImage) originalColor = toolIconImage->color;
    SetIcon(ToolType::None);
}

void ToolPanelButton::OnStart() {
    MarkInitialized();
    Interval(0.5f).Subscribe(this, [this] { Blink(); });
}

void ToolPanelButton::SetIcon(ToolType type) {
    if (toolIconImage)
        toolIconImage->sprite = Constants::GetSprite(Constants::GetSketchbookDrawingType(type));
}

void ToolPanelButton::SetAlert(bool alert) {
    isAlert = alert;
    // The alert may end in the red phase, and Blink does nothing without an alert, so the colour
    // is restored here.
    if (!alert && toolIconImage) toolIconImage->color = originalColor;
}

void ToolPanelButton::Show() {
    auto game = GamePlayController::Instance();
    if (!PlayerData::Exists() || !game || !game->ShouldShowGameUI()) return;
    auto& player = PlayerData::Instance();
    if (player.ToolCount() > 0 || player.HasCollectBlueprint()) HideableUI::Show();
}

void ToolPanelButton::Blink() {
    if (!isAlert.Get() || !toolIconImage) return;
    toolIconImage->color = Color(toolIconImage->color) == originalColor ? Color::Red : originalColor;
}
