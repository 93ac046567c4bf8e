#pragma once

#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class Image;

// Opens and closes the tool drawer. It shows the tool in hand, and blinks while one waits to be drawn.
class ToolPanelButton : public HideableUI {
public:
    Ref<Image> toolIconImage;
    Property<bool> isAlert;

    void SetIcon(ToolType type);
    void SetAlert(bool alert);
    void Show() override;  // only for a player who has a tool or its blueprint

    void OnCreate() override;
    void OnStart() override;

private:
    void Blink();

    Color originalColor = Color::White;
};
