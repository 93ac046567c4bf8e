/*
 * Puts the localized name of the pencil in use on a bar, and keeps one shared instance for callers
 * that may come before it exists.
 */
#include "game/gameplay_ui/hud/DrawBarPanel.h"

#include "engine/core/Loop.h"
#include "engine/data/Localization.h"
#include "engine/ui/Text.h"

REFLECT(DrawBarPanel) {
    BASE(HideableUI);
    FIELD(drawBarLabel);
    FIELD(backButtonLabel);
    FIELD(backButton);
}

void DrawBarPanel::OnCreate() {
    instance = this;
    if (backButtonLabel) backButtonLabel->term = "Drawing/DrawBarPanel_BackButton";
    HideInstant();
}

void DrawBarPanel::OnStart() {
    MarkInitialized();
    SetupPointerEnterVisual(false);
}

void DrawBarPanel::WaitFor(std::function<void()> action) {
    if (instance) return action();
    // Asked again each late frame until OnCreate has set the instance; First lets one value
    // through, so the action runs once.
    EveryLateFrame().First([] { return bool(instance); }).Subscribe(std::move(action));
}

void DrawBarPanel::SetDrawingLabel(DrawingType type, bool isFull) {
    if (drawBarLabel) drawBarLabel->text = isFull ? Localization::Get("Drawing/Full") : GetDrawingLabel(type);
}

std::string DrawBarPanel::GetDrawingLabel(DrawingType type) {
    return Localization::Get("Drawing/DrawLabel_" + ToText(type));
}
